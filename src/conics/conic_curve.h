// The mathematics of conics.
#pragma once
#include "conics/conics.h"
#include "figure/valeur.h"

namespace tirva {

// A x^2 + 2B xy + C y^2 + 2 g.(x, y) + F = 0, with x and y counted from the origin: near the curve,
// so that nothing is lost far from the figure's corner.
struct conic_equation {
    RPoint origin;
    double A = 0, B = 0, C = 0;
    RPoint g;
    double F = 0;

    double quadratic(RPoint d) const { return A * d.x * d.x + 2 * B * d.x * d.y + C * d.y * d.y; }
    RPoint gradient(RPoint p) const;  // half of it
    double value(RPoint p) const;
    double clearance(RPoint p) const;  // the curve is nowhere nearer than this
};
conic_equation operator*(double k, const conic_equation& equation);

// The conic through five points, which may be directions. It is negative on the side of the focus.
struct conic_by_points {
    conic_equation equation;  // its origin is the first point that is no direction
    RPoint towards;           // direction from there to the next one
    double sense = 1;         // times the equation: changes sign nowhere while the points move
    conic_shape shape;        // type 0 when there is no such conic
};
conic_by_points conic_through(const valeur points[5]);
// What a conic object was computed to be.
conic_by_points conic_of(const object* conic);

// The lines of a conic that consists of two: a point and a direction for each.
void lines_of_conic(const conic_shape& shape, valeur lines[2][2]);

// Where a line through the equation's origin meets the conic again; far out the direction itself.
valeur conic_point(const conic_equation& conic, RPoint direction);

// The point nearest to a place.
RPoint nearest_on_conic(const conic_by_points& conic, RPoint place);

// Crossings with a line: the one where the equation falls along the direction, then the one where
// it rises. False when there is none; a single one leaves the other at infinity.
bool cross_line(const conic_equation& conic, RPoint point, RPoint direction, valeur out[2]);

// Crossings of a conic with another curve, at places that last while the figure moves, 0 to 3; one
// that isn't there is VAL_UNDEFINED. At even places the other curve's equation rises as the conic's
// turns left of it, at odd places it falls; of each kind the first in the direction of the conic's
// first two points.
void numbered_crossings(const conic_by_points& conic, const conic_equation& other, valeur out[4]);

// Equation of a straight object's side, axis or line, of a circle or arc, positive outside, or of a
// conic, whose sign lasts while its points move.
conic_equation equation_of_curve(const object* curve, int direction = 0);

}  // namespace tirva
