#include "conics/intersections.h"

#include "base/vectors.h"
#include "conics/conic_curve.h"
#include "conics/crossing_numbers.h"
#include "conics/rows.h"
#include "figure/codes.h"
#include "kinds/circles.h"
#include "kinds/geometry.h"
#include "kinds/line_crossings.h"

#include <cmath>

namespace tirva {

namespace {

// The straight line that a circle has become.
void line_of_circle(const valeur circle[2], valeur line[2]) {
    line[0] = circle[1];  // which lies at infinity, too, when the whole circle does
    put(line[1], -perpendicular(at(circle[0])));
}

void cross_round(const conic_by_points& conic, const object* other, std::vector<valeur>& row) {
    row.resize(4);
    numbered_crossings(conic, equation_of_curve(other), row.data());
    if (other->type->number != TYPE_ARC) return;
    for (valeur& p : row)
        if (exists(p) && not_ptsurarc(p, other->values.data()))
            p.infini_inexist_indetermine |= VAL_UNDEFINED;
}

void cross_straight(const conic_by_points& conic, const object* other, int j,
                    std::vector<valeur>& row) {
    valeur line[2];
    row.assign(2, no_crossing());
    if (!direction_of(other, j, line) || is_direction(line[0]) ||
        !cross_line(conic.equation, at(line[0]), at(line[1]), row.data()))
        return;
    const bool first_falls = conic.sense > 0;
    row[0].info.entier = first_falls ? CROSSING_FALLS : CROSSING_RISES;
    row[1].info.entier = first_falls ? CROSSING_RISES : CROSSING_FALLS;
    for (valeur& p : row)
        if (off_direction(other, j, p)) p.infini_inexist_indetermine |= VAL_UNDEFINED;
}

}  // namespace

conic_equation equation_of_curve(const object* curve, int direction) {
    const int type = curve->type->number;
    if (type == TYPE_CONIC) {
        const conic_by_points conic = conic_of(curve);
        return conic.sense * conic.equation;
    }
    if (type <= TYPE_AXES) {
        valeur line[2];
        direction_of(curve, direction, line);
        return {at(line[0]), 0, 0, 0, perpendicular(at(line[1])), 0};
    }
    const bool whole = type == TYPE_CIRCLE;
    const valeur& centre = value_of(curve, whole ? 0 : 3);
    if (!is_direction(centre)) {
        const double r = (whole ? value_of(curve, 1) : centre).info.rayon;
        return {at(centre), 1, 0, 1, {}, -r * r};
    }
    // It has become a straight line.
    const valeur* on_line = &value_of(curve, 1);
    for (std::size_t i : {0, 2})
        if (!whole && is_direction(*on_line)) on_line = &value_of(curve, i);
    if (is_direction(*on_line)) return {{}, 0, 0, 0, {}, 1};  // the line at infinity
    return {at(*on_line), 0, 0, 0, -at(centre), 0};
}

void ajoute_intersection(inter_info* all, std::uint32_t number, const valeur* value) {
    if (value) {
        all->val.push_back(*value);
        all->num.push_back(number);
    } else {
        all->val.clear();
        all->num.clear();
    }
}

bool calc_interptvectptvect(const valeur line1[2], const valeur line2[2], valeur* out) {
    const RPoint d1 = at(line1[1]), d2 = at(line2[1]), between = at(line2[0]) - at(line1[0]);
    const bool far1 = is_direction(line1[0]), far2 = is_direction(line2[0]);
    const double across = det(d1, d2);
    *out = {};
    if (far1 && far2) return false;
    if (!far1 && !far2 && std::abs(across) > EPSILON * std::max(1.0, norm1(d1) * norm1(d2))) {
        put(*out, at(line2[0]) - det(d1, between) / across * d2);
        return true;
    }
    if (!far1 && !far2 && std::abs(det(d1, between)) <= EPSILON * norm1(d1)) return false;
    put(*out, far1 ? d2 : d1);
    out->infini_inexist_indetermine = VAL_DIRECTION;
    return true;
}

bool calc_interdrcer(const valeur line[2], const valeur circle[2], valeur out[2], std::uint32_t i) {
    const bool both = i == INTER_ROW;
    if (is_direction(circle[0])) {
        valeur second[2];
        line_of_circle(circle, second);
        if (!calc_interptvectptvect(line, second, out)) return false;
        if (both) out[1] = out[0];
        return true;
    }
    const double length = norm(at(line[1])), r = circle[1].info.rayon;
    if (is_direction(line[0]) || !(length > 0)) return false;
    const RPoint u = at(line[1]) / length, centre = at(circle[0]),
                 foot = at(line[0]) + scal(centre - at(line[0]), u) * u;
    const double distance = scal(foot - centre, foot - centre), margin = r * r - distance;
    if (!(margin >= -EPSILON * std::max(1.0, r * r + distance))) return false;
    // What a tangent's rounding leaves of the margin would tear its point apart.
    const bool touches = margin < 1e-13 * (r * r + distance);
    const RPoint half = touches ? RPoint{} : std::sqrt(margin) * u;
    out[0] = {};
    put(out[0], i == 1 ? foot + half : foot - half);
    if (both) {
        out[1] = {};
        put(out[1], foot + half);
    }
    return true;
}

bool calc_intercercer(const valeur circle1[2], const valeur circle2[2], valeur out[2],
                      std::uint32_t i) {
    valeur line[2];
    if (is_direction(circle1[0]) || is_direction(circle2[0])) {
        const bool first = is_direction(circle1[0]);
        line_of_circle(first ? circle1 : circle2, line);
        return calc_interdrcer(line, first ? circle2 : circle1, out, i);
    }
    // The line through both crossings stands across the line of centres.
    const RPoint d = at(circle1[0]) - at(circle2[0]);
    const double square = scal(d, d), r1 = circle1[1].info.rayon, r2 = circle2[1].info.rayon;
    if (!(norm(d) >= EPSILON)) return false;
    put(line[0], at(circle1[0]) - (r1 * r1 - r2 * r2 + square) / 2 / square * d);
    put(line[1], perpendicular(d));
    return calc_interdrcer(line, circle1, out, i);
}

short calcinter_conic(object* conic, object* other, valeur out[2], std::uint32_t number,
                      inter_info* all) {
    const int type = other->type->number;
    if (conic->type->number != TYPE_CONIC || type < TYPE_SEGMENT || type > TYPE_CONIC)
        return INTER_ASK_OTHER;
    const conic_by_points curve = conic_of(conic);
    if (!curve.shape.type) return INTER_UNDEFINED;
    const bool straight = type <= TYPE_AXES;
    return answer_from_rows(straight ? nb_dir_possible(other) : 1, out, number, all,
                            [&](int j, std::vector<valeur>& row) {
                                if (straight)
                                    cross_straight(curve, other, j, row);
                                else
                                    cross_round(curve, other, row);
                            });
}

}  // namespace tirva
