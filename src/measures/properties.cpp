#include "measures/properties.h"

#include "base/lists.h"
#include "conics/conics.h"
#include "figure/geometry.h"
#include "figure/registry.h"
#include "kinds/circles.h"
#include "kinds/line_crossings.h"

#include <algorithm>

namespace tirva {
namespace {

constexpr double CLOSE = 1e-9;  // sines of angles, and pixels

// Places far off are as much less exact as they are farther than a pixel.
bool is_nothing(double distance, const valeur& p) {
    return std::abs(distance) < CLOSE * std::max(1.0, norm(at(p)));
}

// Whether a vector runs along a line. The angle of a very short one says less than the distance of
// its tip.
bool along(const valeur& vector, const valeur& line, double tolerance) {
    return det_norm(vector, line) < tolerance ||
           std::abs(det(at(vector), at(line))) < tolerance * norm(at(line));
}

void answer(object* property, bool holds) {
    property->text_shown = !holds;
}

valeur vector(const valeur& from, const valeur& to) {
    valeur v;
    put(v, at(to) - at(from));
    return v;
}

// Direction of a straight parent; part: the side from 0, or the axis 1 or 2, that was designated.
valeur direction_of_parent(const object* line, int part) {
    valeur out[2];
    const bool axes = line->type->number == TYPE_AXES;
    direction_of(line, axes ? part == 2 : part, out);
    return out[1];
}

void const_dir(object* obj, double (*measure)(const valeur&, const valeur&)) {
    if (std::ranges::any_of(obj->parents, is_at_infinity)) return set_undefined(obj);
    const valeur one = direction_of_parent(obj->parents[0], obj->math_info.index()),
                 other = direction_of_parent(obj->parents[1], obj->math_info.index2());
    if (is_null(at(one)) || is_null(at(other))) return set_undefined(obj);
    answer(obj, measure(one, other) < CLOSE);
}

bool on_segment(const valeur& a, const valeur& b, const valeur& p) {
    const RPoint to_a = at(a) - at(p), to_b = at(b) - at(p);
    return along(vector(p, a), vector(b, a), CLOSE) &&
           scal(to_a, to_b) <= CLOSE * norm(to_b - to_a);
}

bool on_circle(const valeur& centre, double radius, const valeur& p) {
    return is_nothing(norm(at(p) - at(centre)) - radius, p);
}

bool on_arc(const object* arc, const valeur& p) {
    const valeur& centre = value_of(arc, 3);
    if (is_direction(centre)) {
        valeur across;
        put(across, {centre.v, -centre.h});
        const auto end = std::ranges::find_if_not(arc->values, is_direction);
        return along(vector(*end, p), across, CLOSE) && !not_ptsurarc(p, arc->values.data());
    }
    const RPoint a = at(value_of(arc, 0)), chord = at(value_of(arc, 2)) - a;
    const double middle = det(chord, at(value_of(arc, 1)) - a), point = det(chord, at(p) - a);
    return on_circle(centre, centre.info.rayon, p) &&
           ((middle >= -EPSILON && point >= -EPSILON) || (middle <= EPSILON && point <= EPSILON));
}

bool on_line(const object* line, int part, const valeur& p) {
    const valeur direction = direction_of_parent(line, part), from = vector(value_of(line), p);
    return along(from, direction, CLOSE) &&
           (line->type->number != TYPE_RAY || scal(at(from), at(direction)) >= -EPSILON);
}

// Points of a curve and crossings with it lie on it whatever rounding does.
bool made_of(const object* point, const object* curve) {
    const bool crossing = point->construction == &classe_ptint;
    if (point->parents.empty() || !(crossing || point->construction == &classe_ptsur)) return false;
    const object* carrier = point->parents[0];
    return crossing ? contains(carrier->parents, curve) : carrier == curve;
}

bool belongs(const object* property) {
    object *point = property->parents[0], *carrier = property->parents[1];
    const valeur& p = value_of(point);
    const auto& through = carrier->parents;
    const bool built_on = contains(through, point);
    const int type = carrier->type->number;
    if (type >= TYPE_CIRCLE && made_of(point, carrier)) return true;
    switch (type) {
        case TYPE_CIRCLE:
            return (through.size() == 2 && through[1] == point) ||
                   on_circle(value_of(carrier), value_of(carrier, 1).info.rayon, p);
        case TYPE_ARC:
            return (through.size() == 3 && built_on) || on_arc(carrier, p);
        case TYPE_CONIC:
            return (through.size() == 5 && built_on) ||
                   is_nothing(norm(dist_conic_precis(p.h, p.v, carrier) - at(p)), p);
        case TYPE_LINE:
        case TYPE_RAY:
        case TYPE_AXES:
            return on_line(carrier, property->math_info.index(), p);
    }
    if (built_on) return true;
    for (int side = 0; side < nb_dir_possible(carrier); ++side)
        if (on_segment(value_of(carrier, side), value_of(carrier, side + 1), p)) return true;
    return false;
}

}  // namespace

void const_align(object* obj) {
    const valeur& a = parent_value(obj, 0);
    const valeur b = vector(a, parent_value(obj, 1)), c = vector(a, parent_value(obj, 2));
    answer(obj, along(b, c, EPSILON) || along(c, b, EPSILON));
}

void const_parallel(object* obj) {
    const_dir(obj, det_norm);
}

void const_perpendicular(object* obj) {
    const_dir(obj, scal_norm);
}

void const_equidist(object* obj) {
    const valeur &a = parent_value(obj, 0), &b = parent_value(obj, 1), &c = parent_value(obj, 2);
    answer(obj, is_nothing(norm(at(b) - at(a)) - norm(at(c) - at(a)),
                           norm(at(b)) > norm(at(a)) ? b : a));
}

void const_membership(object* obj) {
    if (is_at_infinity(obj->parents[1])) return set_undefined(obj);
    answer(obj, belongs(obj));
}

}  // namespace tirva
