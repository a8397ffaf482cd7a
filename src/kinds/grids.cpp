#include "kinds/grids.h"

#include "base/numbers.h"
#include "figure/device.h"
#include "figure/geometry.h"
#include "figure/hit_state.h"
#include "figure/reading.h"
#include "figure/state.h"
#include "figure/tool_state.h"
#include "kinds/axes.h"
#include "kinds/circle_strokes.h"
#include "platform/commands.h"
#include "platform/figure_view.h"
#include "rendering/layers.h"
#include "rendering/layers_state.h"
#include "rendering/marks.h"

#include <algorithm>
#include <array>

namespace tirva {

namespace {

using std::numbers::pi;

constexpr double CLOSEST_NODES = 5, WANTED_NODES = 10;  // pixels: thinned out when closer, to this
constexpr int NODE_TOLERANCE = 8;

// 8 x 8 pixels each.
constexpr unsigned char grosse_croix[8] = {0x00, 0x18, 0x18, 0x7E, 0x7E, 0x18, 0x18, 0x00};
constexpr unsigned char petite_croix[8] = {0x00, 0x00, 0x00, 0x08, 0x1C, 0x08, 0x00, 0x00};
constexpr unsigned char point_central[8] = {0x00, 0x00, 0x00, 0x00, 0x08, 0x00, 0x00, 0x00};

bool is_polar(const object* grid) {
    return grid->math_info.typeunite() != 0;
}

// Origin and two vectors: a grid's nodes, or the units of its axes.
struct basis {
    RPoint origin, u, v;

    explicit basis(const object* obj)
        : origin(at(value_of(obj))), u(at(value_of(obj, 1))), v(at(value_of(obj, 2))) {}
    bool exists() const {
        return !is_null(u) && !is_null(v) && std::isfinite(norm1(origin) + norm1(u) + norm1(v)) &&
               std::abs(det(u, v)) > EPSILON * norm1(u) * norm1(v);
    }
    RPoint place(RPoint c) const { return origin + c.x * u + c.y * v; }
    RPoint coordinates(RPoint p) const {
        return RPoint{det(p - origin, v), det(u, p - origin)} / det(u, v);
    }
};

RPoint nearest(RPoint c) {
    return {std::floor(c.x + 0.5), std::floor(c.y + 0.5)};
}

void draw_node(DisplayDevice* device, const object* grid, TMCOLOR colour, RPoint node) {
    const double half = 0.5 / device->ratio;  // patterns are cut to whole pixels, not rounded
    DrawTMMotif(device, node.x + half, node.y + half, 0, 0, colour, MARK_SMALL,
                layers.mode_presentation ? grosse_croix
                : grid->settings.visible ? petite_croix
                                         : point_central);
}

// The nodes that may lie in an area: first, and one past the last, along both vectors.
std::array<int, 4> nodes_in(const basis& nodes, const TMRECT& area) {
    double least[2], greatest[2];
    bool first = true;
    for (int x : {area.left, area.right})
        for (int y : {area.top, area.bottom}) {
            const RPoint c = nodes.coordinates({double(x), double(y)});
            const double values[2] = {c.x, c.y};
            for (int i = 0; i < 2; i++) {
                least[i] = first ? values[i] : std::min(least[i], values[i]);
                greatest[i] = first ? values[i] : std::max(greatest[i], values[i]);
            }
            first = false;
        }
    return {to_int(std::ceil(least[0])), to_int(std::floor(greatest[0])) + 1,
            to_int(std::ceil(least[1])), to_int(std::floor(greatest[1])) + 1};
}

int thinning(int nodes, int pixels) {
    return nodes * CLOSEST_NODES <= pixels ? 1
                                           : to_pixel(nodes * WANTED_NODES / std::max(pixels, 1));
}

void DrawTMCartGrille(DisplayDevice* device, object* grid) {
    const basis nodes(grid);
    if (!nodes.exists()) return;
    TMRECT area = device->portRect;
    if (printingInProgress())
        area = {area.left - 10, area.top - 10, area.right + 10, area.bottom + 10};
    const auto [p0, p1, q0, q1] = grid->grid_range = nodes_in(nodes, area);
    const int width = area.right - area.left, height = area.bottom - area.top;
    const bool upright = (std::abs(nodes.u.y) < EPSILON && std::abs(nodes.v.x) < EPSILON) ||
                         (std::abs(nodes.u.x) < EPSILON && std::abs(nodes.v.y) < EPSILON);
    // Upright axes run through nodes, which would only smudge them.
    const bool skip_axes = upright && !grid->parents.empty() && grid->parents[0]->settings.visible;
    const bool level = std::abs(nodes.u.x) >= std::abs(nodes.u.y);
    const int p_step = thinning(p1 - p0, level ? width : height);
    const int q_step = thinning(q1 - q0, level ? height : width);
    const TMCOLOR colour = get_color_of(grid);
    for (int p = p0; p < p1; p += p_step)
        for (int q = q0; q < q1; q += q_step)
            if (!skip_axes || (p != 0 && q != 0))
                draw_node(device, grid, colour, nodes.place({double(p), double(q)}));
}

// ---- Polar grids: circles at every multiple of a radius, and on them rays from the polar axis on,
// counter-clockwise on the screen. Outer circles have more rays, so that nodes stay about one
// radius apart.

struct polar_nodes {
    RPoint origin, u;
    double radius, axis, widest;

