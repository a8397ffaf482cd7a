// Directions, angles and rectangles that constructions and kinds share.
#pragma once
#include "base/types.h"
#include "base/vectors.h"
#include "figure/codes.h"
#include "figure/fwd.h"
#include "figure/valeur.h"

namespace tirva {

inline RPoint at(const valeur& cell) {
    return {cell.h, cell.v};
}
inline void put(valeur& cell, RPoint place) {
    cell.h = place.x, cell.v = place.y;
}
inline bool is_direction(const valeur& cell) {
    return cell.infini_inexist_indetermine & VAL_DIRECTION;
}

// |sine| and |cosine| of the angle between two directions, roughly: 0 for parallel ones, and for
// perpendicular ones. At most EPSILON counts as such.
double det_norm(const valeur& a, const valeur& b);
double scal_norm(const valeur& a, const valeur& b);

double cos_approch(double dx1, double dy1, double dx2, double dy2);  // cosine of the angle
short GetAngleDegrees(double dx,
                      double dy);  // whole degrees from 0 to 360, clockwise on the screen

bool RectInRect(const TMRECT& inner, const TMRECT& outer);  // strictly
TMRECT getArcLimitRectangle(object* arc);                   // around an arc or an angle mark

}  // namespace tirva
