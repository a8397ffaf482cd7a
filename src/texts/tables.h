// Tables of recorded values.
#pragma once
#include "base/types.h"
#include "figure/fwd.h"

namespace tirva {

struct TErec;
inline constexpr int HEADER_ROW = 65535;  // the cell above the row numbers

// Draws the parts of a table that textedit.part_of_table_to_draw names.
void DrawTMTable(DisplayDevice* device, object* obj);
// Makes a table wide enough to show all its numbers; never narrower.
void widen_table(object* table);

// Row and column of a table under a place, from 1; a negative column is the border on the right of
// that column. Answers the width of the row numbers.
int mouse_table_position(TMPOINT where, const TErec& table, int& row, int& column);

void supprime_ligne_colonne(object* table);  // deletes the selected row or column

}  // namespace tirva
