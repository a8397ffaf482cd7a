// Points: how they are drawn and hit, and the pin beside fixed objects.
// Coordinates are figure units: pixels, y growing downwards.
#pragma once
#include "base/types.h"
#include "figure/fwd.h"
#include "figure/valeur.h"

namespace tirva {

// True when the pointer is on the value: sum of differences below the tolerance. Never for a value
// at infinity or undefined.
bool dist_pt(const valeur& point, TMPOINT where);

void DrawTMPoint(DisplayDevice* device, object* point);
int dist_point(object* point, TMPOINT where);            // its image and its name count too
void DrawTMPunaise(DisplayDevice* device, object* obj);  // the pin mark of a fixed object

}  // namespace tirva
