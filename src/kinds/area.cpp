#include "kinds/area.h"

#include "base/vectors.h"

#include <algorithm>
#include <vector>

namespace tirva {

namespace {

// The polyline cut at all its crossings: places, and the places each is joined to.
struct graph {
    double tolerance;
    std::vector<RPoint> places{};
    std::vector<std::vector<int>> neighbours{};

    int place(RPoint p) {
        for (std::size_t i = 0; i < places.size(); i++)
            if (norm1(places[i] - p) < tolerance) return int(i);
        places.push_back(p);
        neighbours.emplace_back();
        return int(places.size()) - 1;
    }
    void join(int a, int b) {
        if (a == b || std::ranges::count(neighbours[a], b)) return;
        neighbours[a].push_back(b);
        neighbours[b].push_back(a);
    }
};

// Appends where another side meets the side from a to b, as fractions of it.
void meetings(RPoint a, RPoint b, RPoint c, RPoint d, double tolerance, std::vector<double>& out) {
    const RPoint along = b - a, other = d - c;
    const double length = norm(along), crossing = det(along, other);
    for (RPoint end : {c, d})  // corners that lie on the side, overlapping sides included
        if (std::abs(det(along, end - a)) < tolerance * length)
            out.push_back(scal(along, end - a) / (length * length));
    const double t = det(c - a, other) / crossing, u = det(c - a, along) / crossing;
    if (u > 0 && u < 1) out.push_back(t);
}

graph cut_at_crossings(std::span<const RPoint> points, double tolerance) {
    graph g{tolerance};
    std::vector<double> cuts;
    for (std::size_t i = 1; i < points.size(); i++) {
        const RPoint a = points[i - 1], b = points[i];
        if (norm1(b - a) < tolerance) continue;
        cuts = {0, 1};
        for (std::size_t j = 1; j < points.size(); j++)
            if (j != i) meetings(a, b, points[j - 1], points[j], tolerance, cuts);
        std::erase_if(cuts, [](double t) { return !(t >= 0 && t <= 1); });
        std::ranges::sort(cuts);
        int from = g.place(a);
        for (double t : cuts) {
            const int to = g.place(a + t * (b - a));
            g.join(from, to);
            from = to;
        }
    }
    return g;
}

// The way on that bends most to the outside, coming from a direction.
int next_outside(const graph& g, int at, RPoint back) {
    auto turn = [&](int to) {
        const double t = positive_turn(angle(g.places[to] - g.places[at]) - angle(back));
        return t < EPSILON ? 2 * std::numbers::pi : t;  // only a dead end leads back
    };
    return *std::ranges::min_element(g.neighbours[at], {}, turn);
}

}  // namespace

double Pol_Algorithm(std::span<const RPoint> points) {
    double extent = 0;
    for (RPoint p : points) extent = std::max(extent, norm1(p - points[0]));
    const double tolerance = 1e-11 * std::max(extent, 1.);
    if (points.size() < 3 || !(norm1(points.back() - points[0]) < tolerance)) return 0;
    const graph g = cut_at_crossings(points, tolerance);
    if (g.places.size() < 2) return 0;

    // Round the outside, from the leftmost corner until the first step comes again.
    const int start = int(std::ranges::min_element(g.places, {}, &RPoint::x) - g.places.begin());
    const int first = next_outside(g, start, {-1, 0});
    std::size_t steps = 0;
    for (const auto& list : g.neighbours) steps += list.size();
    double sum = 0;
    int from = start, to = first;
    do {
        sum += det(g.places[from] - g.places[start], g.places[to] - g.places[start]);
        const int next = next_outside(g, to, g.places[from] - g.places[to]);
        from = to;
        to = next;
    } while (steps-- > 0 && (from != start || to != first));
    return std::abs(sum) / 2;
}

}  // namespace tirva
