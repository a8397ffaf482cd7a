#include "conics/conic_curve.h"

#include "base/vectors.h"
#include "conics/crossing_numbers.h"
#include "figure/codes.h"
#include "figure/geometry.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace tirva {

namespace {

// A point (x, y, 1), a direction (x, y, 0), or a line x, y, w with x X + y Y + w = 0.
struct triple {
    double x = 0, y = 0, w = 0;
};
triple through(const triple& a, const triple& b) {
    return {a.y * b.w - a.w * b.y, a.w * b.x - a.x * b.w, a.x * b.y - a.y * b.x};
}
double on(const triple& line, const triple& p) {
    return line.x * p.x + line.y * p.y + line.w * p.w;
}

// Adds k times the product of two lines.
void add_product(conic_equation& sum, double k, const triple& a, const triple& b) {
    sum.A += k * a.x * b.x;
    sum.B += k * (a.x * b.y + a.y * b.x) / 2;
    sum.C += k * a.y * b.y;
    sum.g = sum.g + k / 2 * RPoint{a.x * b.w + a.w * b.x, a.y * b.w + a.w * b.y};
    sum.F += k * a.w * b.w;
}

// Kind and axes of a conic of about unit size, whose greatest coefficient is 1.
conic_shape shape_of(const conic_equation& q) {
    constexpr double tiny = 1e-12;
    const double mean = (q.A + q.C) / 2, spread = std::hypot((q.A - q.C) / 2, q.B);
    conic_shape shape;
    if (std::abs(mean) + spread < tiny) {  // a line; the other one lies at infinity
        if (!(norm(q.g) > tiny)) return shape;
        shape.type = CONIC_PARALLEL_LINES;
        shape.centre = q.origin + -q.F / 2 / scal(q.g, q.g) * q.g;
        shape.axis = perpendicular(q.g) / norm(q.g);
        return shape;
    }
    // On the axes n, m the equation is l N^2 + l t M^2 + 2 dn N + 2 dm M + F = 0, -1 <= t <= 1.
    const double l = mean < 0 ? mean - spread : mean + spread;
    const double t = (q.A * q.C - q.B * q.B) / l / l;
    const double turn = std::atan2(2 * q.B, q.A - q.C) / 2 + (mean < 0 ? std::acos(0.0) : 0);
    const RPoint n{std::cos(turn), std::sin(turn)};
    const RPoint m = perpendicular(n);
    const double dn = scal(q.g, n) / l, dm = scal(q.g, m) / l, f = q.F / l - dn * dn;

    if (std::abs(t) > 1e-10) {
        shape.centre = q.origin - dn * n - dm / t * m;
        const double k = dm * dm / t - f;  // N^2 + t M^2 = k from the centre
        shape.axis = m;
        if (std::abs(k) < tiny) {
            if (t > 0) return {};
            shape.type = CONIC_CROSSING_LINES;
            shape.AP = -t;
        } else if (t > 0) {
            if (k < 0) return {};
            shape.type = CONIC_ELLIPSE;
            shape.circle = 1 - t < 1e-9;
            shape.AP = t / k, shape.CP = 1 / k;
        } else {
            shape.type = CONIC_HYPERBOLA;
            if (k > 0) shape.axis = n;
            shape.AP = std::max(t / k, 1 / k), shape.CP = std::min(t / k, 1 / k);
        }
    } else if (std::abs(dm) < tiny) {
        if (f > tiny) return {};
        shape.type = CONIC_PARALLEL_LINES;
        shape.centre = q.origin - dn * n;
        shape.axis = m;
        shape.AP = std::sqrt(std::max(0.0, -f));
    } else {
        shape.type = CONIC_PARABOLA;
        shape.centre = q.origin - dn * n - f / 2 / dm * m;
        shape.axis = dm < 0 ? m : -m;
        shape.AP = std::abs(dm) / 2;
    }
    return shape;
}

// From the frame of unit size to the figure's.
void enlarge(conic_shape& shape, RPoint centre, double size) {
    shape.centre = centre + size * shape.centre;
    if (shape.type == CONIC_PARABOLA || shape.type == CONIC_PARALLEL_LINES) {
        shape.AP *= size;
    } else if (shape.type != CONIC_CROSSING_LINES) {
        shape.AP /= size * size;
        shape.CP /= size * size;
    }
}

// Far out, beyond what can be told from infinity.
constexpr double FAR = 1e12;

valeur place_or_direction(RPoint from, double t, RPoint direction) {
    valeur out;
    const bool finite = std::abs(t) * norm1(direction) < FAR;
    put(out, finite ? from + t * direction : direction);
    if (!finite) out.infini_inexist_indetermine = VAL_DIRECTION;
    return out;
}

double polynomial(const double* c, int degree, double x) {
    double y = c[degree];
    while (degree-- > 0) y = y * x + c[degree];
    return y;
}

// The root between two places where the polynomial has different signs, and no turn between them.
double root_between(const double* c, int degree, double a, double b) {
    const bool negative = polynomial(c, degree, a) < 0;
    double x = (a + b) / 2;
    for (int round = 0; round < 60; ++round) {
        double y = c[degree], slope = 0;
        for (int i = degree; i-- > 0;) {
            slope = slope * x + y;
            y = y * x + c[i];
        }
        ((y < 0) == negative ? a : b) = x;
        double next = x - y / slope;
        if (!(next > a && next < b)) next = (a + b) / 2;
        const double step = std::abs(next - x);
        x = next;
        if (step < 1e-15 * (1 + std::abs(x))) break;
    }
    return x;
}

// Real roots between -limit and limit of c[0] + c[1] x + ..., ascending. Where the curve touches 0
// without crossing it the root stands twice.
int real_roots(const double* c, int degree, double limit, double* roots) {
    constexpr double touching = 1e-12;
    double slope[4], bounds[5] = {-limit};
    for (int i = 0; i < degree; ++i) slope[i] = (i + 1) * c[i + 1];
    const int turns = degree > 1 ? real_roots(slope, degree - 1, limit, bounds + 1) : 0;
    bounds[turns + 1] = limit;

    int count = 0;
    double from = -limit, before = polynomial(c, degree, from), touch = 0;
    bool touches = false;
    for (int i = 1; i <= turns + 1; ++i) {
        const double x = bounds[i], y = polynomial(c, degree, x);
        double size = 0;
        for (int k = degree; k >= 0; --k) size = size * std::abs(x) + std::abs(c[k]);
        if (i <= turns && std::abs(y) < touching * size) {
            touch = x, touches = true;
            continue;
        }
        const bool changes = (y < 0) != (before < 0);
        if (changes) {
            roots[count++] = root_between(c, degree, from, x);
        } else if (touches) {
            roots[count++] = touch;
            roots[count++] = touch;
        }
        from = x, before = y, touches = false;
    }
    return count;
}

// Where a conic meets another curve. In direction u it runs through its point origin + k/q u. There
// the other equation, times q^2, is k (k o + 2 q l) + F q^2: a form of degree 4 in u.
struct crossing_form {
    const conic_equation &conic, &other;
    double F = other.value(conic.origin);
    RPoint slope = other.gradient(conic.origin);

