#include "kinds/circle_strokes.h"

#include "base/numbers.h"
#include "base/palette.h"
#include "figure/geometry.h"
#include "kinds/circles.h"
#include "platform/graf_port.h"
#include "rendering/devices.h"
#include "rendering/layers_state.h"
#include "rendering/lines.h"
#include "rendering/pixels.h"

#include <algorithm>
#include <numbers>
#include <vector>

namespace tirva {

namespace {

using std::numbers::pi;

// Larger circles are drawn as polylines of what is visible: pens lose their precision on curves
// that large, and the pixel tracer its range.
constexpr double LARGEST_PEN_RADIUS = 1000;  // device pixels
constexpr double LARGEST_TRACED_RADIUS = 32000;
constexpr double FLATNESS = 0.05;  // how far a chord may stray from the circle, pixels

struct arc_stroke {
    RPoint centre;
    double radius = 0;
    arc_piece run{-pi / 2, 3 * pi / 2};  // a whole circle starts at its top
    bool whole = true;

    RPoint at(double a) const { return centre + radius * RPoint{std::cos(a), std::sin(a)}; }
};

arc_stroke arc_of(const valeur* c1, const valeur* c2, const valeur* c3, const valeur* c4) {
    const valeur cells[] = {*c1, *c2, *c3, *c4};
    const RPoint centre = at(*c4);
    const double sweep = arc_sweep(cells);
    const double from = angle(at(sweep < 0 ? *c3 : *c1) - centre);
    return {centre, c4->info.rayon, {from, from + std::abs(sweep)}, false};
}

struct box {
    double left, top, right, bottom;

