#include "commands/page_layout.h"

#include "base/strings.h"
#include "figure/device.h"
#include "interaction/choice.h"
#include "interaction/kept_typing.h"
#include "interaction/translation.h"
#include "platform/application.h"
#include "platform/commands.h"
#include "platform/figure_view.h"
#include "platform/messages.h"
#include "platform/system.h"

namespace tirva {

namespace {

const TMRECT& visible_area() {
    return windows.FrontHwnd->getDisplayDevice()->portRect;
}

// Answers the item that ended the dialog.
int run(dialog_id id, const sheet& first, const std::string& zone, const dialog_proc& more) {
    overview = {do_MacShowPageCanvas(1), first};
    windows.FrontHwnd->InvalidateRect(nullptr);  // grids remember what was drawn last
    return app->runDialog(id, [&](DialogItems& items, unsigned message, std::intptr_t item) {
        if (message == WM_INITDIALOG)
            items.setDlgItemText(ITEM_OVERVIEW_CAPTION,
                                 show_page_str1 + " " + zone + " " + show_page_str2);
        return !more || more(items, message, item);
    });
}

}  // namespace

void page_layout() {
    const kept_entry entry;
    choix_menu(BACK_TO_POINTER);
    TMFigureView* front = windows.FrontHwnd;
    const bool was_landscape = sys->pageSetup().landscape;
    bool placed = front->printRect.has_value();  // else the sheet goes on following the view
    auto proc = [&](DialogItems& items, unsigned message, std::intptr_t item) {
        if (message == WM_INITDIALOG) {
            items.setDlgItemInt(ITEM_FILE_TITLE, printing.addfiguretitle);
            items.setDlgItemInt(ITEM_DATE_TIME, printing.adddatetime);
            items.setDlgItemInt(ITEM_ORIENTATION, was_landscape);
        }
        if (message != WM_COMMAND) return true;
        if (item == ITEM_OVERVIEW) placed = true;
        if (item == ITEM_ORIENTATION) {
            sys->setLandscape(items.getDlgItemInt(ITEM_ORIENTATION));
            overview.shown = sheet_on(visible_area(), sys->pageSetup());
            placed = false;
            items.repaintctl(ITEM_OVERVIEW);
        }
        if (item == IDOK || item == ITEM_PRINT) {
            printing.addfiguretitle = items.getDlgItemInt(ITEM_FILE_TITLE);
            printing.adddatetime = items.getDlgItemInt(ITEM_DATE_TIME);
            front->printRect = placed ? std::optional(overview.shown.frame) : std::nullopt;
        }
        return true;
    };
    const sheet first = sheet_on(front->printRect.value_or(visible_area()), sys->pageSetup());
    const int end = run(PAGE_LAYOUT_DIALOG, first, zonestr1, proc);
    if (end == IDCANCEL) sys->setLandscape(was_landscape);
    if (end == ITEM_PRINT) printDocument(false);
}

void show_whole_page() {
    const kept_entry entry;
    choix_menu(BACK_TO_POINTER);
    const TMRECT seen = visible_area();
    if (run(WHOLE_PAGE_DIALOG, lay(seen, {}), zonestr2, {}) != IDOK) return;
    const TMRECT& chosen = overview.shown.frame;
    if (chosen.left != seen.left || chosen.top != seen.top)  // or traces would go for nothing
        translate({chosen.left, chosen.top}, true);
}

}  // namespace tirva