    // size: of the greatest term that adds up to it.
    double value(RPoint u, double& size) const {
        const double q = conic.quadratic(u), k = -2 * scal(conic.g, u), o = other.quadratic(u),
                     l = scal(slope, u);
        size = k * k * std::abs(o) + 2 * std::abs(k * q * l) + std::abs(F) * q * q;
        return k * (k * o + 2 * q * l) + F * q * q;
    }

    // A direction in which the form is great; none when both are one and the same curve.
    RPoint far_from_zero() const {
        static constexpr RPoint fifths[] = {{1, 0},
                                            {0.80901699437494742, 0.58778525229247313},
                                            {0.30901699437494742, 0.95105651629515357},
                                            {-0.30901699437494742, 0.95105651629515357},
                                            {-0.80901699437494742, 0.58778525229247313}};
        RPoint far;
        double greatest = 0, scale = 0;
        for (RPoint u : fifths) {
            double size;
            const double f = value(u, size);
            scale = std::max(scale, size);
            if (std::abs(f) > std::abs(greatest)) greatest = f, far = u;
        }
        return std::abs(greatest) > 1e-12 * scale ? far : RPoint{};
    }

    // With u = near + x far the form is the polynomial c[0] + c[1] x + ...
    void expand(RPoint near, RPoint far, double (&c)[5]) const {
        auto quadratic = [&](const conic_equation& e, double* out) {
            out[0] = e.quadratic(near);
            out[1] = 2 * (e.A * near.x * far.x + e.B * (near.x * far.y + near.y * far.x) +
                          e.C * near.y * far.y);
            out[2] = e.quadratic(far);
        };
        double q[3], o[3], inner[4] = {};
        quadratic(conic, q);
        quadratic(other, o);
        const double k[2] = {-2 * scal(conic.g, near), -2 * scal(conic.g, far)},
                     l[2] = {scal(slope, near), scal(slope, far)};
        for (int i = 0; i < 3; ++i)
            for (int j = 0; j < 2; ++j) inner[i + j] += k[j] * o[i] + 2 * l[j] * q[i];
        for (int i = 0; i < 4; ++i)
            for (int j = 0; j < 2; ++j) c[i + j] += k[j] * inner[i];
        for (int i = 0; i < 3; ++i)
            for (int j = 0; j < 3; ++j) c[i + j] += F * q[i] * q[j];
    }
};

// Crossings of a conic that is no pair of lines with another curve, as the conic runs round its
// origin; one where they touch stands twice. Answers their number.
int cross_curve(const conic_equation& conic, const conic_equation& other, valeur out[4]) {
    const crossing_form form{conic, other};
    // The polynomial's roots stay small when the form is great at far.
    const RPoint far = form.far_from_zero(), near = -perpendicular(far);
    if (is_null(far)) return 0;
    double c[5] = {}, limit = 0, roots[4];
    form.expand(near, far, c);
    for (double& v : c) limit = std::max(limit, std::abs(v / c[4]));

    const int roots_found = real_roots(c, 4, 1 + limit, roots);
    int count = 0;
    for (int i = 0; i < roots_found; ++i) {
        const valeur p = conic_point(conic, near + roots[i] * far);
        // Far out the form may be next to 0 although the curves don't quite touch.
        const bool twice = (i > 0 && roots[i] == roots[i - 1]) ||
                           (i + 1 < roots_found && roots[i] == roots[i + 1]);
        if (!twice || std::abs(other.value(at(p))) <= 1e-4 * norm(other.gradient(at(p))))
            out[count++] = p;
    }
    return count;
}

}  // namespace

