// Where texts stand that belong to other objects: they keep their distance from them.
#pragma once
#include "base/types.h"
#include "figure/fwd.h"

namespace tirva {

// Moves a text or equation with its parents. first, or when someone else moved it since: it stays,
// and its distance is taken.
void calc_num_string_position(object* text, bool first);

// The place of a point, line, axis (2 for the second) or circle that is nearest to another.
RPoint nearest_place(const object* obj, int axis, RPoint from);

RPoint midpoint_3pts(const object* a, const object* vertex, const object* c);  // of an angle

}  // namespace tirva
