// Where a conic crosses the border of the drawing window.
#pragma once
#include "base/types.h"

#include <vector>

namespace tirva {

// Up to 8 points, clockwise from the top left corner. The conic and the window are those of the
// state `conique`.
std::vector<RPoint> interconiquerectangle();

}  // namespace tirva
