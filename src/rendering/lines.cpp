#include "rendering/lines.h"

#include "base/numbers.h"
#include "base/palette.h"
#include "base/vectors.h"
#include "platform/graf_port.h"
#include "rendering/devices.h"
#include "rendering/layers_state.h"
#include "rendering/pixels.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <limits>

namespace tirva {

namespace {

struct stroke {
    RPoint from, to;
};

// Its sides belong to it.
struct frame {
    double left, top, right, bottom;
};

// Cuts the part of a stroke that lies between two values of one coordinate. t runs from 0 at the
// first point to 1 at the second.
void cut(double start, double d, double least, double greatest, double& t0, double& t1) {
    if (d == 0) {
        if (start < least || start > greatest) t1 = -std::numeric_limits<double>::infinity();
        return;
    }
    double enters = (least - start) / d, leaves = (greatest - start) / d;
    if (d < 0) std::swap(enters, leaves);
    t0 = std::max(t0, enters);
    t1 = std::min(t1, leaves);
}

// Leaves the part inside the area in the stroke, in the same direction. False when there is none.
bool inter_droite_clip(const frame& area, int kind, stroke& line) {
    auto [a, b] = line;
    auto d = b - a;
    if (!std::isfinite(norm1(a) + norm1(b)) || (d.x == 0 && d.y == 0)) return false;
    constexpr double far = std::numeric_limits<double>::infinity();
    double t0 = kind == STROKE_LINE ? -far : 0, t1 = kind == STROKE_SEGMENT ? 1 : far;
    cut(a.x, d.x, area.left, area.right, t0, t1);
    cut(a.y, d.y, area.top, area.bottom, t0, t1);
    if (!(t0 <= t1)) return false;
    if (t0 != 0) line.from = a + t0 * d;
    if (t1 != 1) line.to = a + t1 * d;
    return true;
}

bool same_place(TMPOINT a, TMPOINT b) {
    return a.x == b.x && a.y == b.y;
}

// One pixel for each step along the greater difference of the ends. The decisions follow the exact
// line through p and q, not the one between the rounded ends.
void MidPointLine(DisplayDevice* device, stroke ends, RPoint p, RPoint q, TMCOLOR colour,
                  pixel_writer write) {
    constexpr double precision = 100000;
    int x1 = to_pixel(ends.from.x), y1 = to_pixel(ends.from.y);
    int x2 = to_pixel(ends.to.x), y2 = to_pixel(ends.to.y);
    bool steep = std::abs(y2 - y1) > std::abs(x2 - x1);
    if (steep ? y1 > y2 : x1 > x2) {
        std::swap(x1, x2);
        std::swap(y1, y2);
    }
    INITIALISE(device, x1, y1, colour);

    auto forward = steep ? AVANCEBAS : AVANCEDROITE;
    auto aside =
        steep ? (x2 > x1 ? AVANCEDROITE : AVANCEGAUCHE) : (y2 > y1 ? AVANCEBAS : AVANCEHAUT);
    if (steep) {  // from here on x is the coordinate that every step changes
        std::swap(x1, y1);
        std::swap(x2, y2);
        p = {p.y, p.x};
        q = {q.y, q.x};
    }
    if (p.x > q.x) std::swap(p, q);

    int steps = std::max(x2 - x1, 1), rise = std::abs(y2 - y1), sign = y2 > y1 ? 1 : -1;
    auto [dx, dy] = precision * (q - p);
    auto whole = [](double v) { return std::int64_t(std::floor(v + 0.5)); };
    auto d = whole(sign * (2 * dy * (x1 + 1 - p.x) - 2 * dx * (y1 - p.y)) - dx);
    auto straight = whole(sign * 2 * dy), oblique = whole(sign * 2 * dy - 2 * dx);
    write();
    for (int i = 0; i < steps; ++i) {
        bool turn = rise == steps || (rise > 0 && d > 0);
        d += turn ? oblique : straight;
        forward();
        if (turn) aside();
        write();
    }
}

void pixel_stroke(DisplayDevice* device, const stroke& whole, int kind, TMCOLOR colour,
                  int thickness, dot style) {
    auto& area = device->portRect;
    const double left = area.left, top = area.top, right = area.right - 1, bottom = area.bottom - 1;
    stroke line = whole;
    const auto d = whole.to - whole.from;
    if (!inter_droite_clip({left, top, right, bottom}, kind, line)) return;
    // An oblique stroke that touches a single pixel isn't drawn.
    if (d.x != 0 && d.y != 0 &&
        same_place(device_point(device, line.from.x, line.from.y),
                   device_point(device, line.to.x, line.to.y)))
        return;
    layers.offscreenhaschanged = true;
    bool steep = std::abs(d.y) > std::abs(d.x);
    raster.thickness_for_afficher = thickness + layers.mode_presentation;
    auto write = !raster.thickness_for_afficher ? afficher
                 : steep                        ? afficher_pate_horizontal
                                                : afficher_pate_vertical;
    // Two places of the exact line, as far apart as the device is wide or high.
    auto at = [&](double v) {
        double t = steep ? (v - line.from.y) / d.y : (v - line.from.x) / d.x;
        return line.from + t * d;
    };
    open_dotted(style);
    MidPointLine(device, line, at(steep ? top : left), at(steep ? bottom : right), colour, write);
}

// Ends come to lie in the middle of pixels. Where a stroke is cut it stays on its line, and its
// dashes stay where they are, however it leaves the device.
void pen_stroke(DisplayDevice* device, const stroke& whole, int kind, TMCOLOR colour,
                unsigned char thickness, dot style) {
    auto& area = device->portRect;
    // Half a stroke shows when its middle doesn't. Dashes are counted from inside the device.
    const bool dashed = raster.with_dotted || raster.marching_ants || !is_solid(style);
    const double margin = dashed ? 0 : thickness + 2;
    stroke line = whole;
    if (!inter_droite_clip(
            {area.left - margin, area.top - margin, area.right + margin, area.bottom + margin},
            kind, line))
        return;
    layers.offscreenhaschanged = true;
    auto place = [&](RPoint p, TMPOINT pixel, RPoint end) {
        if (p.x == end.x && p.y == end.y) return RPoint(pixel.x, pixel.y);
        return device->ratio * RPoint{p.x - area.left, p.y - area.top};
    };
    const auto first = device_point(device, line.from.x, line.from.y),
               last = device_point(device, line.to.x, line.to.y);
    auto from = place(line.from, first, whole.from), to = place(line.to, last, whole.to);
    const auto d = whole.to - whole.from;
    if (d.x != 0 && d.y != 0 && same_place(first, last)) return;
    if (first.x == last.x) from.x = to.x = first.x;  // upright and level ones are sharp
    if (first.y == last.y) from.y = to.y = first.y;

    auto draw = [&](TMCOLOR ink, dot pattern) {
        auto pen = stroke_pen(device, ink, thickness, pattern);
        pen.phase += device->ratio * scal(line.from - whole.from, d) / norm(d);
        device->dc->selectPen(pen);
        device->dc->line(from.x, from.y, to.x, to.y);
    };
    if (raster.marching_ants) {
        raster.with_dotted = 0;
        draw(BLANC, base_dotted_style[0]);
        style = dotted_for_ants;
    }
    draw(colour, style);
}

// Several strokes that all take a pattern opened before.
void strokes(DisplayDevice* device, std::span<const stroke> sides, TMCOLOR colour,
             unsigned char thickness, dot style) {
    bool open = raster.with_dotted;
    dot pattern{raster.pix_draw_nb, raster.pix_cycle};
    for (auto& [a, b] : sides) {
        if (open) open_dotted(pattern);
        dess_droite(device, a.x, a.y, b.x, b.y, colour, thickness, style, STROKE_SEGMENT);
    }
}

// The part of a polygon near an area. Filling takes time by the rows, seen or not, and fails when a
// corner is too far away.
std::vector<RPoint> polygon_near(const TMRECT& area, std::span<const RPoint> corners) {
    // Keeps the cut edges and what rounding does to others out of sight.
    constexpr int margin = 1000;
    std::vector<RPoint> left(corners.begin(), corners.end());
    for (int side = 0; side < 4; ++side) {
        auto depth = [&](RPoint p) {
            return margin + (side == 0   ? p.x - area.left
                             : side == 1 ? area.right - p.x
                             : side == 2 ? p.y - area.top
                                         : area.bottom - p.y);
        };
        if (std::ranges::all_of(left, [&](RPoint p) { return depth(p) >= 0; })) continue;
        std::vector<RPoint> kept;
        for (std::size_t i = 0; i < left.size(); ++i) {
            const RPoint a = left[i], b = left[(i + 1) % left.size()];
            const double from = depth(a), to = depth(b);
            if (from >= 0) kept.push_back(a);
            if ((from < 0) != (to < 0)) kept.push_back(a + from / (from - to) * (b - a));
        }
        left = std::move(kept);
    }
    return left;
}

}  // namespace

void dess_droite(DisplayDevice* device, double x1, double y1, double x2, double y2, TMCOLOR colour,
                 unsigned char thickness, dot style, int kind) {
    const stroke line{{x1, y1}, {x2, y2}};
    if (has_pixels(device))
        pixel_stroke(device, line, kind, colour, thickness, style);
    else if (device->dc)
        pen_stroke(device, line, kind, colour, thickness, style);
    raster.with_dotted = 0;
}

TMPen stroke_pen(const DisplayDevice* device, TMCOLOR colour, unsigned char thickness, dot style) {
    if (raster.with_dotted) style = {raster.pix_draw_nb, raster.pix_cycle};
    double width = to_pixel((2 * thickness + 1) * device->ratio);
    if (is_solid(style)) return {.color = colour, .width = width};
    // The pattern counted in pixels has another length than the pen's: both end their round
    // together.
    const bool dash = style.cycle - style.lg > 4;
    return {.color = colour,
            .width = width,
            .style = dash ? PEN_DASH : PEN_DOT,
            .phase = raster.pix_dep * (dash ? 10. : 3.) / style.cycle};
}

void dess_rect(DisplayDevice* device, double x1, double y1, double x2, double y2, TMCOLOR colour,
               unsigned char thickness, dot style) {
    RPoint a{x1, y1}, b{x2, y1}, c{x2, y2}, d{x1, y2};
    strokes(device, std::array<stroke, 4>{{{a, b}, {d, c}, {a, d}, {b, c}}}, colour, thickness,
            style);
}

void dess_rect_court(DisplayDevice* device, int x1, int y1, int x2, int y2, TMCOLOR colour,
                     int style) {
    dess_rect(device, x1, y1, x2, y2, colour, 0, base_dotted_style[style]);
}

void dess_include_obj_box(DisplayDevice* device, const TMPOINT box[4], TMCOLOR colour,
                          unsigned char thickness, dot style) {
    std::array<stroke, 8> sides;
    for (int i = 0; i < 4; ++i) {
        RPoint here(box[i].x, box[i].y), next(box[(i + 1) % 4].x, box[(i + 1) % 4].y);
        sides[2 * i] = {here, {next.x, here.y}};
        sides[2 * i + 1] = {{next.x, here.y}, next};
    }
    strokes(device, sides, colour, thickness, style);
}

void fill_polygon(DisplayDevice* device, std::span<const RPoint> corners, TMCOLOR colour,
                  bool opaque) {
    if (!device->dc) return;
    // To the dot: on paper a pixel has many, and the outline is exact.
    const double density = device->dc->getDensity(), scale = device->ratio * density;
    const auto on_dot = [=](double v) { return std::floor(v * scale + 0.5) / density; };
    std::vector<RPoint> places = polygon_near(device->portRect, corners);
    for (RPoint& p : places)
        p = {on_dot(p.x - device->portRect.left), on_dot(p.y - device->portRect.top)};
    if (places.empty()) return;
    FillPolygonTMColor(*device->dc, places, colour, opaque);
    layers.offscreenhaschanged = true;
}

}  // namespace tirva
