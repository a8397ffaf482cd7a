#include "figure/geometry.h"

#include "base/numbers.h"
#include "base/screen.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace tirva {

namespace {

double relative(double form, RPoint a, RPoint b) {
    double scale = norm1(a) * norm1(b);
    return std::abs(scale > EPSILON ? form / scale : form);
}

}  // namespace

const valeur& value_of(const object* obj, std::size_t cell) {
    static const valeur missing{.infini_inexist_indetermine = VAL_UNDEFINED};
    return obj && cell < obj->values.size() ? obj->values[cell] : missing;
}

double det_norm(const valeur& a, const valeur& b) {
    return relative(det(at(a), at(b)), at(a), at(b));
}
double scal_norm(const valeur& a, const valeur& b) {
    return relative(scal(at(a), at(b)), at(a), at(b));
}

void line_at_infinity(object* line) {
    if (det_norm(line->values[0], line->values[1]) >= EPSILON)
        set_infinity(line);
    else
        set_undefined(line);
}

double cos_approch(double dx1, double dy1, double dx2, double dy2) {
    return (dx1 * dx2 + dy1 * dy2) / (std::hypot(dx1, dy1) * std::hypot(dx2, dy2));
}

short GetAngleDegrees(double dx, double dy) {
    double degrees = std::atan2(dy, dx) * 180 / std::numbers::pi;
    if (std::isnan(degrees)) return 0;
    return short(std::floor((degrees < 0 ? degrees + 360 : degrees) + 0.5));
}

bool RectInRect(const TMRECT& inner, const TMRECT& outer) {
    return outer.left < inner.left && inner.right < outer.right && outer.top < inner.top &&
           inner.bottom < outer.bottom;
}

double constr(RPoint& vector, bool whole_cm) {
    constexpr double step = std::numbers::pi / 12;
    const double turn = step * std::ceil(positive_turn(angle(vector)) / step - 0.5);
    double length = std::max(std::abs(vector.x), std::abs(vector.y));
    if (whole_cm && length > EPSILON)
        length = std::max(1., std::round(length / screen.PixelPerCm)) * screen.PixelPerCm;

    double c = std::cos(turn), s = std::sin(turn);
    if (std::abs(c) < EPSILON) c = 0;
    if (std::abs(s) < EPSILON) s = 0;
    if (std::abs(std::abs(c) - std::abs(s)) < EPSILON) s = std::copysign(c, s);
    vector = length * RPoint{c, s};
    return length;
}

}  // namespace tirva
