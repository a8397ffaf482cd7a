#include "conics/conics.h"

#include "base/numbers.h"
#include "base/strings.h"
#include "base/vectors.h"
#include "conics/conic_clipping.h"
#include "conics/conic_curve.h"
#include "conics/conic_pixels.h"
#include "conics/curve_strokes.h"
#include "conics/state.h"
#include "figure/codes.h"
#include "figure/device.h"
#include "figure/geometry.h"
#include "figure/hit_state.h"
#include "figure/object.h"
#include "figure/state.h"
#include "rendering/layers.h"
#include "rendering/layers_state.h"
#include "rendering/lines.h"
#include "rendering/pixels.h"
#include "texts/drawing.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numbers>
#include <vector>

namespace tirva {

namespace {

// What the cells hold after the equation about the figure's corner.
enum { CELL_CENTRE = 2, CELL_AXIS, CELL_START, CELL_GRADIENT, CELL_TOWARDS, CELLS = 11 };

constexpr double PI = std::numbers::pi;

RPoint unit(double turn) {
    return {std::cos(turn), std::sin(turn)};
}

// An arc runs while the line through the conic's origin turns from one angle to the other.
struct arc {
    double from, to;
};

bool in_window(const valeur& p) {
    return !is_direction(p) && p.h >= conique.gauche && p.h <= conique.droite - 1 &&
           p.v >= conique.haut && p.v <= conique.bas - 1;
}

// The arcs that lie in the window. They end where the conic crosses its border.
std::vector<arc> visible_arcs(const conic_equation& conic) {
    std::vector<arc> arcs;
    std::vector<double> turns;
    for (RPoint crossing : interconiquerectangle()) {
        const RPoint d = crossing - conic.origin;
        const double turn = angle(norm1(d) < 1e-6 ? perpendicular(conic.g) : d);
        turns.push_back(turn < 0 ? turn + PI : turn);
    }
    if (turns.empty()) {
        if (in_window(conic_point(conic, {1, 0}))) arcs.push_back({0, PI});
        return arcs;
    }
    std::ranges::sort(turns);
    turns.push_back(turns[0] + PI);
    for (std::size_t i = 1; i < turns.size(); ++i)
        if (turns[i - 1] < turns[i] &&
            in_window(conic_point(conic, unit((turns[i - 1] + turns[i]) / 2))))
            arcs.push_back({turns[i - 1], turns[i]});
    return arcs;
}

// Adds the points after the first, so many that no chord leaves the curve by more than the
// tolerance.
void flatten(const conic_equation& conic, arc part, RPoint a, RPoint b, double tolerance, int depth,
             std::vector<RPoint>& out) {
    const double half = (part.from + part.to) / 2;
    const RPoint m = at(conic_point(conic, unit(half))), chord = b - a;
    const double length = norm(chord);
    // A middle that lies near one end says little about the rest.
    const bool even = std::max(norm(m - a), norm(m - b)) < 0.8 * length || length < tolerance;
    const bool flat = std::abs(det(chord, m - a)) <= tolerance * length;
    if (depth > 12 || (depth > 2 && even && flat)) {
        out.push_back(b);
        return;
    }
    flatten(conic, {part.from, half}, a, m, tolerance, depth + 1, out);
    flatten(conic, {half, part.to}, m, b, tolerance, depth + 1, out);
}

// The conic in the state that the rasteriser and the clipping read.
void load(const DisplayDevice* device, const conic_by_points& conic, int margin) {
    const conic_equation& e = conic.equation;
    const RPoint g = e.gradient({0, 0});
    // What is next to nothing would be divided by.
    const double least = 1e-11 * (std::abs(e.A) + std::abs(e.B) + std::abs(e.C));
    auto clean = [&](double v) { return std::abs(v) < least ? 0 : v; };
    conique.A = clean(e.A), conique.B = clean(e.B), conique.C = clean(e.C);
    conique.D = g.x, conique.E = g.y, conique.F = e.value({0, 0});
    conique.type_de_conique = conic.shape.type;
    conique.centrex = conic.shape.centre.x, conique.centrey = conic.shape.centre.y;
    conique.mXx = conic.shape.axis.x, conique.mXy = conic.shape.axis.y;
    conique.AP = conic.shape.AP, conique.CP = conic.shape.CP;
    conique.conique_encours = 0;
    const TMRECT& area = device->portRect;
    conique.gauche = area.left - margin, conique.haut = area.top - margin;
    conique.droite = area.right + margin, conique.bas = area.bottom + margin;
}

void draw_arcs(DisplayDevice* device, const conic_by_points& conic, TMCOLOR colour,
               const object_settings& look) {
    const conic_equation& curve = conic.equation;
    const bool pixels = has_pixels(device);
    // Pens go a little beyond the border, so that no end shows.
    load(device, conic, pixels ? 0 : 4);
    conique.couleurconique = colour;
    conique.epaisseur_de_conique = look.thickness;
    conique.dottedstyle_de_conique = look.dot_style;
    std::vector<RPoint> points;
    for (arc part : visible_arcs(curve)) {
        const RPoint a = at(conic_point(curve, unit(part.from))),
                     b = at(conic_point(curve, unit(part.to)));
        if (pixels || conique.conic_in_bezier) {
            const RPoint next = at(conic_point(curve, unit(part.from + 1e-6)));
            conique.tourne_a_gauche = scal(next - a, perpendicular(curve.gradient(a))) > 0;
            MPconic(device, a.x, a.y, b.x, b.y);
        } else {
            points.assign(1, a);
            flatten(curve, part, a, b, 0.1 / device->ratio, 0, points);
            draw_curve(device, points, colour, look.thickness, look.dot_style);
        }
    }
    conique.conique_encours = 0;
}

void draw_lines(DisplayDevice* device, const conic_shape& shape, TMCOLOR colour,
                unsigned char thickness, dot style) {
    valeur lines[2][2];
    lines_of_conic(shape, lines);
    for (auto& [p, d] : lines)
        dess_droite(device, p.h, p.v, p.h + d.h, p.v + d.v, colour, thickness, style, STROKE_LINE);
}

const std::string& name_of(const conic_by_points& conic) {
    switch (conic.shape.type) {
        case CONIC_ELLIPSE:
            return conic.shape.circle ? circ_ell_type_str : ellipse_type_str;
        case CONIC_PARABOLA:
            return parabole_type_str;
        case CONIC_HYPERBOLA: {
            const bool rectangular =
                std::abs(conic.shape.AP + conic.shape.CP) < 1e-9 * conic.shape.AP;
            return rectangular ? recthyperb_type_str : hyperbole_type_str;
        }
    }
    return conic_type_str;
}

}  // namespace

conic_by_points conic_of(const object* conic) {
    if (conic->values.size() < CELLS || conic->flags & FLAG_UNDEFINED) return {};
    const auto& cell = conic->values;
    const valeur &centre = cell[CELL_CENTRE], &axis = cell[CELL_AXIS], &g = cell[CELL_GRADIENT];
    return {{at(cell[CELL_START]), cell[0].h, cell[0].v, cell[0].info.rayon, at(g), 0},
            at(cell[CELL_TOWARDS]),
            g.info.rayon,
            {short(centre.info.entier), axis.info.entier != 0, at(centre), at(axis),
             centre.info.rayon, axis.info.rayon}};
}

conic_shape shape_of_conic(const object* conic) {
    return conic_of(conic).shape;
}

void const_conic(object* conic) {
    valeur points[5];
    for (int i = 0; i < 5; ++i) points[i] = parent_value(conic, i);
    const auto [curve, towards, sense, shape] = conic_through(points);
    conic->values.resize(CELLS);
    if (!shape.type) {
        set_undefined(conic);
        return;
    }
    auto& cell = conic->values;
    const RPoint g = curve.gradient({0, 0});
    cell[0] = {curve.A, curve.B, {curve.C}};
    cell[1] = {g.x, g.y, {curve.value({0, 0})}};
    cell[CELL_CENTRE] = {shape.centre.x, shape.centre.y, {shape.AP, shape.type}};
    cell[CELL_AXIS] = {shape.axis.x, shape.axis.y, {shape.CP, shape.circle}};
    cell[CELL_START] = {curve.origin.x, curve.origin.y};
    cell[CELL_GRADIENT] = {curve.g.x, curve.g.y, {sense}};
    cell[CELL_TOWARDS] = {towards.x, towards.y};
}

void DrawTMConique(DisplayDevice* device, object* conic) {
    dess_conic(device, conic_of(conic), get_color_of(conic), conic->settings);
}

int dist_conic(object* conic, TMPOINT where) {
    hit.which_part = PART_WHOLE;
    name_hit(conic, {});
    if (conic->flags & (FLAG_UNDEFINED | FLAG_INFINITY)) return 0;
    if (dist_name(conic, where)) return 1;
    const conic_by_points curve = conic_of(conic);
    const RPoint p = at(where);
    if (curve.equation.clearance(p) > defaults.TOLERANCE ||
        !(norm(nearest_on_conic(curve, p) - p) < defaults.TOLERANCE))
        return 0;
    name_hit(conic, name_of(curve));
    return 1;
}

void pt_on_conic(object* conic, valeur* point, point_param& param, ptsurcode mode) {
    const conic_by_points curve = conic_of(conic);
    const RPoint start = curve.equation.origin;
    if (!curve.shape.type) {
        point->infini_inexist_indetermine = VAL_UNDEFINED;
        return;
    }
    const double zero = angle(curve.towards);
    if (mode == PT_FROM_RATIO) {
        param.t = point->h ? PI * point->v / point->h : 0;
    } else if (mode == PT_FROM_POSITION || !param.kept) {
        RPoint d = is_direction(*point) ? at(*point) : nearest_on_conic(curve, at(*point)) - start;
        if (norm1(d) < 1e-9) d = perpendicular(curve.equation.g);
        param.t = angle(d) - zero;
        param.u = norm(d);
    }
    param.kept = true;
    const RPoint d = unit(zero + param.t);
    // On the first point's own line, when the conic is two lines, the angle doesn't tell the place.
    const bool along =
        curve.shape.type < CONIC_PARABOLA && std::abs(curve.equation.quadratic(d)) < 1e-9;
    const valeur place = conic_point(curve.equation, d);
    put(*point, along ? start + param.u * d : at(place));
    point->infini_inexist_indetermine = along ? 0 : place.infini_inexist_indetermine;
}

RPoint dist_conic_precis(double x, double y, object* conic) {
    return nearest_on_conic(conic_of(conic), {x, y});
}

TMRECT getConicLimitRectangle(object* conic) {
    const conic_shape shape = shape_of_conic(conic);
    if (shape.type != CONIC_ELLIPSE) return {};
    const RPoint a = 1 / std::sqrt(shape.AP) * shape.axis,
                 b = 1 / std::sqrt(shape.CP) * perpendicular(shape.axis),
                 half{std::hypot(a.x, b.x), std::hypot(a.y, b.y)}, low = shape.centre - half,
                 high = shape.centre + half;
    return {to_pixel(low.x), to_pixel(low.y), to_pixel(high.x), to_pixel(high.y)};
}

void checkLimit() {
    static constexpr RPoint normals[] = {{1, 0},  {1, 1},   {0, 1},  {-1, 1},
                                         {-1, 0}, {-1, -1}, {0, -1}, {1, -1}};
    const conic_equation curve{{conique.xs, conique.ys}, conique.A, conique.B, conique.C,
                               {conique.D, conique.E},   0};
    const double least = 1e-9 * (std::abs(curve.A) + std::abs(curve.B) + std::abs(curve.C));
    for (int i = 0; i < 8; ++i) {
        conique.limH[i] = conique.limV[i] = std::numeric_limits<double>::infinity();
        // The places where the gradient is parallel to n lie on a line.
        const RPoint n = normals[i],
                     line{curve.A * n.y - curve.B * n.x, curve.B * n.y - curve.C * n.x};
        if (norm1(line) < least) continue;
        const RPoint point = curve.origin - det(curve.g, n) / scal(line, line) * line;
        valeur found[2];
        if (!cross_line(curve, point, perpendicular(line), found)) continue;
        for (const valeur& p : found) {
            if (is_direction(p)) continue;
            if (conique.type_de_conique == CONIC_PARABOLA || scal(curve.gradient(at(p)), n) > 0)
                conique.limH[i] = p.h, conique.limV[i] = p.v;
        }
    }
}

RPoint fin_octant(int octant) {
    const bool left = conique.tourne_a_gauche;
    const int i = conique.type_de_conique == CONIC_PARABOLA ? (octant + (left ? 3 : 2)) % 4
                                                            : (octant + (left ? 7 : 2)) % 8;
    return {conique.limH[i], conique.limV[i]};
}

int getLimit(int x, int y, int octant) {
    const bool level = octant % 4 == 0 || octant % 4 == 3;
    double limit = level ? fin_octant(octant).x : fin_octant(octant).y;
    if (!std::isfinite(limit)) {
        const bool forward = octant < 3 || octant == 7;
        limit = level ? (forward ? conique.droite - 1 : conique.gauche)
                      : (forward ? conique.bas - 1 : conique.haut);
    }
    limit -= level ? conique.xs : conique.ys;
    if (conique.dernieroctant) limit = level ? conique.xe : conique.ye;
    return to_pixel(std::abs(limit - (level ? x : y)));
}

void dess_conic(DisplayDevice* device, const conic_by_points& conic, TMCOLOR colour,
                const object_settings& look) {
    conic_shape shape = conic.shape;
    if (!shape.type) return;
    if (shape.type < CONIC_PARABOLA) {
        draw_lines(device, shape, colour, look.thickness, look.dot_style);
        return;
    }
    draw_arcs(device, conic, colour, look);
    if (shape.type == CONIC_HYPERBOLA) {  // its asymptotes
        shape.type = CONIC_CROSSING_LINES;
        shape.AP = -shape.AP / shape.CP;
        draw_lines(device, shape, colour, 0, defaults.predef_dotted_style[1]);
    }
}

}  // namespace tirva
