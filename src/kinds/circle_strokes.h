// Strokes of circles and arcs: with pens, or pixel by pixel on a device with a pixel bitmap, which
// only tests make.
#pragma once
#include "base/types.h"
#include "figure/fwd.h"
#include "figure/valeur.h"

#include <vector>

namespace tirva {

// A piece of a circle. Angles grow clockwise on the screen; 0 points to the right.
struct arc_piece {
    double from, to;
};

// What lies in an area, margin included, of the part of a circle that runs from one angle to
// another.
std::vector<arc_piece> visible_pieces(RPoint centre, double radius, arc_piece part,
                                      const TMRECT& area, double margin);

enum : unsigned char { CIRCLE_OPAQUE = 1, CIRCLE_WHOLE = 0x80 };

// With CIRCLE_WHOLE the circle around c1 whose radius is c2's info; c3 and c4 are not read.
// Otherwise the arc from c1 through c2 to c3, around c4 whose info is the radius. A white fill that
// isn't CIRCLE_OPAQUE means none.
void dess_cercle(DisplayDevice* device, const valeur* c1, const valeur* c2, const valeur* c3,
                 const valeur* c4, TMCOLOR colour, TMCOLOR fill, unsigned char thickness, dot style,
                 unsigned char flags);

// Fills between the arc from c1 through c2 to c3, around c4, and its chord.
void fill_arc(DisplayDevice* device, const valeur* c1, const valeur* c2, const valeur* c3,
              const valeur* c4, TMCOLOR colour, bool opaque);

}  // namespace tirva
