// What computes parallels, midpoints, bisectors and images of points.
#pragma once
#include "figure/fwd.h"

namespace tirva {

void const_par(object* obj);         // parallel through a point
void const_per(object* obj);         // perpendicular through a point
void const_mil1(object* obj);        // midpoint of two points
void const_mil2(object* obj);        // midpoint of a segment or side
void const_med1(object* obj);        // perpendicular bisector of two points
void const_med2(object* obj);        // perpendicular bisector of a segment or side
void const_bis1(object* obj);        // bisector of the angle at the second of three points
void const_sym(object* obj);         // image of a point through a centre
void const_symdr(object* obj);       // image in a line
void const_translate(object* obj);   // image by a vector
void const_rotate(object* obj);      // image by a number or angle mark, around a centre
void const_rotate3pts(object* obj);  // image by the angle of three points, around a centre
void const_dilate(object* obj);      // image by a ratio, from a centre
void const_similitude(object* obj);  // image by the similitude around a centre that takes A to B
void const_inverse(object* obj);     // image in a circle or arc

}  // namespace tirva
