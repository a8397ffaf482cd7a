// Images stretched onto quadrilaterals.
#pragma once
#include "base/types.h"

#include <array>
#include <vector>

namespace tirva {

// Rows of red, green, blue, alpha; bottom row first.
struct pixel_rows {
    int width = 0, height = 0;
    std::vector<unsigned char> pixels;
};

// What the source looks like inside a box of the device when its corners (lower left, lower right,
// upper right, upper left) come to lie on the given ones. White is transparent. Smooth is slower.
pixel_rows warp(const pixel_rows& source, const std::array<TMPOINT, 4>& corners, const TMRECT& box,
                bool smooth);

}  // namespace tirva
