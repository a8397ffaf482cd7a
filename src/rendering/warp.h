// Images stretched onto quadrilaterals.
#pragma once
#include "base/types.h"
#include "figure/image.h"

#include <array>

namespace tirva {

// What the source looks like inside a box of the device when its corners (lower left, lower right,
// upper right, upper left) come to lie on the given ones. White is transparent. Smooth is slower.
// With raster.doProjectif the quick way sees the image in perspective.
pixel_rows warp(const pixel_rows& source, const std::array<TMPOINT, 4>& corners, const TMRECT& box,
                bool smooth);

// Each corner turns the same way, and no two of them are one.
bool is_convex(const std::array<TMPOINT, 4>& corners);

}  // namespace tirva