RPoint conic_equation::gradient(RPoint p) const {
    const RPoint d = p - origin;
    return {A * d.x + B * d.y + g.x, B * d.x + C * d.y + g.y};
}

double conic_equation::value(RPoint p) const {
    const RPoint d = p - origin;
    return scal(gradient(p) + g, d) + F;
}

double conic_equation::clearance(RPoint p) const {
    // Over a distance d the equation changes by 2 slope d + bend d^2 at most.
    const double f = std::abs(value(p)), slope = norm(gradient(p)),
                 bend = std::abs(A + C) / 2 + std::hypot((A - C) / 2, B);
    return f > 0 ? f / (slope + std::sqrt(slope * slope + bend * f)) : 0;
}

conic_equation operator*(double k, const conic_equation& e) {
    return {e.origin, k * e.A, k * e.B, k * e.C, k * e.g, k * e.F};
}

conic_by_points conic_through(const valeur points[5]) {
    std::array<int, 5> finite{};
    int count = 0;
    RPoint centre;
    for (int i = 0; i < 5; ++i) {
        if (is_direction(points[i])) continue;
        finite[count++] = i;
        centre = centre + at(points[i]);
    }
    if (count < 2) return {};
    centre = centre / count;
    double size = 0;
    for (int i = 0; i < count; ++i) {
        const RPoint d = at(points[finite[i]]) - centre;
        size = std::max({size, std::abs(d.x), std::abs(d.y)});
    }
    if (size == 0) return {};

    triple p[5];
    for (int i = 0; i < 5; ++i) {
        const bool far = is_direction(points[i]);
        const RPoint d =
            far ? at(points[i]) / norm(at(points[i])) : (at(points[i]) - centre) / size;
        p[i] = {d.x, d.y, far ? 0.0 : 1.0};
    }
    // Two pairs of lines through the first four points, mixed so that the fifth lies on the sum.
    const triple l12 = through(p[0], p[1]), l34 = through(p[2], p[3]), l13 = through(p[0], p[2]),
                 l24 = through(p[1], p[3]);
    conic_equation q;
    add_product(q, on(l13, p[4]) * on(l24, p[4]), l12, l34);
    add_product(q, -on(l12, p[4]) * on(l34, p[4]), l13, l24);
    double scale = std::abs(q.A) + std::abs(q.B) + std::abs(q.C) + norm1(q.g) + std::abs(q.F);
    if (!(scale > 1e-10 && std::isfinite(scale))) return {};  // equal points, or four on a line
    q = {{}, q.A / scale, q.B / scale, q.C / scale, q.g / scale, q.F / scale};

    conic_by_points conic;
    conic.shape = shape_of(q);
    if (conic.shape.type >= CONIC_PARABOLA) {
        const auto& [type, circle, middle, axis, AP, CP] = conic.shape;
        const double to_focus =
            type == CONIC_PARABOLA ? AP : std::sqrt(std::max(0.0, 1 / AP - 1 / CP));
        if (q.value(middle + to_focus * axis) > 0) conic.sense = -1;
    }
    const triple& start = p[finite[0]];
    conic.equation = {at(points[finite[0]]),
                      conic.sense * q.A,
                      conic.sense * q.B,
                      conic.sense * q.C,
                      conic.sense * size * q.gradient({start.x, start.y}),
                      0};
    const RPoint next = at(points[finite[1]]) - conic.equation.origin;
    conic.towards = next / norm(next);
    enlarge(conic.shape, centre, size);
    return conic;
}

