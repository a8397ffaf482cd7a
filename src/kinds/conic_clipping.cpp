#include "kinds/conic_clipping.h"

#include "conics/state.h"
#include "figure/object.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace tirva {

short interconiquerectangle(double x[8], double y[8], const object* conic) {
    auto& q = conique;
    if (conic) {
        const valeur &first = conic->values[0], &second = conic->values[1];
        q.A = first.h, q.B = first.v, q.C = first.info.rayon;
        q.D = second.h, q.E = second.v, q.F = second.info.rayon;
    }
    const double left = q.gauche, top = q.haut, right = q.droite - 1, bottom = q.bas - 1;
    // An edge has a fixed coordinate, and the equation's coefficients by which that one and the one
    // running along the edge count. A point right in the first corner is the edge's when the
    // gradient has these signs (0 for any) as the curve crosses, or touches.
    struct edge {
        bool level, forwards;
        double fixed, square, fixed_linear, fixed_square;
        int gx, gy, touching_x, touching_y;
    };
    const edge edges[] = {{true, true, top, q.A, q.E, q.C, 1, -1, 0, 1},
                          {false, true, right, q.C, q.D, q.A, 1, 1, -1, 0},
                          {true, false, bottom, q.A, q.E, q.C, -1, 1, 0, -1},
                          {false, false, left, q.C, q.D, q.A, -1, -1, 1, 0}};
    short count = 0;
    for (const edge& e : edges) {
        const double least = e.level ? left : top, greatest = e.level ? right : bottom;
        auto append = [&](double t) {
            x[count] = e.level ? t : e.fixed;
            y[count++] = e.level ? e.fixed : t;
        };
        auto inside = [&](double t) { return t > least && t < greatest; };
        auto in_corner = [&](double t, int sign_x, int sign_y) {
            const double px = e.level ? t : e.fixed, py = e.level ? e.fixed : t;
            auto agree = [](int sign, double g) { return sign == 0 || sign * g > 0; };
            return t == least && agree(sign_x, q.A * px + q.B * py + q.D) &&
                   agree(sign_y, q.B * px + q.C * py + q.E);
        };
        const double a = e.square, b = q.B * e.fixed + (e.level ? q.D : q.E);
        const double c = (e.fixed_square * e.fixed + 2 * e.fixed_linear) * e.fixed + q.F;
        const double margin = b * b - a * c;
        if (a == 0) {
            if (inside(-c / b / 2)) append(-c / b / 2);
        } else if (std::abs(margin) < 0.000001) {  // a touching curve bounds two arcs
            const double t = -b / a;
            if (inside(t)) {
                append(t);
                append(t);
            } else if (in_corner(t, e.touching_x, e.touching_y)) {
                append(t);
            }
        } else if (margin > 0) {
            const double sum = -(b + std::copysign(std::sqrt(margin), b));
            auto [first, second] = std::minmax({sum / a, c / sum});
            if (!e.forwards) std::swap(first, second);
            if (inside(first) || in_corner(first, e.gx, e.gy)) append(first);
            if (inside(second)) append(second);
        }
    }
    return count;
}

}  // namespace tirva
