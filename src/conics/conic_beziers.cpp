#include "conics/conic_beziers.h"

#include "base/numbers.h"
#include "base/vectors.h"
#include "conics/conic_curve.h"
#include "conics/state.h"
#include "figure/device.h"
#include "platform/graf_port.h"
#include "rendering/layers_state.h"
#include "rendering/lines.h"

#include <array>

namespace tirva {
namespace {

conic_equation curve() {
    return {{conique.xs, conique.ys}, conique.A, conique.B, conique.C, {conique.D, conique.E}, 0};
}
RPoint centre() {
    return {conique.centrex, conique.centrey};
}
RPoint axis() {
    return {conique.mXx, conique.mXy};
}

bool is_finite(RPoint p) {
    return std::isfinite(norm1(p));
}

// Without usable control points it is the chord.
void draw_piece(DisplayDevice* device, RPoint from, RPoint first, RPoint second, RPoint to) {
    if (!is_finite(from) || !is_finite(to)) return;
    if (to_pixel(from.x) == to_pixel(to.x) && to_pixel(from.y) == to_pixel(to.y)) return;
    if (!is_finite(first) || !is_finite(second)) first = from, second = to;
    std::array points{from, first, second, to};
    for (RPoint& p : points)
        p = device->ratio * RPoint{p.x - device->portRect.left, p.y - device->portRect.top};
    device->dc->selectPen(stroke_pen(device, conique.couleurconique, conique.epaisseur_de_conique,
                                     conique.dottedstyle_de_conique));
    device->dc->PolyBezier(points);
    layers.offscreenhaschanged = true;
}

// Halfway between the two control points of a curve whose middle lies on the conic: where the line
// from the chord's middle in this direction meets it first.
RPoint between_controls(RPoint from, RPoint to, RPoint direction) {
    const conic_equation conic = curve();
    const RPoint middle = (from + to) / 2;
    const double value = conic.value(middle), slope = scal(conic.gradient(middle), direction);
    const double root = std::sqrt(slope * slope - conic.quadratic(direction) * value);
    const RPoint top = middle - value / (slope + std::copysign(root, slope)) * direction;
    return (8 * top - from - to) / 6;
}

// A parabola is such a curve exactly.
void MPparab(DisplayDevice* device, RPoint from, RPoint to) {
    const RPoint between = between_controls(from, to, axis()), sixth = (to - from) / 6;
    draw_piece(device, from, between - sixth, between + sixth, to);
}

// The control points lie on the tangents at the ends, and on one parallel to the chord.
void central_piece(DisplayDevice* device, RPoint from, RPoint to) {
    const RPoint chord = to - from,
                 between = between_controls(from, to, (from + to) / 2 - centre());
    auto control = [&](RPoint end) {
        const RPoint tangent = perpendicular(curve().gradient(end));
        return end + det(between - end, chord) / det(tangent, chord) * tangent;
    };
    draw_piece(device, from, control(from), control(to), to);
}

// One curve can't follow a hyperbola through the sharp turn at its vertex.
void hyperbola_piece(DisplayDevice* device, RPoint from, RPoint to) {
    if (det(axis(), from - centre()) * det(axis(), to - centre()) >= 0)
        return central_piece(device, from, to);
    const double reach = std::copysign(1 / std::sqrt(conique.AP), scal(axis(), from - centre()));
    const RPoint vertex = centre() + reach * axis();
    central_piece(device, from, vertex);
    central_piece(device, vertex, to);
}

}  // namespace

void PS_conique(DisplayDevice* device, int octant, bool first) {
    const RPoint start{conique.xs, conique.ys};
    const RPoint from =
        first ? start : fin_octant((octant + (conique.tourne_a_gauche ? 7 : 1)) % 8);
    const RPoint to =
        conique.dernieroctant ? start + RPoint{conique.xe, conique.ye} : fin_octant(octant);
    if (conique.type_de_conique == CONIC_PARABOLA)
        MPparab(device, from, to);
    else if (conique.type_de_conique == CONIC_HYPERBOLA)
        hyperbola_piece(device, from, to);
    else
        central_piece(device, from, to);
}

}  // namespace tirva