    box(const TMRECT& area, double margin)
        : left(area.left - margin),
          top(area.top - margin),
          right(area.right + margin),
          bottom(area.bottom + margin) {}
    bool holds(RPoint p) const {
        return p.x >= left && p.x <= right && p.y >= top && p.y <= bottom;
    }
};

std::vector<arc_piece> visible(const DisplayDevice* device, const arc_stroke& arc, double margin) {
    auto pieces = visible_pieces(arc.centre, arc.radius, arc.run, device->portRect, margin);
    // A whole circle has no ends: what is seen on both sides of its start is one piece.
    if (arc.whole && pieces.size() > 1 && pieces.front().from == arc.run.from &&
        pieces.back().to == arc.run.to) {
        pieces.back().to = pieces.front().to + 2 * pi;
        pieces.erase(pieces.begin());
    }
    return pieces;
}

// Appends the corners of a polyline along a piece; scale is device pixels for a figure unit.
void sample(const arc_stroke& arc, arc_piece run, double scale, std::vector<RPoint>& out) {
    const double step = std::sqrt(8 * FLATNESS / std::max(arc.radius * scale, 1.));
    const int count = std::max(to_int(std::ceil((run.to - run.from) / step)), 1);
    for (int i = 0; i <= count; i++)
        out.push_back(arc.at(run.from + (run.to - run.from) * i / count));
}

// What a device shows of the region between an arc and its chord. Disc, chord and device are
// convex, so the corners go round in the order of their directions from a place inside.
std::vector<RPoint> visible_region(const DisplayDevice* device, const arc_stroke& arc) {
    const box area(device->portRect, 1);
    std::vector<RPoint> corners;
    const auto pieces = visible(device, arc, 1);
    for (arc_piece run : pieces) sample(arc, run, device->ratio, corners);
    if (pieces.size() == 1 && pieces[0].from == arc.run.from && pieces[0].to == arc.run.to)
        return corners;

    const RPoint a = arc.at(arc.run.from), chord = arc.at(arc.run.to) - a;
    const double side = det(chord, arc.at((arc.run.from + arc.run.to) / 2) - a);
    const RPoint frame[] = {{area.left, area.top},
                            {area.right, area.top},
                            {area.right, area.bottom},
                            {area.left, area.bottom}};
    for (int i = 0; i < 4; i++) {
        const RPoint p = frame[i], edge = frame[(i + 1) % 4] - p;
        if (norm(p - arc.centre) <= arc.radius && (arc.whole || det(chord, p - a) * side >= 0))
            corners.push_back(p);
        // Where the chord leaves the device.
        const double d = det(chord, edge);
        if (arc.whole || d == 0) continue;
        const double along_chord = det(p - a, edge) / d, along_edge = det(p - a, chord) / d;
        if (along_chord >= 0 && along_chord <= 1 && along_edge >= 0 && along_edge <= 1)
            corners.push_back(a + along_chord * chord);
    }
    RPoint inside;
    for (RPoint p : corners) inside = inside + p / double(corners.size());
    std::ranges::sort(corners, {}, [&](RPoint p) { return angle(p - inside); });
    return corners;
}

// ---- Pens

void pen_outline(DisplayDevice* device, const arc_stroke& arc, TMCOLOR colour,
                 unsigned char thickness, dot style) {
    TMGrafPort& port = *device->dc;
    const double scale = device->ratio, radius = arc.radius * scale;
    auto place = [&](RPoint p) {
        return RPoint{(p.x - device->portRect.left) * scale, (p.y - device->portRect.top) * scale};
    };
    const TMPen pen = stroke_pen(device, colour, thickness, style);
    if (radius <= LARGEST_PEN_RADIUS) {
        const auto [x, y] = place(arc.centre);
        port.selectPen(pen);
        port.selectBrush({});
        return port.arc(x, y, radius, -arc.run.to, -arc.run.from);
    }
    std::vector<RPoint> line;
    for (arc_piece run : visible(device, arc, thickness + 2)) {
        line.clear();
        sample(arc, run, scale, line);
        std::ranges::transform(line, line.begin(), place);
        TMPen shifted = pen;  // the pattern runs on along what can't be seen
        shifted.phase += (run.from - arc.run.from) * radius;
        port.selectPen(shifted);
        port.polyline(line);
    }
}

void pen_disc(DisplayDevice* device, const arc_stroke& circle, TMCOLOR colour, bool opaque) {
    const double radius = circle.radius * device->ratio;
    if (radius > LARGEST_PEN_RADIUS)
        return fill_polygon(device, visible_region(device, circle), colour, opaque);
    TMGrafPort& port = *device->dc;
    const double x = (circle.centre.x - device->portRect.left) * device->ratio;
    const double y = (circle.centre.y - device->portRect.top) * device->ratio;
    const auto mode = port.setROP2(opaque ? blending::copy : blending::multiply);
    port.selectPen({.style = PEN_NONE});
    port.selectBrush(colour);
    port.ellipse(x - radius, y - radius, x + radius, y + radius);
    port.setROP2(mode);
}

// ---- Pixels
// Each half of the circle is walked from its top to its bottom, x away from the centre's upright
// line and y upwards. Rows that show both halves are walked on both at once, so that a fill runs
// between them.

enum side { RIGHT, LEFT, BOTH };

struct stretch {
    TMPOINT from, to;
};

bool same(TMPOINT a, TMPOINT b) {
    return a.x == b.x && a.y == b.y;
}
bool before(TMPOINT a, TMPOINT b) {
    return a.y > b.y || (a.y == b.y && (a.y > 0 ? a.x < b.x : a.x > b.x));
}

// The visible stretches of one half, from top to bottom.
std::vector<stretch> half(const arc_stroke& arc, const std::vector<arc_piece>& pieces, side which) {
    std::vector<stretch> out;
    auto place = [&](double a) {
        return TMPOINT{to_pixel(arc.radius * std::abs(std::cos(a))),
                       to_pixel(-arc.radius * std::sin(a))};
    };
    for (arc_piece run : pieces)
        for (int turn = -1; turn < 3; turn++) {
            const double top = (2 * turn - 0.5) * pi + (which == LEFT ? -pi : 0);
            const double from = std::max(run.from, top), to = std::min(run.to, top + pi);
            if (from >= to) continue;
            out.push_back(which == LEFT ? stretch{place(to), place(from)}
                                        : stretch{place(from), place(to)});
        }
    std::ranges::sort(out, before, &stretch::from);
    return out;
}

struct steppers {
    void (*outwards)(), (*inwards)();
};
constexpr steppers step_on[] = {{AVANCEDROITE, AVANCEGAUCHE},  // by side
                                {AVANCEGAUCHE_gauche, AVANCEDROITE_gauche},
                                {AVANCEDROITE_two, AVANCEGAUCHE_two}};

// Walks down a stretch, octant by octant. The decision d is above 0 outside the circle. A tie
// counts as outside in octants 1 and 3 but as inside in 2 and 4, which makes some small circles
// lopsided: pixel devices reproduce the pictures that figures have always had.
class tracer {
public:
    tracer(double radius, stretch run, side which)
        : radius(radius),
          x(run.from.x),
          y(run.from.y),
          end(run.to),
          step(step_on[which]),
          level(affich_tab[3 * which + (thick() ? 2 : 0)]),
          steep(affich_tab[3 * which + (thick() ? 1 : 0)]) {}

