// Conics pixel by pixel, on devices with a pixel bitmap, which only tests make.
#pragma once
#include "figure/fwd.h"

namespace tirva {

// Draws the arc of the conic in `conique` from one of its points to another, in the direction of
// tourne_a_gauche; the whole curve when they are the same. conique_encours tells that an arc of the
// same conic was drawn before: clear it after the last one.
void MPconic(DisplayDevice* device, double x_start, double y_start, double x_end, double y_end);

}  // namespace tirva
