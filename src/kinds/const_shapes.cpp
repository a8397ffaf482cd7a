#include "kinds/const_shapes.h"

#include "figure/geometry.h"
#include "figure/registry.h"
#include "figure/state.h"
#include "kinds/axes.h"
#include "platform/figure_view.h"
#include "rendering/layers_state.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace tirva {

namespace {

// Both coordinates as they were, undefined ones too.
bool same_place(const valeur& a, const valeur& b) {
    auto same = [](double p, double q) { return p == q || (std::isnan(p) && std::isnan(q)); };
    return same(a.h, b.h) && same(a.v, b.v);
}

}  // namespace

void const_poly(object* obj) {
    if (obj->parents.empty() || std::ranges::any_of(obj->parents, is_at_infinity))
        return set_undefined(obj);
    obj->values.clear();
    for (const object* vertex : obj->parents) obj->values.push_back(value_of(vertex));
    if (obj->type->number != TYPE_SEGMENT && obj->type->number != TYPE_VECTOR)
        obj->values.push_back(parent_value(obj, 0));
}

void calcul_poly(int n, valeur* values) {
    const valeur &first = values[n], &centre = values[n + 1];
    double radius = centre.info.rayon < EPSILON ? 0 : centre.info.rayon;
    double a = angle(at(first) - at(centre));
    for (int i = 0; i < n; i++) {
        a += first.info.rayon;
        values[i] = {centre.h + radius * std::cos(a), centre.v + radius * std::sin(a)};
    }
}

void const_pt_polyreg(object* obj) {
    const int n = obj->math_info.nbsides();
    if (n < 3 || obj->values.size() < std::size_t(n) + 2 ||
        std::ranges::any_of(obj->parents, is_at_infinity))
        return set_undefined(obj);
    valeur *first = &obj->values[n], *centre = first + 1;
    put(*centre, at(parent_value(obj, 0)));
    put(*first, at(parent_value(obj, 1)));
    first->info.rayon = obj->math_info.polreg_index() * 2 * std::numbers::pi / n;
    centre->info.rayon = norm(at(*first) - at(*centre));
    calcul_poly(n, obj->values.data());
}

void const_dr1(object* obj) {
    valeur &point = obj->values[0], &direction = obj->values[1];
    point = parent_value(obj, 0);
    direction.infini_inexist_indetermine = 0;
    if (is_direction(point))
        line_at_infinity(obj);
    else if (is_null(at(direction)))
        set_undefined(obj);
}

void const_dr2(object* obj) {
    valeur &point = obj->values[0], &direction = obj->values[1];
    const valeur &a = parent_value(obj, 0), &b = parent_value(obj, 1);
    const bool a_at_infinity = is_at_infinity(obj->parents[0]);
    const bool b_at_infinity = is_at_infinity(obj->parents[1]);
    direction.infini_inexist_indetermine = 0;
    point = a_at_infinity ? b : a;
    if (a_at_infinity) {
        direction = a;
        if (b_at_infinity) line_at_infinity(obj);
    } else if (b_at_infinity) {
        direction = b;
    } else {
        put(direction, at(b) - at(a));
    }
    if (is_null(at(direction))) set_undefined(obj);
}

void const_demidr2(object* obj) {
    if (is_at_infinity(obj->parents[1])) return set_undefined(obj);
    const_dr2(obj);
}

void const_cer1(object* obj) {
    valeur &centre = obj->values[0], &point = obj->values[1];
    centre = parent_value(obj, 0);
    put(point, at(centre));
    point.infini_inexist_indetermine = centre.infini_inexist_indetermine & VAL_DIRECTION;
    if (is_direction(centre))
        set_infinity(obj);
    else
        point.h += point.info.rayon;
}

void const_cer2(object* obj) {
    valeur &centre = obj->values[0], &point = obj->values[1];
    centre = parent_value(obj, 0);
    point = parent_value(obj, 1);
    if (is_direction(point)) set_infinity(obj);
    if (is_direction(centre) && is_null(at(centre))) set_undefined(obj);
    point.info.rayon =
        is_direction(point) || is_direction(centre) ? 0 : norm(at(point) - at(centre));
}

