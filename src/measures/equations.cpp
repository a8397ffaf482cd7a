#include "measures/equations.h"

#include "base/strings.h"
#include "conics/conic_curve.h"
#include "conics/loci.h"
#include "figure/geometry.h"
#include "measures/units.h"
#include "texts/active_text.h"
#include "texts/naming.h"

#include <algorithm>
#include <vector>

namespace tirva {
namespace {

constexpr int HIGHEST = 6;  // degree of the equations looked for
constexpr double NOTHING = 1e-9;

struct polynomial {
    int degree = 0;
    double c[HIGHEST + 1][HIGHEST + 1] = {};  // of x^i y^j

    // Calls act(i, j) for each term, those of the highest degree first and by falling powers of x.
    template <typename Act>
    void each_term(Act act) const {
        for (int d = degree; d >= 0; --d)
            for (int i = d; i >= 0; --i) act(i, d - i);
    }
};

struct frame {
    RPoint origin, u, w;
    RPoint coordinates(RPoint p) const {
        const RPoint d = p - origin;
        return {det(d, w) / det(u, w), det(u, d) / det(u, w)};
    }
    bool orthonormal() const {
        const double size = scal(u, u);
        return std::abs(scal(u, w)) < NOTHING * size &&
               std::abs(scal(w, w) - size) < NOTHING * size;
    }
};

polynomial in_frame(const conic_equation& curve, const frame& f) {
    const auto product = [&](RPoint a, RPoint b) {
        return curve.A * a.x * b.x + curve.B * (a.x * b.y + a.y * b.x) + curve.C * a.y * b.y;
    };
    const RPoint gradient = 2 * curve.gradient(f.origin);
    polynomial p;
    p.c[2][0] = product(f.u, f.u);
    p.c[1][1] = 2 * product(f.u, f.w);
    p.c[0][2] = product(f.w, f.w);
    p.c[1][0] = scal(gradient, f.u);
    p.c[0][1] = scal(gradient, f.w);
    p.c[0][0] = curve.value(f.origin);
    p.degree = curve.A || curve.B || curve.C ? 2 : 1;
    return p;
}

// The combination of columns that comes nearest to nothing, as coefficients of length 1. Answers
// how long it is.
double null_combination(std::vector<std::vector<double>> columns, std::vector<double>& found) {
    const std::size_t count = columns.size();
    std::vector<std::vector<double>> r(count, std::vector<double>(count));
    std::vector<std::size_t> order(count);
    const auto dot = [](const auto& a, const auto& b) {
        double sum = 0;
        for (std::size_t i = 0; i < a.size(); ++i) sum += a[i] * b[i];
        return sum;
    };
    for (std::size_t i = 0; i < count; ++i) order[i] = i;
    double left = 0;
    for (std::size_t k = 0; k < count; ++k) {
        // The longest of the columns left, and what the others have of its direction.
        std::size_t longest = k;
        double square = 0;
        for (std::size_t j = k; j < count; ++j)
            if (const double s = dot(columns[j], columns[j]); s > square) square = s, longest = j;
        std::swap(columns[k], columns[longest]);
        std::swap(order[k], order[longest]);
        for (std::size_t i = 0; i < k; ++i) std::swap(r[i][k], r[i][longest]);
        left = r[k][k] = std::sqrt(square);
        for (std::size_t j = k + 1; j < count; ++j) {
            const double part = dot(columns[k], columns[j]) / left;
            r[k][j] = part;
            for (std::size_t i = 0; i < columns[j].size(); ++i)
                columns[j][i] -= part / left * columns[k][i];
        }
    }
    std::vector<double> z(count, 1);
    for (std::size_t k = count - 1; k-- > 0;) {
        z[k] = 0;
        for (std::size_t j = k + 1; j < count; ++j) z[k] -= r[k][j] * z[j];
        z[k] /= r[k][k];
    }
    const double length = std::sqrt(dot(z, z));
    found.assign(count, 0);
    for (std::size_t k = 0; k < count; ++k) found[order[k]] = z[k] / length;
    return left / length;
}

// Puts x - by.x for x, y - by.y for y.
void shift(polynomial& p, RPoint by) {
    for (int pass = 0; pass < p.degree; ++pass)
        for (int i = p.degree - 1; i >= pass; --i) {
            for (int j = 0; j <= p.degree; ++j) p.c[i][j] -= by.x * p.c[i + 1][j];
            for (int j = 0; j <= p.degree; ++j) p.c[j][i] -= by.y * p.c[j][i + 1];
        }
}

// How far the points lie from a line or conic at most, nearly.
double distance(const polynomial& p, const std::vector<RPoint>& points) {
    const auto& c = p.c;
    double greatest = 0;
    for (auto [x, y] : points) {
        const double value =
            c[0][0] + x * (c[1][0] + c[2][0] * x + c[1][1] * y) + y * (c[0][1] + c[0][2] * y);
        const RPoint slope{c[1][0] + 2 * c[2][0] * x + c[1][1] * y,
                           c[0][1] + 2 * c[0][2] * y + c[1][1] * x};
        greatest = std::max(greatest, std::abs(value) / norm(slope));
    }
    return greatest;
}

// The curve of lowest degree that runs through all points; degree 0 when there is none. Any smooth
// curve comes near to one of high degree, but then each degree does a little better than the one
// before. The right one is far better at once. What nobody could tell from a line or a conic passes
// for one, since the coefficients of its own equation would be lost in rounding.
polynomial through(const std::vector<RPoint>& points) {
    constexpr double FAR_BETTER = 1e-7, UNSEEN = 1e-4, ROUNDING = 1e-8;
    RPoint centre;
    for (RPoint q : points) centre = centre + q / double(points.size());
    double size = 0;
    for (RPoint q : points) size = std::max(size, norm(q - centre));
    if (!(size > NOTHING)) return {};
    polynomial p, close;
    double before = 1;
    while (p.degree < HIGHEST && before > ROUNDING) {
        ++p.degree;
        std::vector<std::vector<double>> columns;
        p.each_term([&](int i, int j) {
            auto& column = columns.emplace_back();
            for (RPoint q : points) {
                const RPoint d = (q - centre) / size;
                column.push_back(std::pow(d.x, i) * std::pow(d.y, j));
            }
        });
        if (points.size() < 3 * columns.size() / 2) break;
        std::vector<double> found;
        const double off = null_combination(columns, found) / std::sqrt(double(points.size()));
        const bool exact = off < FAR_BETTER * before;
        if (exact || (p.degree <= 2 && !close.degree)) {
            polynomial curve = p;
            std::size_t place = 0;
            p.each_term(
                [&](int i, int j) { curve.c[i][j] = found[place++] / std::pow(size, i + j); });
            shift(curve, centre);
            if (exact || distance(curve, points) < UNSEEN * size) close = curve;
        }
        if (exact) break;
        before = off;
    }
    return close;
}

polynomial curve_of_locus(object* locus, const frame& f) {
    constexpr double far = 2000;   // beyond the page points say little about the curve
    constexpr double beside = 10;  // a branch that stands still isn't exact everywhere
    const locus_samples& samples = lieu_a_jour(locus);
    std::vector<RPoint> points, standing;
    const auto stands_at = [&](RPoint p) {
        return std::ranges::any_of(standing, [&](RPoint q) { return norm(p - q) < beside; });
    };
    for_each_link(samples, [&](const locus_point& p, const locus_point& next) {
        if (norm(at(next) - at(p)) < STANDING && !stands_at(at(p))) standing.push_back(at(p));
    });
    for (const locus_point& p : samples.points)
        if (std::abs(p.h) < far && std::abs(p.v) < far && !stands_at(at(p)))
            points.push_back(f.coordinates(at(p)));
    constexpr std::size_t enough = 100;
    if (const std::size_t step = points.size() / enough; step > 1) {
        for (std::size_t i = 0; i * step < points.size(); ++i) points[i] = points[i * step];
        points.resize(points.size() / step);
    }
    return through(points);
}

// Characters, since a raised digit would hold off what follows it: x²/5².
std::string power(int exponent) {
    constexpr const char* raised[HIGHEST + 1] = {"", "", "²", "³", "⁴", "⁵", "⁶"};
    return raised[exponent];
}

class writer {
public:
    writer(int decimals, bool polar)
        : decimals(std::max(decimals, 2)), polar(polar), one(value_text(1, this->decimals)) {}