    void walk() {
        const int first = x < y ? 1 : y > 0 ? 2 : -y < x ? 3 : x > 0 ? 4 : 5;
        if (first == 5) return;
        constexpr RPoint ahead[] = {{1, -0.5}, {0.5, -1}, {-0.5, -1}, {-1, -0.5}};
        const RPoint p = RPoint{double(x), double(y)} + ahead[first - 1];
        d = std::int64_t(std::floor(p.x * p.x + p.y * p.y - radius * radius + 0.5));
        if (first == 1 && !octant_1()) return;
        if (first <= 2 && !octant_2()) return;
        if (first <= 3 && !octant_3()) return;
        octant_4();
    }

private:
    static bool thick() { return raster.thickness_for_afficher > 0; }

    void move_on(pixel_writer write, bool down, void (*aside)()) {
        write();
        if (down) AVANCEBAS_two();
        if (aside) aside();
    }

    // Each answers false when the stretch ends in it.
    bool octant_1() {
        for (; y > x; x++) {
            if (y < end.y || (y == end.y && x > end.x)) return false;
            const bool down = d >= 0;
            d += down ? 2 * (x - y) + 5 : 2 * x + 3;
            move_on(level, down, step.outwards);
            y -= down;
        }
        d -= x + y;
        level();
        return true;
    }
    bool octant_2() {
        for (; y > 0; y--) {
            if (y < end.y) return false;
            const bool out = d <= 0;
            d += out ? 2 * (x - y) + 5 : 3 - 2 * y;
            move_on(steep, true, out ? step.outwards : nullptr);
            x += out;
        }
        d -= 2 * x;
        return true;
    }
    bool octant_3() {
        for (; y > -x; y--) {
            if (y < end.y) return false;
            const bool in = d >= 0;
            d += in ? 5 - 2 * (x + y) : 3 - 2 * y;
            move_on(steep, true, in ? step.inwards : nullptr);
            x -= in;
        }
        d -= x - y;
        steep();
        return true;
    }
    void octant_4() {
        for (; x >= end.x; x--) {
            const bool down = d <= 0;
            d += down ? 5 - 2 * (x + y) : 3 - 2 * x;
            move_on(level, down, step.inwards);
            y -= down;
        }
    }

