#include "conics/moving_curves.h"

#include "conics/conic_curve.h"
#include "conics/crossing_numbers.h"
#include "figure/codes.h"
#include "figure/geometry.h"
#include "figure/registry.h"
#include "kinds/circles.h"
#include "kinds/line_crossings.h"

#include <algorithm>
#include <cmath>
#include <utility>
#include <vector>

namespace tirva {

namespace {

using numbers = std::array<std::uint32_t, 4>;

// ---- Two crossings, told apart by the side on which a curve's centre lies. It changes sides by
// way of infinity, while the curve is a straight line. That counts as if the centre lay far out
// along its normal. These answer 1 or -1, or 0 where it can't be told.

int sign(double v) {
    return (v > 0) - (v < 0);
}

// The lines that cross at a circle's centre; null when it is no such crossing.
std::pair<const object*, const object*> lines_through_centre(const object* circle) {
    const object* centre = circle->parents.empty() ? nullptr : circle->parents[0];
    if (!centre || centre->construction != &classe_ptint) return {};
    const object* set = centre->parents[0];
    if (set->parents[1]->type->number > TYPE_AXES) return {};
    return {set->parents[0], set->parents[1]};
}

// The lines turn past each other.
int side_of_centre(const object* circle) {
    const auto [first, second] = lines_through_centre(circle);
    if (!first) return 1;
    const std::uint32_t number = circle->parents[0]->math_info.word;
    valeur one[2], other[2];
    if (!direction_of(second, int(number >> 16), one) ||
        !direction_of(first, int(number & 0xFFFF), other))
        return 0;
    const RPoint u = at(one[1]), w = at(other[1]);
    return is_direction(value_of(circle)) ? -sign(det(u, at(other[0]) - at(one[0])) * scal(u, w))
                                          : sign(det(u, w));
}

// The arc is bent over.
int side_of_arc(const object* arc) {
    const valeur* c = arc->values.data();
    if (std::any_of(c, c + 3, is_direction)) return 0;
    const arc_kind kind = arc_special(c);
    return (kind == ARC_ROUND ? arc_sweep(c) < 0 : kind == ARC_TWO_RAYS) ? -1 : 1;
}

int side_of(const object* curve) {
    switch (curve->type->number) {
        case TYPE_CIRCLE:
            return side_of_centre(curve);
        case TYPE_ARC:
            return side_of_arc(curve);
        case TYPE_CONIC:
            return int(conic_of(curve).sense);
    }
    return 1;
}

bool is_flat(const object* curve) {
    const int type = curve->type->number;
    return (type == TYPE_CIRCLE || type == TYPE_ARC) &&
           is_direction(value_of(curve, type == TYPE_ARC ? 3 : 0));
}

numbers follow_two(object* set) {
    const object *a = set->parents[0], *b = set->parents[1];
    // Of two circles the first one counts from the other side.
    const int side = side_of(a) * side_of(b) * (is_flat(a) ? -1 : 1);
    if (!side) return {0, 1, 2, 3};
    const bool turned = !set->values.empty() && set->values[0].info.entier != side;
    set->values.assign(1, {});
    set->values[0].info.entier = side;
    return turned ? numbers{1, 0, 3, 2} : numbers{0, 1, 2, 3};
}

// ---- Four crossings of a conic with a circle, an arc or another conic. Their numbers change while
// the curves move, so that each must be followed from where it was.

constexpr std::size_t ROUND_POINTS = 3, CONIC_POINTS = 5;

valeur cell(RPoint place) {
    valeur v;
    put(v, place);
    return v;
}

// The other two corners, when this is the circle round a triangle.
std::vector<RPoint> other_corners(const object* circle) {
    const auto [first, second] = lines_through_centre(circle);
    std::vector<RPoint> ends, corners;
    for (const object* line : {first, second}) {
        if (!line || line->construction != &classe_mediatrice) return {};
        const RPoint half = perpendicular(at(value_of(line, 1))) / 2;
        ends.push_back(at(value_of(line)) - half);
        ends.push_back(at(value_of(line)) + half);
    }
    auto is = [](RPoint a) { return [a](RPoint b) { return norm1(a - b) < 1e-6; }; };
    const auto is_own = is(at(value_of(circle, 1)));
    if (std::ranges::none_of(ends, is_own)) return {};
    for (RPoint end : ends)
        if (!is_own(end) && std::ranges::none_of(corners, is(end))) corners.push_back(end);
    return corners;
}

// The circle through three points. Its sign lasts while they move, by way of a straight line too.
conic_equation circle_through(const valeur* p) {
    const RPoint u = at(p[1]) - at(p[0]), w = at(p[2]) - at(p[0]);
    const double bend = det(u, w);
    const RPoint away = perpendicular(scal(u, u) * w - scal(w, w) * u) / 2;
    return 1 / norm(away) * conic_equation{at(p[0]), bend, 0, bend, away, 0};
}

// Adds the points by which a curve is remembered: those it is built on, as far as possible, so that
// they tell how it went from one place to another.
void add_points(const object* curve, std::vector<valeur>& points) {
    const std::size_t start = points.size();
    const int type = curve->type->number;
    if (type != TYPE_CIRCLE)
        for (std::size_t i = 0; i < (type == TYPE_ARC ? ROUND_POINTS : CONIC_POINTS); ++i)
            points.push_back(parent_value(curve, i));
    if (type == TYPE_CONIC) return;
    const valeur& centre = value_of(curve, type == TYPE_ARC ? 3 : 0);
    if (type == TYPE_CIRCLE) {
        const RPoint own = at(value_of(curve, 1)), middle = is_direction(centre) ? own : at(centre),
                     arm = is_direction(centre) ? at(centre) : own - middle;
        std::vector<RPoint> others = other_corners(curve);
        if (others.size() != 2)
            others = {middle + perpendicular(arm),
                      middle - (is_direction(centre) ? perpendicular(arm) : arm)};
        for (RPoint p : {own, others[0], others[1]}) points.push_back(cell(p));
    }
    const conic_equation circle = circle_through(&points[start]);
    points[start].info.entier =
        is_direction(centre) ? -sign(scal(circle.g, at(centre))) : sign(circle.A);
}

struct meeting {
    std::uint32_t number;
    RPoint place;  // from the middle
    bool falls;
    double reach;            // nearer than this the curves don't meet again
    std::size_t common = 0;  // the point that lies on both curves anyway; 0: none
};

// Where two curves are at one moment, and where they meet.
struct moment {
    std::vector<valeur> points;  // of the first curve, of the second, then those on both
    std::size_t second;          // where those of the second begin
    RPoint middle;
    std::vector<meeting> meetings;

