#include "kinds/area.h"

#include "base/vectors.h"

#include <algorithm>
#include <vector>

namespace tirva {

namespace {

constexpr double PARALLEL = 1e-8;  // radians

struct side {
    RPoint from, direction;  // of length 1
    double length, turn;     // of the direction
};

// A way on from a place: its direction, and how far it runs straight on.
struct way {
    RPoint direction;
    double length = 0;
};

// The way on that bends most to the outside, coming from a direction.
way next_outside(const std::vector<side>& sides, RPoint place, RPoint back, double tolerance) {
    using std::numbers::pi;
    way next;
    double least = 7;
    const double backwards = angle(back);
    for (const side& s : sides) {
        const RPoint from_end = place - s.from;
        const double along = scal(from_end, s.direction);
        if (along < -tolerance || along > s.length + tolerance ||
            std::abs(det(s.direction, from_end)) > tolerance)
            continue;
        const auto propose = [&](const way& w, double direction) {
            if (w.length <= tolerance) return;
            double turn = positive_turn(direction - backwards);
            if (turn < PARALLEL) turn = 2 * pi;  // only a dead end leads back
            if (turn < least) least = turn, next = w;
        };
        propose({s.direction, s.length - along}, s.turn);
        propose({-s.direction, along}, s.turn + pi);
    }
    return next;
}

// How far a way runs to the next corner or crossing. Sides that meet at a corner cross nowhere
// else: their crossing would lie beside it when they are nearly parallel.
double to_next_meeting(const std::vector<side>& sides, RPoint place, const way& w,
                       double tolerance) {
    double nearest = w.length;
    const auto meet = [&](double distance) {
        if (distance > tolerance && distance < nearest) nearest = distance;
    };
    const auto apart = [&](double a, double b) {
        return std::min(a, b) < -tolerance && std::max(a, b) > tolerance;
    };
    for (const side& s : sides) {
        const RPoint d = s.from - place;
        const double crossing = det(w.direction, s.direction), from = det(w.direction, d),
                     start = det(d, s.direction), end = start - w.length * crossing;
        if (std::abs(from) < tolerance) meet(scal(d, w.direction));
        if (apart(from, from + s.length * crossing) && apart(start, end)) meet(start / crossing);
    }
    return nearest;
}

}  // namespace

double Pol_Algorithm(std::span<const RPoint> points) {
    double extent = 0;
    for (RPoint p : points) extent = std::max(extent, norm1(p - points[0]));
    const double tolerance = 1e-11 * std::max(extent, 1.);
    if (points.size() < 3 || !(norm1(points.back() - points[0]) < tolerance)) return 0;
    std::vector<side> sides;
    for (std::size_t i = 1; i < points.size(); i++) {
        const RPoint along = points[i] - points[i - 1];
        if (norm1(along) > tolerance)
            sides.push_back({points[i - 1], along / norm(along), norm(along), angle(along)});
    }
    if (sides.empty()) return 0;

    // Round the outside, from the leftmost corner until the first way comes again.
    const RPoint start = *std::ranges::min_element(points, {}, &RPoint::x);
    const way first = next_outside(sides, start, {-1, 0}, tolerance);
    RPoint place = start;
    way w = first;
    double sum = 0;
    for (std::size_t steps = 16 * points.size(); steps > 0 && w.length > 0; --steps) {
        const RPoint next = place + to_next_meeting(sides, place, w, tolerance) * w.direction;
        sum += det(place - start, next - start);
        place = next;
        w = next_outside(sides, place, -w.direction, tolerance);
        if (norm1(place - start) < 2 * tolerance && norm1(w.direction - first.direction) < PARALLEL)
            break;
    }
    return std::abs(sum) / 2;
}

}  // namespace tirva
