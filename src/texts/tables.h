// Tables of recorded values.
#pragma once
#include "figure/fwd.h"

namespace tirva {

// Draws the parts of a table that textedit.part_of_table_to_draw names.
void DrawTMTable(DisplayDevice* device, object* obj);
// Makes a table wide enough to show all its numbers; never narrower.
void widen_table(object* table);

}  // namespace tirva
