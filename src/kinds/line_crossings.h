// Intersections of straight objects.
#pragma once
#include "figure/fwd.h"
#include "figure/valeur.h"

#include <cstdint>

namespace tirva {

struct inter_info;

int nb_dir_possible(const object* obj);  // sides of a polygon, 2 axes, otherwise 1

// Where a side, axis or line runs: out[0] a point, out[1] the direction. A side's direction points
// back to its first end; the numbers of crossings with curves rest on that. False when an end of
// the side lies at infinity.
bool direction_of(const object* obj, int direction, valeur out[2]);

// Pixels: so far past an end a point still lies on it, since rounding moves crossings.
inline constexpr double AT_END = 1e-6;

// True when a point of the same line is off the segment; behind the origin of the ray (a point and
// a direction).
bool not_ptsursegment(const valeur& p, const valeur ends[2]);
bool not_ptsurdemidroite(const valeur& p, const valeur ray[2]);

// True when a crossing found on the line of that direction is off the object's side or ray.
bool off_direction(const object* obj, int direction, const valeur& p);

// Crossings of two straight objects, the first of the greater or equal type; answers INTER_.
short calcinter_direction(object* first, object* second, valeur out[2], std::uint32_t number,
                          inter_info* all);

// Crossings of two curves in either order, numbered as a set of the two numbers them.
short cross(object* a, object* b, valeur out[2], std::uint32_t number, inter_info* all = nullptr);

// Appends a crossing and its number; a null value empties the list.
void ajoute_intersection(inter_info* all, std::uint32_t number, const valeur* value);

// Crossing of two lines, each a point and a direction; parallel lines cross at infinity. False for
// one and the same line.
bool calc_interptvectptvect(const valeur line1[2], const valeur line2[2], valeur* out);

// Crossing i of a line (point, direction) and a circle (centre, a point with the radius); INTER_ROW
// writes both. False when they miss.
bool calc_interdrcer(const valeur line[2], const valeur circle[2], valeur out[2], std::uint32_t i);

// The same for two circles. False when they are concentric, too.
bool calc_intercercer(const valeur circle1[2], const valeur circle2[2], valeur out[2],
                      std::uint32_t i);

}  // namespace tirva