    // a x + b y + c = 0
    std::string whole(polynomial p) const {
        if (!normalise(p)) return NonExistentstr;
        std::string out;
        // In polar coordinates x² + y² is r².
        if (polar && p.degree == 2 && std::abs(p.c[0][2] - p.c[2][0]) < NOTHING &&
            std::abs(p.c[1][1]) < NOTHING) {
            add(out, p.c[2][0], rostr + power(2));
            p.c[2][0] = p.c[0][2] = 0;
        }
        p.each_term([&](int i, int j) { add(out, p.c[i][j], symbol(i, j)); });
        return out + " = 0";
    }

    // y = a x + b, or x = c
    std::string line(const polynomial& p) const {
        const double a = p.c[1][0], b = p.c[0][1], c = p.c[0][0];
        const bool vertical = std::abs(b) < NOTHING * std::abs(a);
        std::string out;
        if (!vertical) add(out, -a / b, "x");
        add(out, -c / (vertical ? a : b), "");
        return (vertical ? "x = " : "y = ") + (out.empty() ? "0" : out);
    }

    // (x - a)² + (y - b)² = R²
    std::string circle(const polynomial& p) const {
        const RPoint centre = centre_of(p);
        const double square = scal(centre, centre) - p.c[0][0] / p.c[2][0];
        return from_centre('x', centre.x) + " + " + from_centre('y', centre.y) + " = " +
               value_text(std::sqrt(std::max(square, 0.0)), decimals) + power(2);
    }

