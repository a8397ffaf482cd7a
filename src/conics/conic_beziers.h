// Conics as Bézier curves, for devices that take curves rather than pixels. While conic_in_bezier
// is set MPconic draws so, one curve for each octant. Only tests set it.
#pragma once
#include "figure/fwd.h"

namespace tirva {

// Draws what lies in one octant of the arc in `conique`, whose D and E count from the arc's start.
// first: the arc starts in it; dernieroctant tells that it ends there.
void PS_conique(DisplayDevice* device, int octant, bool first);

}  // namespace tirva
