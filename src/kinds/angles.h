// Angle marks.
#pragma once
#include "base/types.h"
#include "figure/fwd.h"
#include "figure/valeur.h"

namespace tirva {

void DrawTMAngle(DisplayDevice* device, object* angle);
int dist_angle(object* angle, TMPOINT where);  // leaves 2 on the mark's own spot

// The mark of a right angle: 1 a square, 2 an inner corner with a dot, 3 an arc with a dot.
void DrawTMRightAngle(DisplayDevice* device, const valeur cells[4], int kind, TMCOLOR colour,
                      unsigned char thickness, dot style);

// The tick across the arcs of a mark; extra_arcs is how many lie outside the first.
void DrawTMSmallAngleDash(DisplayDevice* device, const valeur cells[4], TMCOLOR colour,
                          int extra_arcs);

}  // namespace tirva
