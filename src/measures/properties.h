// Properties: each computation chooses which of the object's two texts is shown.
#pragma once
#include "figure/fwd.h"

namespace tirva {

void const_align(object* obj);          // three points on a line
void const_parallel(object* obj);       // two straight objects
void const_perpendicular(object* obj);  // two straight objects
void const_equidist(object* obj);    // the first point is as far from the second as from the third
void const_membership(object* obj);  // a point on a line, polygon, circle, arc or conic

}  // namespace tirva