void lines_of_conic(const conic_shape& shape, valeur lines[2][2]) {
    const RPoint aside = perpendicular(shape.axis);
    const bool cross = shape.type == CONIC_CROSSING_LINES;
    for (int side : {0, 1}) {
        const RPoint shift = (side ? 1 : -1) * (cross ? std::sqrt(shape.AP) : shape.AP) * aside;
        put(lines[side][0], cross ? shape.centre : shape.centre + shift);
        put(lines[side][1], cross ? shape.axis + shift : shape.axis);
    }
}

valeur conic_point(const conic_equation& conic, RPoint direction) {
    const double t = -2 * scal(conic.g, direction) / conic.quadratic(direction);
    return place_or_direction(conic.origin, t, direction);
}

RPoint nearest_on_conic(const conic_by_points& conic, RPoint p) {
    const auto& [curve, towards, sense, shape] = conic;
    if (shape.circle && norm(p - shape.centre) > EPSILON)
        return shape.centre + 1 / std::sqrt(shape.AP) / norm(p - shape.centre) * (p - shape.centre);
    RPoint best = curve.origin;
    auto propose = [&](RPoint q) {
        if (norm(q - p) < norm(best - p)) best = q;
    };
    if (shape.type < CONIC_PARABOLA) {
        valeur lines[2][2];
        lines_of_conic(shape, lines);
        for (auto& [q, d] : lines)
            propose(at(q) + scal(p - at(q), at(d)) / scal(at(d), at(d)) * at(d));
        return best;
    }
    const RPoint g = curve.gradient(p), step = curve.value(p) / 2 / scal(g, g) * g;
    if (norm(step) < 1e-6) return p - step;
    // The points whose normal passes through p lie on another conic.
    const conic_equation feet{p, curve.B, (curve.C - curve.A) / 2, -curve.B, {g.y / 2, -g.x / 2},
                              0};
    valeur found[4];
    for (int i = cross_curve(curve, feet, found); i-- > 0;)
        if (!is_direction(found[i])) propose(at(found[i]));
    return best;
}

