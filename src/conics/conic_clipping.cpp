#include "conics/conic_clipping.h"

#include "conics/state.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace tirva {

namespace {

// An edge of the window. Along it runs t: x on a level edge, y on an upright one.
struct edge {
    bool level, forwards;  // forwards: t grows on the way round
    double fixed;          // the other coordinate
    double least, greatest;
    // A point right at `least` lies on another edge, too. It is this one's when the gradient has
    // these signs (0 for any) as the curve crosses, or touches.
    RPoint crossing, touching;

    RPoint place(double t) const { return level ? RPoint{t, fixed} : RPoint{fixed, t}; }
    bool inside(double t) const { return t > least && t < greatest; }
    bool owns_corner(double t, RPoint signs) const {
        const auto& q = conique;
        const auto [x, y] = place(t);
        auto agree = [](double sign, double g) { return sign == 0 || sign * g > 0; };
        return t == least && agree(signs.x, q.A * x + q.B * y + q.D) &&
               agree(signs.y, q.B * x + q.C * y + q.E);
    }
};

void append_crossings(const edge& e, std::vector<RPoint>& out) {
    // The conic along the edge: a t^2 + 2b t + c = 0.
    const auto& q = conique;
    const double a = e.level ? q.A : q.C, b = q.B * e.fixed + (e.level ? q.D : q.E);
    const double c = ((e.level ? q.C : q.A) * e.fixed + 2 * (e.level ? q.E : q.D)) * e.fixed + q.F;
    const double margin = b * b - a * c;
    if (a == 0) {
        const double t = -c / b / 2;
        if (e.inside(t)) out.push_back(e.place(t));
    } else if (std::abs(margin) < 0.000001) {
        const double t = -b / a;
        if (e.inside(t))
            out.insert(out.end(), 2, e.place(t));  // a touching curve bounds two arcs
        else if (e.owns_corner(t, e.touching))
            out.push_back(e.place(t));
    } else if (margin > 0) {
        const double sum = -(b + std::copysign(std::sqrt(margin), b));
        auto [first, second] = std::minmax({sum / a, c / sum});
        if (!e.forwards) std::swap(first, second);
        if (e.inside(first) || e.owns_corner(first, e.crossing)) out.push_back(e.place(first));
        if (e.inside(second)) out.push_back(e.place(second));
    }
}

}  // namespace

std::vector<RPoint> interconiquerectangle() {
    const double left = conique.gauche, top = conique.haut, right = conique.droite - 1,
                 bottom = conique.bas - 1;
    std::vector<RPoint> out;
    for (const edge& e : {edge{true, true, top, left, right, {1, -1}, {0, 1}},
                          edge{false, true, right, top, bottom, {1, 1}, {-1, 0}},
                          edge{true, false, bottom, left, right, {-1, 1}, {0, -1}},
                          edge{false, false, left, top, bottom, {-1, -1}, {1, 0}}})
        append_crossings(e, out);
    return out;
}

}  // namespace tirva
