// Area of polygons whose sides may cross.
#pragma once
#include "base/types.h"

#include <span>

namespace tirva {

// Area inside the outer boundary of a closed polyline, whose last point repeats the first.
// 0 when it isn't closed or has fewer than two different points.
double Pol_Algorithm(std::span<const RPoint> points);

}  // namespace tirva