bool cross_line(const conic_equation& conic, RPoint point, RPoint direction, valeur out[2]) {
    // a t^2 + 2 b t + c = 0 along the line
    const double a = conic.quadratic(direction), b = scal(conic.gradient(point), direction),
                 c = conic.value(point);
    // A line that is part of the conic meets it nowhere in particular. Beside it the conic rises
    // towards its other line.
    constexpr double NOTHING = 1e-9;
    const double size = std::abs(conic.A) + std::abs(conic.B) + std::abs(conic.C),
                 along = norm(direction), rise = norm(conic.gradient(point));
    if (std::abs(a) <= NOTHING * size * along * along && std::abs(b) <= NOTHING * rise * along &&
        std::abs(c) * size <= NOTHING * rise * rise)
        return false;
    // Where a tangent touches the conic, rounding may leave a little of the margin or take too
    // much.
    constexpr double TOUCHING = 1e-8, NEAR = 1e6;  // pixels
    const double middle = -b / a, margin = b * b - a * c;
    if (std::abs(middle) * along < NEAR && conic.clearance(point + middle * direction) < TOUCHING) {
        out[0] = out[1] = place_or_direction(point, middle, direction);
        return true;
    }
    if (!(margin >= 0)) return false;
    const double sum = b > 0 ? -b - std::sqrt(margin) : -b + std::sqrt(margin);
    const double one = sum / a, other = c / sum;
    out[0] = place_or_direction(point, b > 0 ? one : other, direction);
    out[1] = place_or_direction(point, b > 0 ? other : one, direction);
    return true;
}

void numbered_crossings(const conic_by_points& conic, const conic_equation& other, valeur out[4]) {
    const conic_equation& curve = conic.equation;
    valeur found[4];
    int count = 0;
    if (conic.shape.type >= CONIC_PARABOLA) {
        count = cross_curve(curve, other, found);
    } else {
        valeur lines[2][2];
        lines_of_conic(conic.shape, lines);
        for (auto& [p, d] : lines)
            if (cross_line(other, at(p), at(d), found + count)) count += 2;
    }
    struct crossing {
        valeur place;
        double along;
        int kind;
    } sorted[4];
    for (int i = 0; i < count; ++i) {
        const RPoint p = at(found[i]);
        const bool touches = i > 0 && norm1(p - at(found[i - 1])) < 1e-6;
        const double turn = conic.sense * det(curve.gradient(p), other.gradient(p));
        sorted[i] = {found[i], scal(p - curve.origin, conic.towards),
                     touches ? 1 - sorted[i - 1].kind : turn < 0};
    }
    std::stable_sort(sorted, sorted + count,
                     [](const crossing& a, const crossing& b) { return a.along < b.along; });
    bool taken[4] = {};
    for (int i = 0; i < 4; ++i) out[i] = {std::nan(""), std::nan(""), {}, VAL_UNDEFINED};
    for (int i = 0; i < count; ++i) {
        const auto& [place, along, kind] = sorted[i];
        if (is_direction(place)) continue;
        for (int k : {kind, kind + 2, 1 - kind, 3 - kind}) {
            if (taken[k]) continue;
            taken[k] = true;
            out[k] = place;
            out[k].info.entier = kind ? CROSSING_FALLS : CROSSING_RISES;
            break;
        }
    }
}

}  // namespace tirva