    moment(std::vector<valeur> where, std::size_t second, RPoint middle)
        : points(std::move(where)), second(second), middle(middle) {
        const conic_by_points conic = conic_through(&points[second]);
        conic_equation other;
        int side = 1;
        if (second == CONIC_POINTS) {
            const conic_by_points first = conic_through(points.data());
            if (first.shape.type) other = first.sense * first.equation;
        } else {
            other = circle_through(points.data());
            side = points[0].info.entier ? points[0].info.entier : other.A < 0 ? -1 : 1;
        }
        if (!conic.shape.type) return;
        valeur found[4];
        numbered_crossings(conic, side * other, found);
        for (std::uint32_t i = 0; i < 4; ++i)
            if (const int sense = found[i].info.entier)
                meetings.push_back({i, at(found[i]) - middle,
                                    (sense == CROSSING_FALLS) == (side > 0),
                                    reach(conic.equation, other, at(found[i]))});
        for (std::size_t i = second + CONIC_POINTS; i < points.size() && !meetings.empty(); ++i) {
            const RPoint place = at(points[i]) - middle;
            auto distance = [&](const meeting& m) {
                return m.common ? 1e9 : norm1(m.place - place);
            };
            std::ranges::min_element(meetings, {}, distance)->common = i;
        }
    }

private:
    // The less they bend, and the greater the angle between them, the farther.
    static double reach(const conic_equation& a, const conic_equation& b, RPoint p) {
        auto bend = [](const conic_equation& e) {
            return std::abs(e.A + e.C) / 2 + std::hypot((e.A - e.C) / 2, e.B);
        };
        const RPoint u = a.gradient(p), w = b.gradient(p);
        return std::abs(det(u, w)) / (bend(a) * norm(w) + bend(b) * norm(u));
    }
};

moment between(const moment& a, const moment& b, double part) {
    std::vector<valeur> points;
    for (std::size_t i = 0; i < a.points.size(); ++i)
        points.push_back(cell(at(a.points[i]) + part * (at(b.points[i]) - at(a.points[i]))));
    return {std::move(points), a.second, a.middle};
}

// Pixels. Free to tune: files hold the numbers that come out.
constexpr double HEIGHT = 400;    // above the middle; seen from there infinity is near to itself
constexpr double HARDLY = 1;      // so far a crossing may go at once, however near others are
constexpr double TOGETHER = 16;   // two that are nearer may have met
constexpr double FAR_OUT = 5000;  // there they met at infinity

double distance(const meeting& a, const meeting& b) {
    const RPoint p = a.place, q = b.place, across = HEIGHT * (p - q);
    return HEIGHT * std::hypot(across.x, across.y, det(p, q)) / std::hypot(p.x, p.y, HEIGHT) /
           std::hypot(q.x, q.y, HEIGHT);
}

bool may_become(const meeting& a, const meeting& b) {
    // The sense of a crossing that comes by infinity changes.
    const bool by_infinity = scal(a.place, b.place) < -HEIGHT * HEIGHT;
    return a.common == b.common && (a.common || (a.falls != b.falls) == by_infinity);
}

bool hardly_moves(const meeting& a, const meeting& b) {
    auto reach = [](const meeting& m) {
        return m.reach / (1 + scal(m.place, m.place) / HEIGHT / HEIGHT);
    };
    return distance(a, b) <= std::max(HARDLY, std::min(reach(a), reach(b)));
}

// Two that meet and vanish, or appear, have different senses. At infinity they come from both
// sides.
bool second_of_two(const meeting& m) {
    const bool far = norm(m.place) > FAR_OUT;
    return m.falls != (far && m.place.y < 0);
}
bool are_two(const std::vector<meeting>& all) {
    return all.size() == 2 && second_of_two(all[0]) != second_of_two(all[1]) &&
           distance(all[0], all[1]) < TOGETHER;
}

// The numbers of those that vanish or appear, then the ones that no crossing has: the last to
// vanish are the first to come back.
std::vector<std::uint32_t> in_turn(std::vector<meeting> single, const std::vector<meeting>& all) {
    std::ranges::stable_sort(single, {}, second_of_two);
    std::vector<std::uint32_t> result;
    for (const meeting& m : single) result.push_back(m.number);
    for (std::uint32_t i = 0; i < 4; ++i)
        if (std::ranges::find(all, i, &meeting::number) == all.end()) result.push_back(i);
    return result;
}

// Takes numbers on from one moment to the next, each crossing to the nearest one. False when it
// isn't clear which is which, unless an answer is needed.
bool pass(const moment& a, const moment& b, numbers& became, bool needed) {
    struct step {
        double length;
        const meeting *from, *to;
    };
    std::vector<step> steps;
    for (const meeting& from : a.meetings)
        for (const meeting& to : b.meetings)
            if (may_become(from, to)) steps.push_back({distance(from, to), &from, &to});
    std::ranges::sort(steps, {}, &step::length);

    numbers now{};
    std::vector<meeting> gone = a.meetings, born = b.meetings;
    for (const auto& [length, from, to] : steps) {
        const auto old = std::ranges::find(gone, from->number, &meeting::number),
                   fresh = std::ranges::find(born, to->number, &meeting::number);
        if (old == gone.end() || fresh == born.end()) continue;
        if (!needed && !hardly_moves(*from, *to)) return false;
        now[from->number] = to->number;
        gone.erase(old);
        born.erase(fresh);
    }
    const bool clear = gone.empty() ? born.empty() || are_two(born) : born.empty() && are_two(gone);
    if (!needed && !clear) return false;
    const auto olds = in_turn(gone, a.meetings), news = in_turn(born, b.meetings);
    for (std::size_t i = 0; i < olds.size(); ++i) now[olds[i]] = news[i];
    for (std::uint32_t& number : became) number = now[number];
    return true;
}

void follow(const moment& a, const moment& b, numbers& became, int halvings) {
    if (pass(a, b, became, halvings == 0)) return;
    const moment middle = between(a, b, 0.5);
    follow(a, middle, became, halvings - 1);
    follow(middle, b, became, halvings - 1);
}

numbers follow_four(object* set) {
    constexpr double stride = 16;  // pixels
    constexpr int most_strides = 64, most_halvings = 12;
    std::vector<valeur> points;
    add_points(set->parents[0], points);
    const std::size_t second = points.size();
    add_points(set->parents[1], points);
    for (const inter_point& entry : set->inter_points)
        if (entry.number == INTER_COMMON) points.push_back(entry.value);
    const std::vector<valeur> former = std::exchange(set->values, points);

    numbers became{0, 1, 2, 3};
    if (former.size() != points.size()) return became;
    double farthest = 0;
    for (std::size_t i = 0; i < points.size(); ++i) {
        if (is_direction(former[i]) || is_direction(points[i])) return became;
        farthest = std::max(farthest, norm(at(points[i]) - at(former[i])));
    }
    if (farthest == 0) return became;
    const RPoint middle = (at(former[second]) + at(points[second])) / 2;
    const moment from(former, second, middle), to(points, second, middle);
    const int strides = int(std::min(std::ceil(farthest / stride), double(most_strides)));
    moment here = from;
    for (int i = 1; i <= strides; ++i) {
        moment next = i == strides ? to : between(from, to, double(i) / strides);
        follow(here, next, became, most_halvings);
        here = std::move(next);
    }
    return became;
}

}  // namespace

numbers follow_curves(object* set) {
    const bool four =
        set->parents[0]->type->number > TYPE_AXES && set->parents[1]->type->number == TYPE_CONIC;
    return four ? follow_four(set) : follow_two(set);
}

}  // namespace tirva