void const_arc(object* obj) {
    valeur* c = obj->values.data();
    int at_infinity = 0, which = 0;
    for (int i = 0; i < 3; i++) {
        c[i] = parent_value(obj, i);
        if (is_direction(c[i])) at_infinity++, which = i;
    }
    const RPoint a = at(c[0]), u = at(c[1]) - a, w = at(c[2]) - a;
    c[3].infini_inexist_indetermine = 0;
    if (at_infinity > 1) {
        if (at_infinity == 3 || is_direction(c[1]) || det_norm(c[0], c[2]) >= EPSILON)
            return set_undefined(obj);
        put_direction(c[3], perpendicular(a));
    } else if (at_infinity == 1) {
        RPoint along = at(c[(which + 1) % 3]) - at(c[(which + 2) % 3]);
        if (is_null(along)) return set_undefined(obj);
        put_direction(c[3], {along.y, -along.x});
    } else {
        if (is_null(u) || is_null(w) || is_null(w - u)) return set_undefined(obj);
        const double d = 2 * det(u, w);
        if (std::abs(d) > EPSILON * norm1(u) * norm1(w)) {
            RPoint centre = (scal(u, u) * -perpendicular(w) + scal(w, w) * perpendicular(u)) / d;
            put(c[3], a + centre);
            c[3].info.rayon = norm(centre);
        } else {
            put_direction(c[3], perpendicular(w));
        }
    }
}

bool compute_angle_placeN(RPoint first, RPoint vertex, RPoint second, double& radius,
                          double lengths[2]) {
    lengths[0] = norm(first - vertex);
    lengths[1] = norm(second - vertex);
    const double shorter = std::min(lengths[0], lengths[1]);
    if (!(shorter >= EPSILON)) return false;
    radius = printingInProgress() ? shorter / 8 : std::clamp(shorter / 8, 10.0, 50.0);
    return true;
}

bool follows_a_curve(const object* mark) {
    return std::ranges::any_of(mark->parents, [](const object* point) {
        return point->flags & FLAG_MOVING && point->construction != &classe_point;
    });
}

// A mark keeps to its side of the plane: what was the angle inside is the one outside once the
// angle has gone through the flat one. Through the closed angle the mark folds over with the arms,
// unless it had opened to a whole turn, which then begins anew; folding back undoes that. So the
// way counts, and the arms are taken to have come straight from where they were.
void follow_arms(object* mark, RPoint a, RPoint e) {
    valeur* cells = mark->values.data();
    const RPoint vertex = at(cells[3]), first = at(cells[0]) - vertex,
                 second = at(cells[2]) - vertex;
    const RPoint a0 = mark->param.t / norm(first) * first,
                 e0 = mark->param.u / norm(second) * second, da = a - a0, de = e - e0;
    if (!(norm1(da) + norm1(de) > EPSILON)) return;
    double &turn = cells[0].info.rayon, &size = cells[1].info.rayon;
    // How far the angle has opened: an odd number while it is reflex.
    int& half_turns = cells[3].info.entier;
    const double lengths = norm(a0) * norm(e0) + norm(a) * norm(e);
    const auto side_at = [&](double t) {
        const RPoint one = a0 + t * da, other = e0 + t * de;
        const double side = det(other, one);
        return std::abs(side) <= EPSILON * norm(one) * norm(other) ? 0 : std::copysign(1, side);
    };
    // The vertex, bound to a curve, has passed an end, or a point has leapt: through infinity, both
    // arms turn round at once. That is no way: the mark stays inside or outside.
    const double before = det(e0, a0), now = det(e, a);
    const bool turned_round = scal(a0, a) < 0 && scal(e0, e) < 0;
    if (before * now < 0 && (turned_round || scal(a0, e0) * scal(a, e) + before * now < 0) &&
        follows_a_curve(mark)) {
        turn = std::copysign(1, now);
        return;
    }
    const auto is_flat_at = [&](double t) {
        return scal(a0 + t * da, e0 + t * de) < -EPSILON * lengths;
    };
    // When the arms are in one line.
    const double q = det(de, da), l = det(de, a0) + det(e0, da), c = det(e0, a0),
                 root = -(l + std::copysign(std::sqrt(std::max(l * l - 4 * q * c, 0.)), l)) / 2;
    double lines[] = {0, root == 0 ? 0 : c / root, q == 0 ? 0 : root / q, 1};
    for (double& t : lines) t = std::clamp(t, 0., 1.);
    std::ranges::sort(lines);

    if (const double side = side_at(0); side != 0)
        turn = side;
    else if (is_flat_at(0) || (side_at(1) == 0 && is_flat_at(1)))
        turn = 1;  // as a flat angle is left, see below
    for (int i = 0; i < 4; ++i) {
        const double side = side_at(i < 3 ? (lines[i] + lines[i + 1]) / 2 : 1);
        if (side == 0 || side == turn) continue;
        turn = side;
        const int former = half_turns;
        if (is_flat_at(lines[i]))
            half_turns ^= 1;
        else if (half_turns > 0)
            half_turns += half_turns % 2 ? 1 : -1;
        if (half_turns != former) size = -size;
    }
    // Half a turn one way is half a turn the other way round.
    if (turn < 0 && side_at(1) == 0 && is_flat_at(1)) size = -size, half_turns ^= 1;
}