    explicit polar_nodes(const object* grid)
        : origin(at(value_of(grid))),
          u(at(value_of(grid, 1))),
          radius(norm(u)),
          axis(angle(u)),
          widest(value_of(grid).info.rayon) {}
    bool exists() const {
        return radius >= CLOSEST_NODES && std::isfinite(radius + norm1(origin)) && widest > 0;
    }
    // Angle between two rays of circle k.
    double spacing(double k) const {
        double s = widest;
        while (k * std::sin(s) > 1) s /= 2;
        return s;
    }
    RPoint place(double k, double turn) const {
        return origin + k * radius * RPoint{std::cos(axis - turn), std::sin(axis - turn)};
    }
    RPoint nearest(RPoint p) const {
        const double k = std::floor(norm(p - origin) / radius + 0.5), s = spacing(k);
        const double turn = positive_turn(axis - angle(p - origin));
        double j = std::floor(turn / s + 0.5);
        // Past the last ray comes the first one again, maybe at a smaller distance.
        if (j * s > 2 * pi - EPSILON || 2 * pi - turn < std::abs(turn - j * s)) j = 0;
        return place(k, j * s);
    }
};

void DrawTMPolGrille(DisplayDevice* device, const object* grid) {
    const polar_nodes nodes(grid);
    if (!nodes.exists() || !can_count_from(nodes.origin)) return;
    const TMRECT& area = device->portRect;
    const auto [x, y] = nodes.origin;
    const double right = area.right - x, left = area.left - x, top = area.top - y,
                 bottom = area.bottom - y;
    const double nearest = std::hypot(std::max({left, -right, 0.}), std::max({top, -bottom, 0.}));
    const double farthest = std::hypot(std::max(-left, right), std::max(-top, bottom));
    const TMCOLOR colour = get_color_of(grid);
    if (nearest == 0) draw_node(device, grid, colour, nodes.origin);
    for (double k = std::max(std::ceil(nearest / nodes.radius), 1.); k * nodes.radius <= farthest;
         k++) {
        const double s = nodes.spacing(k);
        for (arc_piece piece : visible_pieces(nodes.origin, k * nodes.radius,
                                              {nodes.axis - 2 * pi, nodes.axis}, area, 0)) {
            const double last = std::min(nodes.axis - piece.from, 2 * pi - EPSILON);
            for (double j = std::ceil((nodes.axis - piece.to) / s); j * s <= last; j++)
                draw_node(device, grid, colour, nodes.place(k, j * s));
        }
    }
}

// The node nearest to a place.
RPoint nearest_node(const object* grid, RPoint p) {
    if (is_polar(grid)) return polar_nodes(grid).nearest(p);
    const basis nodes(grid);
    return nodes.place(nearest(nodes.coordinates(p)));
}

bool has_nodes(const object* grid) {
    return !(grid->flags & FLAG_UNDEFINED) &&
           (is_polar(grid) ? polar_nodes(grid).exists() : basis(grid).exists());
}

// The nodes that a point visits in at most so many steps: of the part of the grid drawn last, whole
// rows and columns that are evenly apart.
struct visited_nodes {
    double first[2], step;
    int columns, rows;

