#include "measures/text_places.h"

#include "base/numbers.h"
#include "conics/loci.h"
#include "figure/geometry.h"
#include "figure/registry.h"
#include "kinds/const_shapes.h"
#include "kinds/line_crossings.h"

#include <algorithm>

namespace tirva {
namespace {

RPoint middle(const object* obj, int count) {
    RPoint sum;
    for (int i = 0; i < count; ++i) sum = sum + at(value_of(obj, i));
    return sum / count;
}

// The place of an object that its text keeps a distance from.
RPoint anchor_of(object* obj) {
    switch (obj->type->number) {
        case TYPE_SEGMENT:
        case TYPE_VECTOR:
            return middle(obj, 2);
        case TYPE_TRIANGLE:
        case TYPE_POLYGON:
            return middle(obj, nb_dir_possible(obj));
        case TYPE_CIRCLE:
        case TYPE_ARC:
            return at(value_of(obj, 1));
        case TYPE_CONIC:
            return at(parent_value(obj, 0));
        case TYPE_ANGLE:
            return at(value_of(obj, 3));
        default:
            return at(value_of(obj));
    }
}

// A graph, or the locus of a point on a line, comes from infinity: what lies near the origin stays
// in sight. A little beside it, since a curve may be as near on both sides.
RPoint anchor_of_locus(object* locus, const object* axes) {
    if (comes_from_infinity(locus))
        return nearest_on_locus(
            locus, at(value_of(axes)) + 0.7 * at(value_of(axes, 1)) + 0.4 * at(value_of(axes, 2)));
    const auto& points = lieu_a_jour(locus).points;
    return points.empty() ? RPoint{std::nan(""), 0} : at(points[0]);
}

RPoint anchor_of_text(const object* text) {
    const auto& parents = text->parents;
    if (text->construction == &classe_equation && parents[0]->type->number == TYPE_LOCUS)
        return anchor_of_locus(parents[0], parents[1]);
    if (text->construction == &classe_equation || parents.size() == 1) return anchor_of(parents[0]);
    if (parents.size() == 3 && parents[2]->type->number == TYPE_POINT)
        return midpoint_3pts(parents[0], parents[1], parents[2]);
    // A distance stands between its two ends.
    const RPoint p = at(value_of(parents[0]));
    return (p + nearest_place(parents[1], text->math_info.index(), p)) / 2;
}

}  // namespace

RPoint nearest_place(const object* obj, int axis, RPoint from) {
    const valeur& first = value_of(obj);
    RPoint through = at(first), direction;
    switch (obj->type->number) {
        case TYPE_LINE:
        case TYPE_AXES:
            direction = at(value_of(obj, is_type(obj, TYPE_AXES) && axis == 2 ? 2 : 1));
            break;
        case TYPE_CIRCLE: {
            const RPoint d = from - through;
            if (!is_direction(first))
                return is_null(d) ? at(value_of(obj, 1))
                                  : through + value_of(obj, 1).info.rayon / norm(d) * d;
            direction = perpendicular(at(first));
            through = at(value_of(obj, 1));
            break;
        }
        default:
            return through;
    }
    return is_null(direction)
               ? through
               : through + scal(from - through, direction) / scal(direction, direction) * direction;
}

void calc_num_string_position(object* text, bool first) {
    if (!text->text() || text->values.empty()) return;
    valeur& place = text->values[0];
    if (text->values.size() >= 3 && !text->parents.empty()) {
        valeur &before = text->values[1], &offset = text->values[2];
        const RPoint anchor = anchor_of_text(text);
        // Beside what lies at infinity a text waits where it is.
        if (std::ranges::none_of(text->parents, is_at_infinity) && drawable(anchor.x, anchor.y)) {
            if (first || place.h != before.h || place.v != before.v)
                put(offset, at(place) - anchor);
            else
                put(place, anchor + at(offset));
            put(before, at(place));
        }
    }
    text->text()->pos = {to_pixel(place.h), to_pixel(place.v)};
}

RPoint midpoint_3pts(const object* a, const object* vertex, const object* c) {
    const RPoint p = at(value_of(a)), b = at(value_of(vertex)), q = at(value_of(c));
    double radius = 0, lengths[2];
    if (!compute_angle_placeN(p, b, q, radius, lengths)) return b + RPoint{20, 20};
    const RPoint first = radius / lengths[0] * (p - b), second = radius / lengths[1] * (q - b);
    const RPoint middle = (first + second) / 2;
    return b + (is_null(middle) ? -perpendicular(first) : 2 * radius / norm(middle) * middle);
}

}  // namespace tirva
