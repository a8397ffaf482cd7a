// Strokes of curves given by many points.
#pragma once
#include "base/types.h"
#include "figure/fwd.h"

#include <span>

namespace tirva {

// One stroke through all the points, so that dashes run on. Thickness and style as for dess_droite.
void draw_curve(DisplayDevice* device, std::span<const RPoint> points, TMCOLOR colour,
                unsigned char thickness, dot style);

}  // namespace tirva
