// What computes axes, grids, springs and buttons.
#pragma once
#include "figure/fwd.h"

namespace tirva {

void const_axe1(object* obj);    // axes at a point, their vectors kept
void const_axe2(object* obj);    // axes of three points: origin and both units
void const_grid(object* obj);    // grid of axes
void const_spring(object* obj);  // spring from an object to a point
void const_button(object* obj);

}  // namespace tirva
