#include "measures/const_measures.h"

#include "base/numbers.h"
#include "base/screen.h"
#include "base/strings.h"
#include "conics/conics.h"
#include "conics/state.h"
#include "figure/geometry.h"
#include "figure/registry.h"
#include "figure/state.h"
#include "figure/unit_factors.h"
#include "kinds/area.h"
#include "kinds/circles.h"
#include "kinds/line_crossings.h"
#include "measures/equations.h"
#include "measures/formulas.h"
#include "measures/state.h"
#include "measures/text_places.h"
#include "measures/units.h"
#include "texts/active_text.h"

#include <algorithm>
#include <limits>
#include <numbers>
#include <utility>

namespace tirva {
namespace {

using std::numbers::pi;
constexpr double infinity = std::numeric_limits<double>::infinity();

void show_undefined(object* number, const std::string& text) {
    number->display_flags |= DISPLAY_UNDEFINED;
    number->values[0].info.rayon = 0;
    if (build.lieu_en_cours || !number->text()) return;
    number->text()->text = text;
    FormatNameRect(number);
}

// What rounding leaves of nothing is nothing: a formula may divide by it, or take its logarithm.
double unless_nothing(double value, double size = 1) {
    return std::abs(value) < EPSILON * size ? 0 : value;
}

double length_of_outline(const object* polygon) {
    double sum = 0;
    const std::vector<valeur>& corners = polygon->values;
    for (std::size_t i = corners.size(); i-- > 1;) sum += norm(at(corners[i]) - at(corners[i - 1]));
    return sum;
}

// By the arithmetic-geometric mean of the half axes.
double length_of_ellipse(double a, double b) {
    if (a < b) std::swap(a, b);
    double x = a, y = b, sum = (a * a - b * b) / 2, f = 0.5, c;
    do {
        c = (x - y) / 2;
        const double root = std::sqrt(x * y);
        x = (x + y) / 2, y = root;
        sum += (f *= 2) * c * c;
    } while (c > 1e-15 * a);
    return 2 * pi * (a * a - sum) / x;
}

// A circle whose centre lies at infinity.
bool is_straight(const object* obj) {
    return obj->type->number == TYPE_CIRCLE && is_direction(value_of(obj));
}

double length_of(const object* obj) {
    if (is_straight(obj)) return infinity;
    switch (obj->type->number) {
        case TYPE_CIRCLE:
            return 2 * pi * value_of(obj, 1).info.rayon;
        case TYPE_ARC: {
            const valeur* cells = obj->values.data();
            const arc_kind kind = arc_special(cells);
            return kind == ARC_ROUND     ? cells[3].info.rayon * std::abs(arc_sweep(cells))
                   : kind == ARC_SEGMENT ? norm(at(cells[2]) - at(cells[0]))
                                         : infinity;
        }
        case TYPE_CONIC: {
            const conic_shape shape = shape_of_conic(obj);
            return shape.type == CONIC_ELLIPSE
                       ? length_of_ellipse(1 / std::sqrt(shape.AP), 1 / std::sqrt(shape.CP))
                       : infinity;
        }
        default:
            return length_of_outline(obj);
    }
}

double area_of(object* obj, bool algebraic) {
    if (is_straight(obj)) return infinity;
    if (obj->type->number == TYPE_CIRCLE) {
        const double r = value_of(obj, 1).info.rayon;
        return pi * r * r;
    }
    if (obj->type->number == TYPE_CONIC) {
        const conic_shape shape = shape_of_conic(obj);
        return shape.type == CONIC_ELLIPSE ? pi / std::sqrt(shape.AP * shape.CP) : infinity;
    }
    const int sides = nb_dir_possible(obj);
    if (algebraic || sides == 3) {
        double twice = 0;
        for (int i = 0; i < sides; ++i)
            twice += det(at(value_of(obj, i + 1)) - at(value_of(obj)),
                         at(value_of(obj, i)) - at(value_of(obj)));
        return algebraic ? twice / 2 : std::abs(twice / 2);
    }
    std::vector<RPoint> outline;
    for (int i = 0; i <= sides; ++i) outline.push_back(at(value_of(obj, i)));
    if (!obj->area || obj->area->outline != outline)
        obj->area = std::make_shared<known_area>(outline, std::abs(Pol_Algorithm(outline)));
    return obj->area->area;
}

// How far along the outline of a polygon a point of it lies.
double place_on_outline(const object* polygon, RPoint p) {
    double nearest = infinity, place = 0, before = 0;
    const std::vector<valeur>& corners = polygon->values;
    for (std::size_t i = 1; i < corners.size(); ++i) {
        const RPoint a = at(corners[i - 1]), side = at(corners[i]) - a;
        const double length = norm(side);
        const double along = length > 0 ? std::clamp(scal(p - a, side) / length, 0.0, length) : 0;
        const RPoint away = length > 0 ? p - a - (along / length) * side : p - a;
        const double distance = scal(away, away);
        if (distance < nearest) nearest = distance, place = before + along;
        before += length;
    }
    return place;
}

double distance_of(const object* obj) {
    const RPoint p = at(parent_value(obj, 0));
    if (obj->parents.size() > 2) {
        const object* polygon = obj->parents[2];
        const double way = std::abs(place_on_outline(polygon, p) -
                                    place_on_outline(polygon, at(parent_value(obj, 1))));
        return std::min(way, length_of_outline(polygon) - way);
    }
    return norm(nearest_place(obj->parents[1], obj->math_info.index(), p) - p);
}

// Undefined for a segment whose ends meet, as is an angle when an arm has no length.
double slope_of(const object* obj) {
    valeur line[2];
    direction_of(obj, 0, line);
    const RPoint d = at(line[1]);
    if (is_null(d)) return std::nan("");
    const double x = unless_nothing(d.x, norm(d)), y = unless_nothing(d.y, norm(d));
    return x == 0 ? infinity : y == 0 ? 0 : -y / x;
}

double angle_of(const std::vector<object*>& points) {
    const RPoint vertex = at(value_of(points[1])), a = arm(value_of(points[0]), vertex),
                 b = arm(value_of(points[2]), vertex);
    if (is_null(a) || is_null(b)) return std::nan("");
    return std::atan2(std::abs(unless_nothing(det(a, b), norm(a) * norm(b))), scal(a, b));
}

double measure_of(const object* obj) {
    object* measured = obj->parents[0];
    if (obj->construction == &classe_length)
        return unless_nothing(obj->method == LENGTH_BETWEEN ? distance_of(obj)
                                                            : length_of(measured));
    if (obj->construction == &classe_aire)
        return unless_nothing(area_of(measured, obj->math_info.word), 100);
    if (obj->construction == &classe_pente) return slope_of(measured);
    if (obj->method == ANGLE_OF_POINTS) return angle_of(obj->parents);
    const double angle = angle_of(measured->parents);
    return value_of(measured, 1).info.rayon < 0 ? 2 * pi - angle : angle;
}

bool touches_infinity(const object* parent) {
    return is_at_infinity(parent) ||
           (parent->type->number == TYPE_POINT && is_direction(value_of(parent)));
}

// The expression applied is the last parent; it is compiled when it is new or was changed.
void compile_expression(object* obj) {
    const TErec* expression = obj->parents.empty() ? nullptr : obj->parents.back()->text();
    if (!expression || expression->text == obj->formule_str) return;
    // A figure may have been saved with metres.
    if (compile_formula(obj, expression->text) == FORMULA_GOOD && !has_chosen_unit(obj) &&
        family_of(obj->settings.unite) != family_of(calc.unite_formule))
        obj->settings.unite = calc.unite_formule;
}

}  // namespace

void const_number(object* obj) {
    valeur& value = obj->values[0];
    value.infini_inexist_indetermine = 0;
    TErec* te = obj->text();
    if (!te) return;
    if (!(obj->display_flags & DISPLAY_KEEPS_VALUE)) {
        std::string digits;
        for (char c : te->text) {
            if (c == lang.pt_decimal)
                digits += '.';
            else if ((c >= '0' && c <= '9') || c == '-' || c == 'E' || c == '+')
                digits += c;
            else if (c != ' ' && c != lang.sep_milliers)
                break;
        }
        double number = 0;
        read_number(digits, number);
        value.info.rayon = number * convert_ratio(obj);
    }
    if (!(obj->display_flags & DISPLAY_IN_TEXT) && obj != build.info->active_text)
        te->pos = {to_int(value.h), to_int(value.v)};
}

void const_L_S_Mang(object* obj) {
    const bool infinite = std::ranges::any_of(obj->parents, touches_infinity);
    const double value = infinite ? infinity : measure_of(obj);
    obj->display_flags &= ~DISPLAY_UNDEFINED;
    obj->values[0].infini_inexist_indetermine = std::isinf(value) ? VAL_DIRECTION : 0;
    if (std::isnan(value)) return show_undefined(obj, undifinedstr);
    copy_val_str_calcul(value, obj, false);
}

void const_pt_coord(object* obj) {
    const valeur& point = parent_value(obj, 0);
    const object* axes = obj->parents[1];
    const RPoint u = at(value_of(axes, 1)), w = at(value_of(axes, 2));
    const bool infinite = is_direction(point), second = obj->math_info.format(),
               polar = obj->math_info.typeunite();
    const RPoint d = infinite ? at(point) : at(point) - at(value_of(axes));
    // Polar coordinates measure along the first axis and across it.
    const RPoint across{u.y, -u.x}, other = polar ? across : w;
    const double size = det(u, other);
    if (size == 0) return set_undefined(obj);
    RPoint place{det(d, other) / size, det(u, d) / size};

    valeur& value = obj->values[0];
    value.infini_inexist_indetermine = 0;
    obj->display_flags &= ~DISPLAY_UNDEFINED;
    unsigned char& unit = obj->settings.unite;
    if (!polar) {
        if (family_of(unit)) unit = 0;
        double coordinate = second ? place.y : place.x;
        if (std::abs(coordinate) < EPSILON)
            coordinate = 0;
        else if (infinite)
            value.infini_inexist_indetermine = VAL_DIRECTION;
        return copy_val_str_calcul(coordinate, obj, is_direction(value));
    }
    const double radius = norm(place);
    if (!second) {
        if (infinite) value.infini_inexist_indetermine = VAL_DIRECTION;
        return copy_val_str_calcul(radius, obj, infinite);
    }
    if (radius < EPSILON) return show_undefined(obj, undifinedstr);
    // Rounding may leave a point below the half axis where half a turn ends.
    const bool half_turn = place.x < 0 && std::abs(place.y) < EPSILON * radius;
    const double theta = half_turn ? std::numbers::pi : angle(place);
    if (family_of(unit) != UNIT_ANGLE || value.info.rayon == theta) {
        const int kind = obj->math_info.typeunite();
        unit = make_unit(UNIT_ANGLE, polar_units[kind < 4 ? kind : 0]);
    }
    copy_val_str_calcul(theta, obj, false);
}

void const_formule(object* obj) {
    if (obj->construction == &classe_calculate_2) compile_expression(obj);
    valeur& value = obj->values[0];
    value.infini_inexist_indetermine = 0;
    if (obj->exe_form.empty()) return show_undefined(obj, NonExecutablestr);
    double result;
    if (std::ranges::any_of(obj->parents,
                            [](const object* parent) {
                                return parent->flags & FLAG_UNDEFINED ||
                                       parent->display_flags & DISPLAY_UNDEFINED;
                            }) ||
        !rpparse(obj, result)) {
        value.infini_inexist_indetermine = VAL_UNDEFINED;
        return show_undefined(obj, NonExistentstr);
    }
    obj->display_flags &= ~DISPLAY_UNDEFINED;
    if (std::isinf(result)) value.infini_inexist_indetermine = VAL_DIRECTION;
    copy_val_str_calcul(result, obj, false);
}

void const_text(object* obj) {
    TErec* te = obj->text();
    if (!te || build.lieu_en_cours) return;
    calc_num_string_position(obj, false);
    if (!obj->included.empty()) FormatNameRect(obj);
}

void const_equation(object* obj) {
    if (build.lieu_en_cours) return;
    const bool new_text = !obj->text();
    const bool only_text_moves =
        obj->flags & FLAG_MOVING && norm1(at(value_of(obj)) - at(value_of(obj, 1))) > 0 &&
        std::ranges::none_of(obj->parents, [](const object* p) { return p->flags & FLAG_MOVING; });
    if (new_text || !only_text_moves) calc_equation_to_str(obj);
    calc_num_string_position(obj, new_text);
}

void const_report_rect(object* obj) {
    const object *line = obj->parents[0], *number = obj->parents[1];
    const int type = line->type->number;
    const RPoint from = at(value_of(line));
    const bool axes = type == TYPE_AXES;
    const RPoint to = at(value_of(line, axes && obj->math_info.index() == 2 ? 2 : 1));
    const RPoint direction = type == TYPE_VECTOR ? to - from : to;
    valeur& value = obj->values[0];
    value.infini_inexist_indetermine = 0;
    if (is_null(direction)) return set_undefined(obj);
    if (is_direction(value_of(number))) return put_at_infinity(obj, direction);
    if (is_at_infinity(line)) return put_at_infinity(obj, from);
    const double steps = axes ? value_of(number).info.rayon / convert_ratio(number)
                              : distance_in(number) / norm(direction);
    put(value, from + steps * direction);
}

void const_report_curve(object* obj) {
    const valeur &centre = parent_value(obj, 0), &point = parent_value(obj, 1);
    if (is_direction(centre) || is_direction(point) || is_direction(parent_value(obj, 2)))
        return set_undefined(obj);
    const double radius = parent_value(obj, 0, 1).info.rayon;
    valeur& value = obj->values[0];
    value.infini_inexist_indetermine = 0;
    if (radius < EPSILON) return put(value, at(centre));
    // The circle may have been redefined since, or the point made free.
    if (std::abs(norm(at(point) - at(centre)) - radius) > 1e-3 + 1e-9 * radius)
        return set_undefined(obj);
    const double turn = distance_in(obj->parents[2]) / radius;
    put(value, at(centre) + turned(at(point) - at(centre), std::cos(turn), -std::sin(turn)));
}

void const_report_point(object* obj) {
    const valeur& point = parent_value(obj, 0);
    const bool far = is_direction(parent_value(obj, 1));
    RPoint direction = at(value_of(obj, 1));
    if (std::abs(direction.x) < EPSILON && std::abs(direction.y) < EPSILON) direction = {1, -1};
    obj->values[0].infini_inexist_indetermine = 0;
    if (is_direction(point)) return far ? set_undefined(obj) : put_at_infinity(obj, at(point));
    if (far) return put_at_infinity(obj, direction);
    put(obj->values[0], at(point) + distance_in(obj->parents[1]) / norm(direction) * direction);
}

void const_report_poly(object* obj) {
    const object *polygon = obj->parents[0], *number = obj->parents[1];
    if (is_direction(value_of(number))) return set_undefined(obj);
    valeur& value = obj->values[0];
    value.infini_inexist_indetermine = 0;
    put(value, at(value_of(polygon)));
    const double outline = length_of_outline(polygon), distance = distance_in(number);
    if (!(outline > EPSILON && std::isfinite(distance))) return set_undefined(obj);
    double left = std::fmod(distance, outline);
    if (left < 0) left += outline;
    const int sides = nb_dir_possible(polygon);
    for (int side = 0; side < sides; ++side) {
        const RPoint a = at(value_of(polygon, side)), along = at(value_of(polygon, side + 1)) - a;
        const double length = norm(along);
        if (left > length && side + 1 < sides) {
            left -= length;
            continue;
        }
        obj->math_info.index(side);
        return put(value, length > 0 ? a + std::min(left / length, 1.0) * along : a);
    }
}

}  // namespace tirva
