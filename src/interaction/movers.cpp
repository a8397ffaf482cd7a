#include "interaction/movers.h"

#include "base/meanwhile.h"
#include "base/numbers.h"
#include "base/screen.h"
#include "conics/loci.h"
#include "editing/drag_state.h"
#include "editing/move_set.h"
#include "figure/codes.h"
#include "figure/geometry.h"
#include "figure/hit_state.h"
#include "figure/object_type.h"
#include "figure/registry.h"
#include "figure/state.h"
#include "figure/tool_state.h"
#include "interaction/number_entry.h"
#include "kinds/angles.h"
#include "kinds/axes.h"
#include "kinds/lines.h"
#include "platform/alerts.h"
#include "platform/codes.h"
#include "platform/commands.h"

#include <cmath>
#include <numbers>
#include <utility>

namespace tirva {
namespace {

// Hidden steps of macros stay where reading puts them.
bool is_free(const object* obj) {
    return obj->parents.empty() && !obj->settings.sticky && obj->final_number;
}
bool constrained(const tir_EventRecord& event) {
    return event.modifiers & MOD_SHIFT;
}
bool stands_still() {
    return drag.delta.x == 0 && drag.delta.y == 0;
}

// A line, ray, circle or measure from a point that keeps its direction or radius itself.
bool keeps_shape(const object* obj) {
    const construct_class* c = obj->construction;
    if (!obj->final_number) return false;
    return c == &classe_compas3
               ? obj->method == TRANSFER_FROM_POINT
               : obj->method == FROM_ONE_POINT &&
                     (c == &classe_droite || c == &classe_demidroite || c == &classe_cercle);
}

// The drag turns and scales, also under the plain pointer, when the centre can't move.
short pointer_variant() {
    return drag.animate_charact.centre_pinned ? short(POINTER_ROTATE_DILATE)
                                              : tool.current_pointeur;
}

std::vector<object*> defining_points(object* obj, bool through_parents) {
    if (const object* carrier = carrier_of_polyreg(obj)) return carrier->parents;
    if (!through_parents) return {obj};
    // In a selection each point moves by itself.
    if (!drag.selection_deplace.empty()) return {};
    return obj->parents;
}

signed char translate(const std::vector<object*>& points) {
    const bool animates = is_animation_tool();
    const animation& a = drag.animate_charact;
    if (animates && a.step == a.nb_steps - 1) return NOTHING_MORE;
    const RPoint step = animates ? a.translation : drag.delta;
    if (points.size() == 1 && !animates && drag.selection_deplace.empty()) {
        valeur& place = points[0]->values[0];
        put(place, points[0]->image ? at(place) + step : drag.mouse);
        return MOVED;
    }
    for (object* point : points)
        if (is_free(point)) put(point->values[0], at(point->values[0]) + step);
    return MOVED;
}

// Cosine and sine of this step's turn. Shift brings the object into line with the allowed
// directions; without it the object is turned back.
RPoint turn_of_step(RPoint from, RPoint to, bool to_grid) {
    const double lengths = norm(from) * norm(to);
    RPoint turn{scal(from, to) / lengths, det(from, to) / lengths};
    if (to_grid != drag.deja_contraint) {
        const RPoint c = drag.correction;
        turn = turned(turn, c.x, to_grid ? c.y : -c.y);
        drag.deja_contraint = to_grid;
    }
    return turn;
}

// The factor of this step. When the pointer passes through the centre the figure does, too.
double scale_of_step(RPoint from, RPoint to, bool scales_only) {
    double factor = norm(to) / norm(from);
    drag.grip.at_centre = scal(from, from) < 64;
    if (scales_only && drag.grip.at_centre && scal(drag.dir_initiale, to) < 0) {
        drag.dir_initiale = -drag.dir_initiale;
        factor = -factor;
    }
    return factor;
}

signed char turn_and_scale(object* obj, const std::vector<object*>& points, short variant,
                           const tir_EventRecord& event) {
    const animation& a = drag.animate_charact;
    const RPoint to = drag.mouse - a.centre, from = to - drag.delta;
    RPoint turn{1, 0};
    double factor = 1;
    if (is_animation_tool()) {
        if (variant != POINTER_DILATE) turn = {a.cosine, a.sine};
        // It shrinks by the reciprocal of what it grows by, and so comes back to its size.
        if (variant != POINTER_ROTATE)
            factor = a.scale_step > 0 ? 1 + a.scale_step : 1 / (1 - a.scale_step);
    } else {
        if (scal(from, from) < EPSILON || scal(to, to) < EPSILON) return NOT_NOW;
        if (variant != POINTER_DILATE) turn = turn_of_step(from, to, constrained(event));
        if (variant != POINTER_ROTATE) factor = scale_of_step(from, to, variant == POINTER_DILATE);
    }
    if (keeps_shape(obj)) {
        valeur& shape = obj->values[1];
        double& radius = shape.info.rayon;
        if (obj->type->number != TYPE_CIRCLE) {
            put(shape, factor * turned(at(shape), turn.x, turn.y));
        } else if (constrained(event) && norm1(at(obj->values[0]) - a.centre) < EPSILON) {
            const double cm = screen.PixelPerCm;
            radius = std::max(1., std::round(norm(to) / cm)) * cm;
        } else {
            radius *= std::abs(factor);
        }
    }
    for (object* point : points) {
        valeur& place = point->values[0];
        if (is_free(point))
            put(place, a.centre + factor * turned(at(place) - a.centre, turn.x, turn.y));
    }
    return MOVED;
}

// Axes.

// The length along an axis, in whole centimetres when that is asked for.
double along(RPoint axis, RPoint to, const tir_EventRecord& event) {
    const double length = scal(axis, to) / norm(axis), cm = screen.PixelPerCm;
    return constrained(event) ? std::max(1., std::round(length / cm)) * cm : length;
}

void turn_axis(object* axes, int axis, RPoint to, const tir_EventRecord& event) {
    if (constrained(event) && tool.current_pointeur != POINTER_ROTATE) constr(to, false);
    if (drag.grip.behind) to = -to;
    const RPoint from = at(axes->values[axis]);
    const double lengths = norm(from) * norm(to);
    if (!(lengths >= EPSILON)) return;
    const double cosine = scal(from, to) / lengths, sine = det(from, to) / lengths;
    for (int i = axis; i <= 2; ++i)  // the second axis turns with the first
        put(axes->values[i], turned(at(axes->values[i]), cosine, sine));
}

void scale_axis(object* axes, int axis, RPoint to, const tir_EventRecord& event) {
    const RPoint unit = at(axes->values[axis]);
    const double factor = along(unit, to / drag.grip.graduation, event) / norm(unit);
    if (!(factor >= EPSILON)) return;
    for (int i = axis; i <= 2; ++i)  // the first unit scales both
        put(axes->values[i], factor * at(axes->values[i]));
}

void take_hold_of_axes(object* axes, RPoint where) {
    grip& held = drag.grip;
    dist_axe(axes, {to_pixel(where.x), to_pixel(where.y)});
    held.part = hit.which_part;
    const int axis = held.part == PART_AXIS_Y || held.part == PART_UNIT_Y ? 2 : 1;
    const valeur& unit = axes->values[axis];
    held.behind = scal(where - at(axes->values[0]), at(unit)) < 0;
    held.graduation = graduation_unit(unit.info.entier) * hit.pgrille;
    drag.animate_charact.centre = at(axes->values[0]);
}

}  // namespace

signed char move_object_standard(object* obj, tir_EventRecord& event, bool through_parents) {
    if (event.what != EV_MOVE) return NOTHING_MORE;
    const animation& a = drag.animate_charact;
    if (is_animation_tool()) {
        if (auto animate = method_of(obj).animate) {
            animate(obj, a.nb_steps, a.step);
            return MOVED;
        }
    } else if (stands_still()) {
        return NOT_NOW;
    }
    const auto points = defining_points(obj, through_parents);
    const short variant = pointer_variant();
    return variant == POINTER_TRANSLATE ? translate(points)
                                        : turn_and_scale(obj, points, variant, event);
}

signed char move_point(signed char mode, object*& obj, tir_EventRecord& event) {
    animation& a = drag.animate_charact;
    if (mode) {
        const bool moves_along = is_animation_tool() && a.has_no_centre;
        const meanwhile variant(tool.current_pointeur,
                                moves_along ? short(POINTER_TRANSLATE) : tool.current_pointeur);
        return move_object_standard(obj, event, false);
    }
    if (event.what != EV_PRESS || obj->settings.sticky) return 0;
    const bool runs = method_of(obj).animate;
    const bool has_centre =
        tool.current_pointeur == POINTER_TRANSLATE || runs || center_is_select();
    // Rotate and Dilate do nothing then; an animation moves it along. The point itself is no
    // centre.
    if (!has_centre && !is_animation_tool()) return 0;
    a.has_no_centre = !has_centre || norm1(a.centre - at(value_of(obj))) < EPSILON;
    return submit(obj);
}

signed char move_point_report(signed char mode, object*& obj, tir_EventRecord& event) {
    if (obj->method != TRANSFER_FROM_POINT) return 0;
    const signed char answer = move_point(mode, obj, event);
    // In a selection it keeps its direction, or turns with the others.
    if (mode && answer == MOVED && drag.selection_deplace.empty()) {
        const RPoint direction = at(obj->values[0]) - at(parent_value(obj, 0));
        put(obj->values[1], parent_value(obj, 1).info.rayon < 0 ? -direction : direction);
    }
    return answer;
}

signed char move_default(signed char mode, object*& obj, tir_EventRecord& event) {
    if (mode) return move_object_standard(obj, event, true);
    if (event.what != EV_PRESS || obj->settings.sticky) return 0;
    if (is_type(obj, TYPE_TRIANGLE, TYPE_POLYGON)) {
        dist_polygone(obj, figure_point(event.where));
        drag.grip.part = hit.which_part;
    }
    if (!drag.liste_object_selected) ajoute_obj_liste_deplace(obj);
    for (object* parent : obj->parents)
        if (parent) submit(parent);
    return 1;
}

// Grabbed alone, such a line turns about its point, and such a circle changes its radius.
signed char move_droite_circle(signed char mode, object*& obj, tir_EventRecord& event) {
    valeur &point = obj->values[0], &shape = obj->values[1];
    const bool plain = tool.current_pointeur == POINTER_TRANSLATE;
    if (mode == 0) {
        if (event.what != EV_PRESS || obj->settings.sticky) return 0;
        if (plain == drag.liste_object_selected) return move_default(0, obj, event);
        if (drag.liste_object_selected) move_default(0, obj, event);
        if (is_animation_tool()) drag.animate_charact.centre_pinned = true;
        const RPoint from_point = at(figure_point(event.where)) - at(point);
        drag.grip.behind = obj->type->number == TYPE_LINE && scal(from_point, at(shape)) < 0;
        drag.animate_charact.centre = at(point);
        return submit(obj);
    }
    if (pointer_variant() != POINTER_TRANSLATE || !drag.selection_deplace.empty())
        return move_default(1, obj, event);
    if (event.what != EV_MOVE) return NOTHING_MORE;
    if (stands_still()) return NOT_NOW;
    RPoint to = drag.mouse - at(point);
    if (is_null(to)) return MOVED;
    if (obj->type->number == TYPE_CIRCLE) {
        shape.info.rayon = constrained(event) ? constr(to, true) : norm(to);
    } else {
        if (constrained(event)) constr(to, false);
        put(shape, drag.grip.behind ? -to : to);
    }
    return MOVED;
}

// Held by its mark, an angle gets a larger or smaller one, or one on the other side.
signed char move_angle(signed char mode, object*& obj, tir_EventRecord& event) {
    if (mode == 0 && event.what == EV_PRESS && !obj->settings.sticky) {
        dist_angle(obj, figure_point(event.where));
        drag.grip.part = hit.which_part;
        if (drag.grip.part != PART_WHOLE) return submit(obj);
    }
    if (drag.grip.part == PART_WHOLE) return move_default(mode, obj, event);
    if (mode == 0 || event.what != EV_MOVE) return NOTHING_MORE;
    if (stands_still()) return NOT_NOW;
    const auto& v = obj->values;
    const RPoint from_vertex = drag.mouse - at(v[3]);
    double distance = norm(from_vertex);
    if (v[2].info.rayon != 0) distance /= std::numbers::sqrt2;
    double& size = obj->values[1].info.rayon;
    if (distance >= 1 && v[3].info.rayon > EPSILON) size *= distance / v[3].info.rayon;
    if (scal(from_vertex, at(v[1]) - at(v[3])) < 0 && norm1(from_vertex) < 16) size = -size;
    return MOVED;
}

signed char move_polyreg(signed char mode, object*& obj, tir_EventRecord& event) {
    if (mode) return move_object_standard(obj, event, true);
    if (event.what != EV_PRESS || obj->settings.sticky) return 0;
    if (!drag.liste_object_selected) ajoute_obj_liste_deplace(obj);
    if (const object* carrier = carrier_of_polyreg(obj))
        for (object* parent : carrier->parents) submit(parent);
    return 1;
}

signed char move_axe(signed char mode, object*& obj, tir_EventRecord& event) {
    const bool key = event.what == EV_KEY && accept_char_entry(obj, event.message);
    if (mode == 0) {
        const bool held =
            event.what == EV_PRESS && obj->type->number == TYPE_AXES && !is_animation_tool();
        if (obj->settings.sticky || !(key || held)) return 0;
        if (held) take_hold_of_axes(obj, at(figure_point(event.where)));
        return submit(obj);
    }
    if (event.what != EV_MOVE) return NOTHING_MORE;
    if (drag.manage_keydown) {
        if (!std::exchange(drag.move_beginning, false)) return NOTHING_MORE;
        manage_key_entry(obj, drag.ev_beginning.message);
        return MOVED;
    }
    if (stands_still()) return NOT_NOW;
    const int part = drag.grip.part, axis = part == PART_AXIS_Y || part == PART_UNIT_Y ? 2 : 1;
    const RPoint to = drag.mouse - at(obj->values[0]);
    if (part == PART_AXIS_X || part == PART_AXIS_Y)
        turn_axis(obj, axis, to, event);
    else if (part != PART_WHOLE)
        scale_axis(obj, axis, to, event);
    return MOVED;
}

signed char move_smartline_end(signed char mode, object*& obj, tir_EventRecord& event) {
    if (mode == 0) {
        if (event.what != EV_PRESS || !obj->settings.smartline_type ||
            !is_type(obj, TYPE_LINE, TYPE_RAY))
            return 0;
        obj->type->distance(obj, figure_point(event.where));
        drag.grip.part = hit.which_part;
        return (drag.grip.part == 1 || drag.grip.part == 2) && submit(obj);
    }
    if (pointer_variant() != POINTER_TRANSLATE) return move_default(1, obj, event);
    if (event.what != EV_MOVE) return NOTHING_MORE;
    const RPoint w = at(obj->values[1]), origin = at(obj->values[0]);
    if (stands_still() || is_null(w)) return NOT_NOW;

    // Places along the line, counted from its point.
    const RPoint end = at(obj->values[std::size_t(drag.grip.part) + 1]);
    const double pointer = scal(w, drag.mouse - origin) / norm(w),
                 former = scal(w, end - origin) / norm(w);
    double& margin = obj->settings.smartline_length[drag.grip.part - 1];
    const bool crossed = pointer * former < 0;
    margin += (std::abs(pointer) - std::abs(former)) / screen.PixelPerCm;
    if (constrained(event))
        margin = crossed ? 0.01 : std::max(0.01, std::round(margin));
    else
        margin = crossed ? 0.2 : std::max(0.2, margin);
    return MOVED;
}

signed char move_locus(signed char mode, object*& obj, tir_EventRecord& event) {
    auto steps = [](const tir_EventRecord& e) {
        return e.what != EV_KEY ? 0 : e.message == '+' ? 1 : e.message == '-' ? -1 : 0;
    };
    if (mode == 0) return !(obj->flags & FLAG_UNDEFINED) && steps(event) && submit(obj);
    if (!std::exchange(drag.move_beginning, false)) return NOTHING_MORE;
    return change_nb_val_lieu(obj, steps(drag.ev_beginning)) ? MOVED : NOT_NOW;
}

}  // namespace tirva