void const_ang3(object* obj) {
    valeur* c = obj->values.data();
    const RPoint b = at(parent_value(obj, 1));
    const RPoint a = arm(parent_value(obj, 0), b), e = arm(parent_value(obj, 2), b);
    double radius, lengths[2];
    if (is_at_infinity(obj->parents[1]) || !compute_angle_placeN(a + b, b, e + b, radius, lengths))
        return set_undefined(obj);

    // A locus has its own places for the arms, one far from the other.
    if (!obj->param.kept)
        c[3].info.entier = c[1].info.rayon < 0;
    else if (c[0].info.rayon != 0 && !build.lieu_en_cours)
        follow_arms(obj, a, e);
    // How long the arms are. Their directions are those of the mark.
    obj->param = {.kept = true, .t = lengths[0], .u = lengths[1]};

    // The mark stays outside the vertex, on its side.
    double &turn = c[0].info.rayon, &size = c[1].info.rayon;
    double d = radius * size;
    if (std::abs(d) < 3) {
        d = std::copysign(3, d);
        size = d / radius;
    }
    put(c[0], b + (std::abs(d) / lengths[0]) * a);
    put(c[2], b + (std::abs(d) / lengths[1]) * e);
    const RPoint middle = 0.5 * (at(c[0]) + at(c[2])) - b;
    const double sides = lengths[0] * lengths[1], cosine = scal(a, e) / sides, side = det(e, a);
    // On which side a closed or flat angle lies is a matter of rounding.
    const bool aligned = std::abs(side) <= EPSILON * sides;
    if (!aligned || cosine > 0) {
        if (turn == 0) turn = side < 0 ? -1 : 1;
        // Where a file, or a locus, doesn't tell the way.
        if (std::abs(cosine) > 0.9 && !aligned && turn * side <= 0) {
            turn = -turn;
            if (cosine < 0 || size < 0) size = -size, d = -d;
        }
        put(c[1], b + (d / norm(middle)) * middle);
        c[2].info.rayon = std::abs(cosine) < EPSILON && d > 0;
    } else {
        turn = size < 0 ? -1 : 1;
        const RPoint first = at(c[0]) - b;
        put(c[1], b + turn * -perpendicular(first));
        c[2].info.rayon = 0;
    }
    put(c[3], b);
    c[3].info.rayon = std::abs(d);
}

void const_ptsurobjet(object* point) {
    object* carrier = point->parents[0];
    point->flags &= ~FLAG_UNDEFINED;
    if (!carrier->type->point_on) return;
    auto& place = point->values[0];
    auto& former = point->values[1];
    bool stays = point->param.kept && same_place(place, former);
    ptsurcode from = stays ? PT_FROM_PARAMETER : PT_FROM_POSITION;
    if (!point->final_number && point->values.size() > 2) {  // any point, for a macro
        place = point->values[2];
        from = PT_FROM_RATIO;
    }
    carrier->type->point_on(carrier, &place, point->param, from);
    if (carrier->type->number == TYPE_AXES) axe_info_to_mathinfo(point);
    former.h = place.h;
    former.v = place.v;
    if (place.infini_inexist_indetermine & VAL_DIRECTION) point->flags |= FLAG_INFINITY;
    if (place.infini_inexist_indetermine & VAL_UNDEFINED) point->flags |= FLAG_UNDEFINED;
}

void auto_move_ptsurobj(object* point, int nb_steps, double step) {
    object* carrier = point->parents[0];
    if (!carrier->type->point_on) return;
    auto& place = point->values[0];
    place.h = nb_steps;
    place.v = step;
    carrier->type->point_on(carrier, point->values.data(), point->param, PT_FROM_RATIO);
    if (place.infini_inexist_indetermine & VAL_DIRECTION) point->flags |= FLAG_INFINITY;
}

}  // namespace tirva
