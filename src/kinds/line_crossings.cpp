#include "kinds/line_crossings.h"

#include "conics/intersections.h"
#include "conics/state.h"
#include "figure/codes.h"
#include "kinds/geometry.h"

namespace tirva {

namespace {

bool is_straight(int type) {
    return type >= TYPE_SEGMENT && type <= TYPE_AXES;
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
            } else if (!is_direction(p) && norm1(at(p) - at(curves.point_pres)) < 16) {
                curves.point_pres = p;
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

}  // namespace tirva
