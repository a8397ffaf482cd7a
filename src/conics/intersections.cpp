#include "conics/intersections.h"

#include "base/vectors.h"
#include "conics/conic_curve.h"
#include "conics/crossing_numbers.h"
#include "figure/codes.h"
#include "figure/geometry.h"
#include "kinds/circles.h"
#include "kinds/line_crossings.h"
#include "kinds/rows.h"

#include <cmath>

namespace tirva {

namespace {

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
