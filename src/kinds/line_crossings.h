// Intersections of straight objects.
#pragma once
#include "figure/fwd.h"
#include "figure/valeur.h"

namespace tirva {

struct inter_info;

int nb_dir_possible(const object* obj);  // sides of a polygon, 2 axes, otherwise 1

// Where a side, axis or line runs: out[0] a point, out[1] the direction. A side's direction points
// back to its first end; the numbers of crossings with curves rest on that. False when an end of
// the side lies at infinity.
bool direction_of(const object* obj, int direction, valeur out[2]);

// Pixels: so far past an end a point still lies on it, since rounding moves crossings.
inline constexpr double AT_END = 1e-9;

// True when a point of the same line is off the segment; behind the origin of the ray (a point and
// a direction).
bool not_ptsursegment(const valeur& p, const valeur ends[2]);
bool not_ptsurdemidroite(const valeur& p, const valeur ray[2]);

// True when a crossing found on the line of that direction is off the object's side or ray.
bool off_direction(const object* obj, int direction, const valeur& p);

// Crossings of two straight objects, the first of the greater or equal type; answers INTER_.
short calcinter_direction(object* first, object* second, valeur out[2], std::uint32_t number,
                          inter_info* all);

}  // namespace tirva
