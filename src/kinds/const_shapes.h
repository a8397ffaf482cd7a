// What computes polygons, lines, circles, arcs and angle marks from their parents.
// Every procedure here and in const_transformations.h and const_axes.h reads the parents in the
// order of the method's types and writes the object's cells. It tells nobody about an impossible
// construction: the object is flagged undefined or at infinity.
#pragma once
#include "base/types.h"
#include "figure/fwd.h"
#include "figure/valeur.h"

namespace tirva {

void const_poly(object* obj);        // segment, vector or polygon through the points given
void const_pt_polyreg(object* obj);  // carrier of a regular polygon's vertices
void const_dr1(object* obj);         // line or ray through a point, its direction kept
void const_dr2(object* obj);         // line through two points
void const_demidr2(object* obj);     // ray from a point through another
void const_cer1(object* obj);        // circle around a point, its radius kept
void const_cer2(object* obj);        // circle around a point through another
void const_arc(object* obj);         // arc through three points
void const_ang3(object* obj);        // mark of the angle at the second of three points

// An angle mark between points of which one that moves is no free point: it may go along a curve.
bool follows_a_curve(const object* mark);

// Vertices of a regular polygon into values[0] to values[n - 1]: values[n] holds the first vertex
// and the angle step, values[n + 1] the centre and the radius. The last vertex falls on the first.
void calcul_poly(int n, valeur* values);

// Radius of the mark of an angle and the lengths of its two arms; false when one of them is zero.
[[nodiscard]] bool compute_angle_placeN(RPoint first, RPoint vertex, RPoint second, double& radius,
                                        double lengths[2]);

// Points on objects: from the parameter while the point stays, else the parameter from the place.
void const_ptsurobjet(object* point);
void auto_move_ptsurobj(object* point, int nb_steps, double step);

}  // namespace tirva
