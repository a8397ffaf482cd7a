#include "kinds/line_crossings.h"

#include "figure/codes.h"
#include "figure/geometry.h"
#include "figure/state.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace tirva {

namespace {

bool is_straight(int type) {
    return type >= TYPE_SEGMENT && type <= TYPE_AXES;
}

// The straight line that a circle has become.
void line_of_circle(const valeur circle[2], valeur line[2]) {
    line[0] = circle[1];  // which lies at infinity, too, when the whole circle does
    put(line[1], -perpendicular(at(circle[0])));
}

}  // namespace

int nb_dir_possible(const object* obj) {
    const int type = obj->type->number;
    if (type == TYPE_AXES) return 2;
    return is_polygon(type) ? int(obj->parents.size()) : 1;
}

bool direction_of(const object* obj, int direction, valeur out[2]) {
    const int type = obj->type->number;
    out[0] = value_of(obj, has_sides(type) ? direction : 0);
    out[1] = value_of(obj, direction + 1);
    if (!has_sides(type)) {
        if (is_at_infinity(obj)) out[0].infini_inexist_indetermine |= VAL_DIRECTION;
        return true;
    }
    if ((out[0].infini_inexist_indetermine | out[1].infini_inexist_indetermine) != 0) return false;
    put(out[1], at(out[0]) - at(out[1]));
    return true;
}

bool not_ptsursegment(const valeur& p, const valeur ends[2]) {
    if (is_direction(p)) return true;
    const RPoint d1 = at(p) - at(ends[0]), d2 = at(p) - at(ends[1]);
    const double scale = norm1(d1) + norm1(d2);
    return scal(d1, d2) > AT_END * (scale > 0 ? scale : 1);
}

bool not_ptsurdemidroite(const valeur& p, const valeur ray[2]) {
    return !is_direction(p) && scal(at(p) - at(ray[0]), at(ray[1])) < -AT_END * norm1(at(ray[1]));
}

bool off_direction(const object* obj, int direction, const valeur& p) {
    const int type = obj->type->number;
    if (has_sides(type)) return not_ptsursegment(p, &obj->values[direction]);
    return type == TYPE_RAY && not_ptsurdemidroite(p, obj->values.data());
}

short calcinter_direction(object* first, object* second, valeur out[2], std::uint32_t number,
                          inter_info* all) {
    const int type1 = first->type->number, type2 = second->type->number;
    if (!is_straight(type1) || !is_straight(type2) || type2 > type1) return INTER_ASK_OTHER;

    const bool near = number == INTER_NEAR;
    int i = 0, j = 0, last_i = nb_dir_possible(first) - 1, last_j = nb_dir_possible(second) - 1;
    if (number == INTER_ALL) {
        ajoute_intersection(all, 0, nullptr);
    } else if (!near && number != INTER_BOTH) {
        i = int(number >> 16), j = int(number & 0xFFFF);
        if (i > last_i || j > last_j) return INTER_END_OF_ROW;
        last_i = i, last_j = j;
    }
    const int first_j = j;
    short answer = INTER_UNDEFINED;
    for (; i <= last_i; i++) {
        valeur line1[2], line2[2];
        const bool defined = direction_of(first, i, line1);
        for (j = first_j; j <= last_j; j++) {
            valeur p;
            const bool found = defined && direction_of(second, j, line2) &&
                               calc_interptvectptvect(line1, line2, &p) &&
                               !off_direction(first, i, p) && !off_direction(second, j, p);
            const std::uint32_t place = std::uint32_t(i) << 16 | std::uint32_t(j);
            if (!found) {
                p.infini_inexist_indetermine |= VAL_UNDEFINED;
            } else if (!near) {
                answer = INTER_FOUND;
            } else if (!is_direction(p) && norm1(at(p) - at(build.point_pres)) < 16) {
                build.point_pres = p;
                return INTER_FOUND;
            }
            if (number == INTER_ALL)
                ajoute_intersection(all, place, &p);
            else if (answer == INTER_FOUND && out)
                *out = p;
        }
    }
    return answer;
}

short cross(object* a, object* b, valeur out[2], std::uint32_t number, inter_info* all) {
    if (a->type->number > b->type->number) std::swap(a, b);
    for (auto [self, other] : {std::pair(b, a), std::pair(a, b)}) {
        if (!self->type->intersection) continue;
        const short answer = self->type->intersection(self, other, out, number, all);
        if (answer != INTER_ASK_OTHER) return answer;
    }
    return INTER_UNDEFINED;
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
    put_direction(*out, far1 ? d2 : d1);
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

}  // namespace tirva
