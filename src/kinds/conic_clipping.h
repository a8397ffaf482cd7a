// Where a conic crosses the border of the drawing window.
#pragma once
#include "figure/fwd.h"

namespace tirva {

// Writes up to 8 points, clockwise from the top left corner, and answers their number. Takes the
// conic and the window from the state `conique`; a conic object given is loaded there first.
short interconiquerectangle(double x[8], double y[8], const object* conic);

}  // namespace tirva
