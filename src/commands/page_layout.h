// Two dialogs that show the whole drawing page with a frame on it, which the user drags.
#pragma once
#include "commands/printing.h"
#include "interaction/page_overview.h"

namespace tirva {

// clang-format off
enum { ITEM_OVERVIEW = 1200, ITEM_OVERVIEW_CAPTION, ITEM_FILE_TITLE, ITEM_DATE_TIME, ITEM_ORIENTATION, ITEM_PRINT };
// clang-format on

// What the dialog that is open shows.
struct OverviewState {
    page_picture figureShow;
    sheet shown;
};
inline OverviewState overview;

void page_layout();      // the frame is what will be printed
void show_whole_page();  // the frame is what the view will show

}  // namespace tirva
