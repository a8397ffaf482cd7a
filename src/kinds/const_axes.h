// What computes axes, grids, springs and buttons; rows and columns of tables.
#pragma once
#include "base/types.h"
#include "figure/fwd.h"

namespace tirva {

struct TErec;

void const_axe1(object* obj);    // axes at a point, their vectors kept
void const_axe2(object* obj);    // axes of three points: origin and both units
void const_grid(object* obj);    // grid of axes
void const_spring(object* obj);  // spring from an object to a point
void const_button(object* obj);

// Row and column of a table under a place, from 1. Row 65535 is the header of the row numbers; a
// negative column is the border on the right of that column. Answers the width of the row numbers.
int mouse_table_position(TMPOINT where, const TErec& table, int& row, int& column);

void supprime_ligne_colonne(object* table);  // deletes the selected row or column

}  // namespace tirva
