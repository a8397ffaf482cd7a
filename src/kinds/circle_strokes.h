// Strokes of circles and arcs: pixel by pixel on a device with a pixel bitmap, with pens elsewhere.
#pragma once
#include "base/types.h"
#include "figure/fwd.h"
#include "figure/valeur.h"

namespace tirva {

enum : unsigned char { CIRCLE_OPAQUE = 1, CIRCLE_WHOLE = 0x80 };

// With CIRCLE_WHOLE the circle around c1 whose radius is c2's info; c3 and c4 are not read.
// Otherwise the arc from c1 through c2 to c3, around c4 whose info is the radius. A white fill that
// isn't CIRCLE_OPAQUE means none.
void dess_cercle(DisplayDevice* device, const valeur* c1, const valeur* c2, const valeur* c3,
                 const valeur* c4, TMCOLOR colour, TMCOLOR fill, unsigned char thickness, dot style,
                 unsigned char flags);

}  // namespace tirva