    // (x - x0)²/a² + (y - y0)²/b² = 1. Empty when the curve has no such equation.
    std::string conic(const polynomial& p) const {
        const double size = std::max(std::abs(p.c[2][0]), std::abs(p.c[0][2]));
        if (std::abs(p.c[1][1]) > NOTHING * size || std::abs(p.c[2][0]) < NOTHING * size ||
            std::abs(p.c[0][2]) < NOTHING * size)
            return {};
        const RPoint centre = centre_of(p);
        const double right =
            p.c[2][0] * centre.x * centre.x + p.c[0][2] * centre.y * centre.y - p.c[0][0];
        const double a = right / p.c[2][0], b = right / p.c[0][2];
        if (!(std::abs(a) > NOTHING && std::abs(b) > NOTHING) || (a < 0 && b < 0)) return {};
        const auto part = [&](char name, double from, double square) {
            return from_centre(name, from) + "/" +
                   value_text(std::sqrt(std::abs(square)), decimals) + power(2);
        };
        std::string x = part('x', centre.x, a), y = part('y', centre.y, b);
        if (a < 0) std::swap(x, y);
        return x + (a < 0 || b < 0 ? " - " : " + ") + y + " = 1";
    }

private:
    static RPoint centre_of(const polynomial& p) {
        return {-p.c[1][0] / (2 * p.c[2][0]), -p.c[0][1] / (2 * p.c[0][2])};
    }

    bool shows(double value) const {
        return value_text(std::abs(value), decimals).find_first_of("123456789") !=
               std::string::npos;
    }

    // The leading coefficient becomes 1; of a line the greater one, and the first is positive.
    bool normalise(polynomial& p) const {
        const int d = p.degree;
        double leading = p.c[d][0], greatest = 0;
        for (int i = d; i >= 0; --i)
            if (std::abs(p.c[i][d - i]) > std::abs(greatest)) greatest = p.c[i][d - i];
        if (d == 1 || std::abs(leading) < 0.01 * std::abs(greatest)) leading = greatest;
        if (!(std::abs(greatest) > 0)) return false;
        for (int i = d; i >= 0; --i)
            if (shows(p.c[i][d - i] / leading)) {
                if (p.c[i][d - i] / leading < 0) leading = -leading;
                break;
            }
        p.each_term([&](int i, int j) { p.c[i][j] /= leading; });
        return true;
    }

    std::string symbol(int i, int j) const {
        std::string out;
        if (!polar) {
            if (i) out += "x" + power(i);
            if (j) out += "y" + power(j);
            return out;
        }
        if (i + j) out += rostr + power(i + j);
        if (i) out += " cos" + power(i) + "(" + tetastr + ")";
        if (j) out += " sin" + power(j) + "(" + tetastr + ")";
        return out;
    }

    void add(std::string& out, double coefficient, const std::string& symbol) const {
        if (!shows(coefficient)) return;
        const std::string digits = value_text(std::abs(coefficient), decimals);
        if (!out.empty())
            out += coefficient < 0 ? " - " : " + ";
        else if (coefficient < 0)
            out += "-";
        if (symbol.empty() || digits != one) out += digits;
        out += symbol;
    }

    std::string from_centre(char name, double centre) const {
        if (!shows(centre)) return name + power(2);
        return std::string("(") + name + (centre < 0 ? " + " : " - ") +
               value_text(std::abs(centre), decimals) + ")" + power(2);
    }

    int decimals;
    bool polar;
    std::string one;
};

std::string equation_text(const object* equation) {
    object* curve = equation->parents[0];
    const object* axes = equation->parents[1];
    const int type = curve->type->number, form = equation->math_info.format();
    const bool polar = equation->math_info.typeunite();
    if (is_at_infinity(curve))
        return type == TYPE_LINE ? infiniteline_str : double_infiniteline_str;

    frame f{at(value_of(axes)), at(value_of(axes, 1)), at(value_of(axes, 2))};
    if (polar) f.w = {f.u.y, -f.u.x};
    if (!(std::abs(det(f.u, f.w)) > EPSILON)) return NonExistentstr;
    const writer write(decimals(equation), polar);
    if (type == TYPE_LOCUS) {
        const polynomial p = curve_of_locus(curve, f);
        return p.degree ? write.whole(p) : noSIMPLEstr;
    }
    const polynomial p = in_frame(equation_of_curve(curve), f);
    if (form && !polar) {
        if (p.degree == 1) return write.line(p);
        if (type == TYPE_CIRCLE && f.orthonormal()) return write.circle(p);
        if (type == TYPE_CONIC)
            if (std::string text = write.conic(p); !text.empty()) return text;
    }
    return write.whole(p);
}

}  // namespace

void calc_equation_to_str(object* equation) {
    if (!equation->text()) add_text_to_obj(equation);
    equation->text()->text = equation_text(equation);
    format_equation(equation);
}

}  // namespace tirva
