// Cells, directions, angles and rectangles that constructions and kinds share.
#pragma once
#include "base/types.h"
#include "base/vectors.h"
#include "figure/codes.h"
#include "figure/image.h"
#include "figure/object.h"
#include "figure/object_type.h"
#include "figure/valeur.h"

namespace tirva {

inline RPoint at(TMPOINT place) {
    return {double(place.x), double(place.y)};
}
inline RPoint at(const valeur& cell) {
    return {cell.h, cell.v};
}
inline void put(valeur& cell, RPoint place) {
    cell.h = place.x, cell.v = place.y;
}
// Whatever the cell held before: a place, or the direction of a point at infinity.
inline void put_place(valeur& cell, RPoint place) {
    put(cell, place);
    cell.infini_inexist_indetermine = 0;
}
inline void put_direction(valeur& cell, RPoint direction) {
    put(cell, direction);
    cell.infini_inexist_indetermine = VAL_DIRECTION;
}
inline bool is_direction(const valeur& cell) {
    return cell.infini_inexist_indetermine & VAL_DIRECTION;
}

// From the vertex of an angle towards a point, which may lie at infinity.
inline RPoint arm(const valeur& end, RPoint vertex) {
    return is_direction(end) ? at(end) : at(end) - vertex;
}

// Cell of an object; an undefined one when the object or the cell is missing.
const valeur& value_of(const object* obj, std::size_t cell = 0);

inline const valeur& parent_value(const object* obj, std::size_t i, std::size_t cell = 0) {
    return value_of(i < obj->parents.size() ? obj->parents[i] : nullptr, cell);
}

inline bool has_image(const object* obj) {
    return obj->image && obj->image->image && !obj->image->name.empty();
}
inline bool is_at_infinity(const object* obj) {
    return obj->flags & FLAG_INFINITY;
}
inline void set_undefined(object* obj) {
    obj->flags |= FLAG_UNDEFINED;
}
inline void set_infinity(object* obj) {
    obj->flags |= FLAG_INFINITY;
}
inline void put_at_infinity(object* point, RPoint direction) {
    put_direction(point->values[0], direction);
    set_infinity(point);
}

// Marks and nodes are counted on from an origin. From farther away than this a double tells neither
// their numbers nor their pixels apart.
inline bool can_count_from(RPoint origin) {
    return norm1(origin) < 1e13;
}

// What hints call the part just hit; empty for the kind's own name.
inline void name_hit(object* obj, const std::string& text) {
    if (!obj->type_text_fixed) obj->type_text = text;
}

// |sine| and |cosine| of the angle between two directions, roughly: 0 for parallel ones, and for
// perpendicular ones. At most EPSILON counts as such.
double det_norm(const valeur& a, const valeur& b);
double scal_norm(const valeur& a, const valeur& b);

// Flags a line through a point at infinity: at infinity itself, or undefined when any
// parallel would do.
void line_at_infinity(object* line);

double cos_approch(double dx1, double dy1, double dx2, double dy2);  // cosine of the angle
// Whole degrees from 0 to 360, clockwise on the screen.
short GetAngleDegrees(double dx, double dy);

bool RectInRect(const TMRECT& inner, const TMRECT& outer);  // strictly

// Turns a vector to the nearest multiple of 15 degrees and answers its length. whole_cm: also a
// whole number of centimetres, at least one.
double constr(RPoint& vector, bool whole_cm);

}  // namespace tirva
