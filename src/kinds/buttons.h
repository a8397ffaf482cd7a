// Buttons: framed boxes with a text, an image or both.
#pragma once
#include "base/types.h"
#include "figure/fwd.h"

namespace tirva {

void DrawTMButton(DisplayDevice* device, object* button);
int dist_button(object* button, TMPOINT where);  // as its text

}  // namespace tirva
