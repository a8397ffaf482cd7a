// Printing: the road to paper, and the page that a figure gives. A centimetre of the figure is a
// centimetre on paper.
#pragma once
#include "figure/fwd.h"
#include "platform/paper.h"

#include <memory>

namespace tirva {

struct PrintingState {
    bool addfiguretitle = false, adddatetime = false;  // in the top margin
};
inline PrintingState printing;

// The system's print dialog, then the pages. True when they were printed; of a failure the user is
// told.
bool print(const print_job& job);

// A white device on a part of the current figure, as fine as a printer when each unit of the figure
// takes that many points. Null when there is none to be had.
std::unique_ptr<DisplayDevice> printing_device(const TMRECT& area, double points_per_unit);

// A sheet that lies on the figure; figure coordinates.
struct sheet {
    TMRECT frame;         // what is printed
    TMRECT margins;       // widths round it
    bool movable = true;  // not one that is larger than the drawing page

    TMRECT paper() const;
    // As far as the sheet stays on the drawing page.
    void move_to(TMPOINT printingOrigin);
};
// With this frame, unless it is too large: that one lies on the middle of the drawing page.
sheet lay(const TMRECT& frame, const TMRECT& margins);
// The sheet with the middle of its frame on that of an area.
sheet sheet_on(const TMRECT& area, const page_setup& setup);

// One page of the figure in front: where the user laid the sheet, else round what the view shows.
// Where that would cut an object in the view, the user may turn back, unless he sees the sheet.
void printDocument(bool asks);

}  // namespace tirva