    const double radius;
    int x, y;
    const TMPOINT end;
    const steppers step;
    const pixel_writer level, steep;  // where x changes faster than y, and where y does
    std::int64_t d = 0;
};

void trace(DisplayDevice* device, const arc_stroke& arc, stretch run, side which) {
    INITIALISE_cercle(device, arc.centre.x, arc.centre.y, run.from.x, run.from.y, which);
    tracer(arc.radius, run, which).walk();
}

void trace_halves(DisplayDevice* device, const arc_stroke& arc, std::vector<stretch> right,
                  std::vector<stretch> left) {
    if (raster.with_dotted) raster.pointille_cer = raster.pointille;
    auto r = right.begin(), l = left.begin();
    auto walked = [](auto& run, TMPOINT to) {  // what is left of a stretch
        if (same(run->to, to))
            ++run;
        else
            run->from = to;
    };
    while (r != right.end() || l != left.end()) {
        if (l == left.end()) {
            trace(device, arc, *r++, RIGHT);
        } else if (r == right.end()) {
            trace(device, arc, *l++, LEFT);
        } else if (same(r->from, l->from)) {
            const TMPOINT from = r->from, to = before(l->to, r->to) ? l->to : r->to;
            trace(device, arc, {from, to}, BOTH);
            walked(r, to);
            walked(l, to);
        } else {
            const bool right_first = before(r->from, l->from);
            auto &first = right_first ? r : l, &second = right_first ? l : r;
            const TMPOINT to = before(second->from, first->to) ? second->from : first->to;
            trace(device, arc, {first->from, to}, right_first ? RIGHT : LEFT);
            walked(first, to);
        }
    }
}

// Fills the rows in which the circle covers the whole width of the device.
void fill_full_rows(DisplayDevice* device, const arc_stroke& arc, TMCOLOR fill, bool opaque) {
    const TMRECT& area = device->portRect;
    const double width = std::max(arc.centre.x - area.left, area.right - arc.centre.x);
    if (width >= arc.radius) return;
    const double height = std::sqrt((arc.radius - width) * (arc.radius + width));
    const int top = to_pixel(std::max<double>(area.top, arc.centre.y - height));
    const int bottom = to_pixel(std::min<double>(area.bottom, arc.centre.y + height));
    if (top < bottom) FillRectTMColorDD(device, {area.left, top, area.right, bottom}, fill, opaque);
}

void pixel_pass(DisplayDevice* device, const arc_stroke& arc, TMCOLOR colour, TMCOLOR fill,
                int thickness, dot style, bool opaque) {
    thickness += layers.mode_presentation;
    const auto pieces = visible(device, arc, thickness + 1);
    if (arc.radius > LARGEST_TRACED_RADIUS) {
        std::vector<RPoint> line;
        for (arc_piece run : pieces) {
            line.clear();
            sample(arc, run, 1, line);
            for (std::size_t i = 1; i < line.size(); i++)
                dess_droite(device, line[i - 1].x, line[i - 1].y, line[i].x, line[i].y, colour,
                            thickness, style, STROKE_SEGMENT);
        }
        return;
    }
    const auto right = half(arc, pieces, RIGHT), left = half(arc, pieces, LEFT);
    if (fill != BLANC || opaque) {
        const bool dotted = raster.with_dotted;
        const dot pattern{raster.pix_draw_nb, raster.pix_cycle};
        raster.with_dotted = 0;
        raster.couleur_arc = fill;
        raster.fill_circle = true;
        raster.opaque_circle = opaque;
        fill_full_rows(device, arc, fill, opaque);
        trace_halves(device, arc, right, left);
        raster.fill_circle = raster.opaque_circle = false;
        if (dotted) open_dotted(pattern);
    }
    raster.couleur_arc = colour;
    raster.thickness_for_afficher = thickness;
    open_dotted(style);
    trace_halves(device, arc, right, left);
}

void pass(DisplayDevice* device, const arc_stroke& arc, TMCOLOR colour, TMCOLOR fill,
          unsigned char thickness, dot style, bool opaque) {
    const bool filled = fill != BLANC || opaque;
    if (has_pixels(device)) {
        pixel_pass(device, arc, colour, fill, thickness, style, opaque);
    } else if (device->dc) {
        if (filled && arc.whole) pen_disc(device, arc, fill, opaque);
        pen_outline(device, arc, colour, thickness, style);
    }
    layers.offscreenhaschanged = true;
    raster.with_dotted = 0;
}

}  // namespace

std::vector<arc_piece> visible_pieces(RPoint centre, double r, arc_piece part, const TMRECT& area,
                                      double margin) {
    const box shown(area, margin);
    const auto [cx, cy] = centre;
    auto at = [&](double a) { return centre + r * RPoint{std::cos(a), std::sin(a)}; };
    // Where it enters or leaves.
    std::vector<double> cuts{part.from, part.to};
    auto cut = [&](double dx, double dy) {
        const double a = part.from + positive_turn(std::atan2(dy, dx) - part.from);
        if (a < part.to) cuts.push_back(a);
    };
    for (double dx : {shown.left - cx, shown.right - cx})
        if (std::abs(dx) < r)
            for (int side : {-1, 1}) cut(dx, side * std::sqrt((r - dx) * (r + dx)));
    for (double dy : {shown.top - cy, shown.bottom - cy})
        if (std::abs(dy) < r)
            for (int side : {-1, 1}) cut(side * std::sqrt((r - dy) * (r + dy)), dy);
    std::ranges::sort(cuts);

    std::vector<arc_piece> pieces;
    for (std::size_t i = 1; i < cuts.size(); i++) {
        if (!shown.holds(at((cuts[i - 1] + cuts[i]) / 2))) continue;
        if (!pieces.empty() && pieces.back().to == cuts[i - 1])
            pieces.back().to = cuts[i];
        else
            pieces.push_back({cuts[i - 1], cuts[i]});
    }
    return pieces;
}

void dess_cercle(DisplayDevice* device, const valeur* c1, const valeur* c2, const valeur* c3,
                 const valeur* c4, TMCOLOR colour, TMCOLOR fill, unsigned char thickness, dot style,
                 unsigned char flags) {
    const arc_stroke arc =
        flags & CIRCLE_WHOLE ? arc_stroke{at(*c1), c2->info.rayon} : arc_of(c1, c2, c3, c4);
    if (!std::isfinite(norm1(arc.centre) + arc.radius + arc.run.to)) return;
    if (raster.marching_ants) {
        raster.with_dotted = 0;
        pass(device, arc, BLANC, BLANC, thickness, base_dotted_style[0], false);
        style = dotted_for_ants;
    }
    pass(device, arc, colour, fill, thickness, style, flags & CIRCLE_OPAQUE);
}

void fill_arc(DisplayDevice* device, const valeur* c1, const valeur* c2, const valeur* c3,
              const valeur* c4, TMCOLOR colour, bool opaque) {
    arc_stroke arc = arc_of(c1, c2, c3, c4);
    arc.radius -= 0.2;  // stays under the outline
    if (!(arc.radius > 0) || !std::isfinite(norm1(arc.centre) + arc.radius + arc.run.to)) return;
    const auto corners = visible_region(device, arc);
    if (corners.size() > 2) fill_polygon(device, corners, colour, opaque);
}

}  // namespace tirva
