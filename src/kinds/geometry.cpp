#include "kinds/geometry.h"

#include "base/numbers.h"
#include "kinds/circles.h"

#include <algorithm>
#include <numbers>

namespace tirva {

namespace {

double relative(double form, RPoint a, RPoint b) {
    double scale = norm1(a) * norm1(b);
    return std::abs(scale > EPSILON ? form / scale : form);
}

TMRECT around(RPoint a, RPoint b) {
    return {to_pixel(std::min(a.x, b.x)), to_pixel(std::min(a.y, b.y)),
            to_pixel(std::max(a.x, b.x)), to_pixel(std::max(a.y, b.y))};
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

TMRECT getArcLimitRectangle(object* arc) {
    constexpr TMRECT everywhere{-32000, -32000, 32000, 32000};
    if (arc->values.size() < 4) return everywhere;
    const valeur* c = arc->values.data();
    switch (arc_special(c)) {
        case ARC_SEGMENT:
            return around(at(c[0]), at(c[2]));
        case ARC_ROUND:
            break;
        default:
            return everywhere;
    }
    TMRECT box = around(at(c[0]), at(c[2]));
    auto reaches = [&](double dx, double dy) {
        valeur extreme;
        put(extreme, at(c[3]) + c[3].info.rayon * RPoint{dx, dy});
        return !not_ptsurarc(extreme, c);
    };
    double r = c[3].info.rayon;
    if (reaches(-1, 0)) box.left = to_pixel(c[3].h - r);
    if (reaches(1, 0)) box.right = to_pixel(c[3].h + r);
    if (reaches(0, -1)) box.top = to_pixel(c[3].v - r);
    if (reaches(0, 1)) box.bottom = to_pixel(c[3].v + r);
    return box;
}

}  // namespace tirva
