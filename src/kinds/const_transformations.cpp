#include "kinds/const_transformations.h"

#include "figure/geometry.h"
#include "figure/registry.h"
#include "figure/state.h"
#include "figure/unit_factors.h"
#include "kinds/lines.h"

#include <algorithm>
#include <numbers>

namespace tirva {
namespace {

using std::numbers::pi;

struct straight {
    RPoint point, direction;
};

// The side of a polygon, the axis or the line that the object was built on: its math_info tells
// which. Parallels and perpendiculars may follow their point from side to side. The direction of a
// side is its second end less its first.
straight carrier(const object* obj, std::size_t i) {
    const object* line = obj->parents[i];
    switch (line->type->number) {
        case TYPE_LINE:
        case TYPE_RAY:
            return {at(value_of(line)), at(value_of(line, 1))};
        case TYPE_AXES:
            return {at(value_of(line)), at(value_of(line, obj->math_info.index() == 2 ? 2 : 1))};
    }
    std::size_t side = 0;
    if (is_polygon(line->type->number) && !line->parents.empty()) {
        const bool follows =
            obj->math_info.side_of_point() && obj->construction != &classe_symetriquedr;
        side = (follows ? pt_on_polygon_side(obj->parents[0]) : obj->math_info.index()) %
               line->parents.size();
    }
    const RPoint a = at(value_of(line, side));
    return {a, at(value_of(line, side + 1)) - a};
}

void put_direction_of_line(object* obj, RPoint direction) {
    put_place(obj->values[1], direction);
}

void perpendicular_bisector(object* obj, RPoint a, RPoint b) {
    put_direction_of_line(obj, {b.y - a.y, a.x - b.x});
    if (is_null(b - a)) return set_undefined(obj);
    put_place(obj->values[0], 0.5 * (a + b));
}

// The point of two that a figure of both places: a midpoint or a point's image through the other.
void const_mil_sym(object* obj, bool midpoint) {
    const valeur &a = parent_value(obj, 0), &b = parent_value(obj, 1);
    valeur& out = obj->values[0];
    const bool a_far = is_at_infinity(obj->parents[0]), b_far = is_at_infinity(obj->parents[1]);
    out.infini_inexist_indetermine = 0;
    if (a_far && b_far && det_norm(a, b) >= EPSILON) {
        out.infini_inexist_indetermine = VAL_UNDEFINED;
        set_undefined(obj);
    } else if (a_far || b_far) {
        put_at_infinity(obj, at(a_far ? a : b));
    } else {
        put(out, midpoint ? 0.5 * (at(a) + at(b)) : 2 * at(b) - at(a));
    }
}

// Image in the line through a point; of a direction when the point lies at infinity.
RPoint reflected(RPoint p, bool p_is_direction, const straight& line) {
    const RPoint from = p_is_direction ? RPoint{} : line.point, d = line.direction;
    return 2 * (from + (scal(d, p - from) / scal(d, d)) * d) - p;
}

bool is_multiple(double value, double of) {
    return std::abs(std::remainder(value, of)) < EPSILON * of;
}

void rotate_object(object* obj, double theta) {
    const valeur &p = parent_value(obj, 0), &centre = parent_value(obj, 1);
    valeur& out = obj->values[0];
    out.infini_inexist_indetermine = 0;
    if (!is_direction(centre)) {
        const RPoint around = is_direction(p) ? RPoint{} : at(centre);
        put(out, around + turned(at(p) - around, std::cos(theta), std::sin(theta)));
        if (is_direction(p)) put_at_infinity(obj, at(out));
    } else if (is_direction(p)) {
        if (!is_multiple(theta, pi)) return set_undefined(obj);
        put_at_infinity(obj, at(p));
    } else if (is_multiple(theta, 2 * pi)) {
        put(out, at(p));
    } else if (is_multiple(theta, pi)) {
        put_at_infinity(obj, at(centre));
    } else {
        put_at_infinity(obj, {centre.v, -centre.h});
    }
}

}  // namespace

void const_par(object* obj) {
    const object* line = obj->parents[1];
    const RPoint direction = carrier(obj, 1).direction;
    obj->values[0] = parent_value(obj, 0);
    put_direction_of_line(obj, has_sides(line->type->number) ? -direction : direction);
    if (is_null(direction)) return set_undefined(obj);
    if (!is_direction(obj->values[0])) {
        if (is_at_infinity(line)) set_undefined(obj);
    } else if (is_at_infinity(line)) {
        set_infinity(obj);
    } else {
        line_at_infinity(obj);
    }
}

void const_per(object* obj) {
    if (is_at_infinity(obj->parents[1])) return set_undefined(obj);
    const RPoint direction = carrier(obj, 1).direction;
    put_direction_of_line(obj, {direction.y, -direction.x});
    if (is_null(direction))
        return is_at_infinity(obj->parents[0]) ? set_infinity(obj) : set_undefined(obj);
    obj->values[0] = parent_value(obj, 0);
    if (is_direction(obj->values[0])) line_at_infinity(obj);
}

void const_mil1(object* obj) {
    const_mil_sym(obj, true);
}
void const_sym(object* obj) {
    const_mil_sym(obj, false);
}

void const_mil2(object* obj) {
    const straight side = carrier(obj, 0);
    put_place(obj->values[0], side.point + 0.5 * side.direction);
}

void const_med1(object* obj) {
    const int far = is_at_infinity(obj->parents[0]) + is_at_infinity(obj->parents[1]);
    if (far == 2) return set_undefined(obj);
    if (far == 1) return set_infinity(obj);
    perpendicular_bisector(obj, at(parent_value(obj, 0)), at(parent_value(obj, 1)));
}

void const_med2(object* obj) {
    const straight side = carrier(obj, 0);
    perpendicular_bisector(obj, side.point, side.point + side.direction);
}

void const_bis1(object* obj) {
    const valeur &a = parent_value(obj, 0), &b = parent_value(obj, 1), &c = parent_value(obj, 2);
    valeur& point = obj->values[0];
    point.infini_inexist_indetermine = 0;
    if (is_at_infinity(obj->parents[0]) || is_at_infinity(obj->parents[2]))
        return set_undefined(obj);
    if (is_at_infinity(obj->parents[1])) {
        put(point, 0.5 * (at(a) + at(c)));
        return put_direction_of_line(obj, at(b));
    }
    const RPoint u = at(a) - at(b), w = at(c) - at(b);
    if (is_null(u) || is_null(w)) return set_undefined(obj);
    // Both arms as long as the shorter one.
    const double ratio = norm(u) / norm(w);
    const RPoint sum = ratio < 1 ? ratio * w + u : u / ratio + w;
    put(point, at(b));
    put_direction_of_line(obj, is_null(sum) ? perpendicular(u) : sum);
}

void const_symdr(object* obj) {
    const valeur& p = parent_value(obj, 0);
    const object* line = obj->parents[1];
    const straight axis = carrier(obj, 1);
    valeur& out = obj->values[0];
    out.infini_inexist_indetermine = 0;
    if (is_direction(p) && is_at_infinity(line)) return put_at_infinity(obj, at(p));
    if (is_at_infinity(line) || is_null(axis.direction)) {
        out.infini_inexist_indetermine = VAL_UNDEFINED;
        return set_undefined(obj);
    }
    put(out, reflected(at(p), is_direction(p), axis));
    if (is_direction(p)) put_at_infinity(obj, at(out));
}

void const_translate(object* obj) {
    const valeur& p = parent_value(obj, 0);
    if (is_direction(p)) return put_at_infinity(obj, at(p));
    put_place(obj->values[0], at(p) + at(parent_value(obj, 1, 1)) - at(parent_value(obj, 1)));
}

void const_rotate(object* obj) {
    const object* by = obj->parents[2];
    if (is_direction(value_of(by))) return set_undefined(obj);
    if (by->type->number == TYPE_NUMBER) {
        double theta = -value_of(by).info.rayon;
        if (family_of(by->settings.unite) != UNIT_ANGLE)
            theta *= angle_factor(obj) / convert_ratio(by);
        return rotate_object(obj, theta);
    }
    // Twice from the bisector back to the first side: stored figures rely on this sense.
    const RPoint vertex = at(value_of(by, 3));
    rotate_object(obj,
                  2 * (angle(at(value_of(by, 0)) - vertex) - angle(at(value_of(by, 1)) - vertex)));
}

void const_rotate3pts(object* obj) {
    for (int i = 2; i < 5; i++)
        if (is_direction(parent_value(obj, i))) return set_undefined(obj);
    const RPoint vertex = at(parent_value(obj, 3)), first = at(parent_value(obj, 2)) - vertex,
                 second = at(parent_value(obj, 4)) - vertex;
    if (is_null(first) || is_null(second)) return set_undefined(obj);
    rotate_object(obj, angle(second) - angle(first));
}

void const_dilate(object* obj) {
    const valeur &p = parent_value(obj, 0), &centre = parent_value(obj, 1),
                 &number = parent_value(obj, 2);
    valeur& out = obj->values[0];
    const RPoint d = at(p) - at(centre);
    const double k = number.info.rayon / convert_ratio(obj->parents[2]);
    const bool infinite = is_direction(number);
    out.infini_inexist_indetermine = 0;
    if (is_direction(p) && is_direction(centre)) {
        if (det_norm(p, centre) >= EPSILON) return set_undefined(obj);
        put_at_infinity(obj, at(centre));
    } else if (is_direction(centre)) {
        if (infinite || std::abs(k - 1) >= EPSILON) return put_at_infinity(obj, at(centre));
        put(out, at(p));
    } else if (is_direction(p)) {
        if (infinite || std::abs(k) >= EPSILON) return put_at_infinity(obj, at(p));
        put(out, at(centre));
    } else if (!infinite) {
        put(out, at(centre) + k * d);
    } else if (is_null(d)) {
        put(out, at(p));
    } else {
        put_at_infinity(obj, d);
    }
}

void const_similitude(object* obj) {
    const valeur &p = parent_value(obj, 0), &a = parent_value(obj, 1),
                 &centre = parent_value(obj, 2), &b = parent_value(obj, 3);
    valeur& out = obj->values[0];
    out.infini_inexist_indetermine = 0;
    if (is_direction(centre)) {
        if (is_direction(a) || is_direction(b)) return set_undefined(obj);
        return is_direction(p) ? put_at_infinity(obj, at(p)) : put(out, at(p));
    }
    if (is_direction(a)) {  // everything finite shrinks into the centre
        if (is_direction(b) || is_direction(p)) return set_undefined(obj);
        return put(out, at(centre));
    }
    const RPoint from = at(a) - at(centre), to = is_direction(b) ? at(b) : at(b) - at(centre);
    if (is_null(from)) return set_undefined(obj);
    // from times the complex number (cosine, sine) is `to`.
    const double cosine = scal(from, to) / scal(from, from),
                 sine = det(from, to) / scal(from, from);
    if (is_direction(p)) {
        if (is_null(to)) return set_undefined(obj);
        put_at_infinity(obj, turned(at(p), cosine, sine));
    } else {
        const RPoint image = turned(at(p) - at(centre), cosine, sine);
        if (is_direction(b))
            put_at_infinity(obj, image);
        else
            put(out, at(centre) + image);
    }
}

void const_inverse(object* obj) {
    const valeur& p = parent_value(obj, 0);
    const object* curve = obj->parents[1];
    const bool arc = curve->type->number == TYPE_ARC;
    const valeur& centre = value_of(curve, arc ? 3 : 0);
    const double radius = value_of(curve, arc ? 3 : 1).info.rayon;
    const RPoint d = at(p) - at(centre);
    valeur& out = obj->values[0];
    out.infini_inexist_indetermine = 0;
    if (is_at_infinity(curve)) {
        put_at_infinity(obj, is_direction(p) ? at(p) : d);
    } else if (is_direction(centre)) {  // a flat arc: its circle is a line
        const valeur& through = *std::ranges::find_if_not(curve->values, is_direction);
        put(out, reflected(at(p), is_direction(p), {at(through), perpendicular(at(centre))}));
        if (is_direction(p)) put_at_infinity(obj, at(out));
    } else if (is_direction(p)) {
        put(out, at(centre));
    } else if (is_null(d)) {
        put_at_infinity(obj, {});  // none, whatever it was before
    } else {
        put(out, at(centre) + (radius * radius / scal(d, d)) * d);
    }
}

}  // namespace tirva
