// Circles and arcs: how they are drawn, hit, carry points and meet other objects.
// A circle or arc whose centre cell is a direction has become a straight line: that cell holds the
// line's normal (nx, ny), its direction is (ny, -nx).
#pragma once
#include "base/types.h"
#include "figure/fwd.h"
#include "figure/valeur.h"

namespace tirva {

struct inter_info;

enum arc_kind : short {
    ARC_ROUND,       // an ordinary arc; also what can't be drawn
    ARC_RAY_FROM_2,  // the start lies at infinity: the ray from the end through the middle
    ARC_RAY_FROM_0,  // the end lies at infinity: the ray from the start through the middle
    ARC_SEGMENT,     // flat
    ARC_TWO_RAYS,    // flat, outwards from both ends
    ARC_LINE         // both ends at infinity in one direction
};
arc_kind arc_special(const valeur* cells);

// Angle from the start of a round arc to its end, through its middle; above 0 clockwise on the
// screen. Angle marks have the same cells.
double arc_sweep(const valeur* cells);

// True when a point of the arc's own circle or line is off the arc.
bool not_ptsurarc(const valeur& p, const valeur* cells);

void DrawTMCercle(DisplayDevice* device, object* circle);
void DrawTMArc(DisplayDevice* device, object* arc);

int dist_cercle(object* circle, TMPOINT where);
int dist_arc(object* arc, TMPOINT where);

void pt_on_circle(object* circle, valeur* point, point_param& param, ptsurcode code);
void pt_on_arc(object* arc, valeur* point, point_param& param, ptsurcode code);

// Crossings of a circle or arc with a straight or round object of smaller or equal type; answers
// INTER_.
short calcinter_cerclearc(object* self, object* other, valeur out[2], std::uint32_t number,
                          inter_info* all);

TMRECT getArcLimitRectangle(object* arc);  // around an arc or an angle mark

}  // namespace tirva