    visited_nodes(object* grid, double steps) {
        auto& range = grid->grid_range;
        if (range[0] == range[1] && windows.FrontHwnd)
            range = nodes_in(basis(grid), windows.FrontHwnd->getDisplayDevice()->portRect);
        const double wide = std::max(double(range[1]) - range[0], 1.),
                     high = std::max(double(range[3]) - range[2], 1.);
        steps = std::max(steps, 1.);
        step =
            std::ceil(std::max({1., wide / steps, high / steps, std::sqrt(wide * high / steps)}));
        while (std::ceil(wide / step) * std::ceil(high / step) > steps)
            step += std::ceil(step / 100);
        columns = to_int(std::ceil(wide / step));
        rows = to_int(std::ceil(high / step));
        first[0] = range[0] + std::floor((wide - 1 - step * (columns - 1)) / 2);
        first[1] = range[2] + std::floor((high - 1 - step * (rows - 1)) / 2);
    }
    RPoint coordinates(int index) const {
        return {first[0] + step * (index % columns), first[1] + step * (index / columns % rows)};
    }
};

}  // namespace

void DrawTMGrille(DisplayDevice* device, object* grid) {
    const bool shows_hidden =
        tool.current_tool == TOOL_ATTRIBUTE && tool.current_graph_tool == ATTR_HIDE_SHOW;
    if (grid->flags & FLAG_UNDEFINED || (!grid->settings.visible && !shows_hidden)) return;
    if (is_polar(grid))
        DrawTMPolGrille(device, grid);
    else
        DrawTMCartGrille(device, grid);
}

int dist_grid(object* grid, TMPOINT where) {
    hit.which_part = PART_WHOLE;
    if (!has_nodes(grid)) return 0;
    const RPoint node = nearest_node(grid, at(where)), away = node - at(where);
    if (!is_polar(grid)) return norm1(away) < NODE_TOLERANCE;
    const RPoint ray = node - at(value_of(grid));
    if (is_null(ray)) return norm(away) < defaults.TOLERANCE;
    return std::max(std::abs(scal(away, ray)), std::abs(det(away, ray))) <
           defaults.TOLERANCE * norm(ray);  // near its circle and its ray
}

int count_visited_nodes(object* grid, int steps) {
    const visited_nodes nodes(grid, steps);
    return nodes.columns * nodes.rows;
}

void pt_on_grid(object* grid, valeur* point, point_param& param, ptsurcode code) {
    if (!param.kept && code != PT_FROM_RATIO) code = PT_FROM_POSITION;
    if (!has_nodes(grid) || grid->parents.empty()) return;
    // The parameter counts units of the axes, not nodes: the graduation may change.
    const basis units(grid->parents[0]);
    if (!units.exists()) return;
    RPoint place = at(*point);
    if (!reading.reconstruit_pt_sur_grid) {
        code = PT_FROM_POSITION;  // the point stays where its file put it
    } else if (code == PT_FROM_RATIO) {
        place = basis(grid).place(visited_nodes(grid, point->h).coordinates(to_pixel(point->v)));
    }
    if (reading.reconstruit_pt_sur_grid && code != PT_FROM_PARAMETER)
        place = nearest_node(grid, place);
    if (code != PT_FROM_PARAMETER) {
        const RPoint c = units.coordinates(place);
        param = {.kept = true, .t = c.x, .u = c.y};
    }
    put_place(*point, units.place({param.t, param.u}));
}

}  // namespace tirva
