#include "rendering/marks.h"

#include "base/numbers.h"
#include "base/palette.h"
#include "base/vectors.h"
#include "platform/graf_port.h"
#include "rendering/devices.h"
#include "rendering/fonts.h"
#include "rendering/layers_state.h"
#include "rendering/raster_state.h"

#include <array>
#include <numbers>

namespace tirva {

namespace {

// A shape is a list of steps, offsets in pixels from the mark's place. Corners are the vertices of
// one filled polygon; a ring or disc is its centre and a point on its edge.
enum step_kind : unsigned char { MOVE, LINE, CORNER, RING, DISC, NONE };
struct step {
    step_kind kind = NONE;
    signed char dx = 0, dy = 0;
};
using shape = std::array<step, 4>;

// clang-format off
constexpr shape base_motif[] = {
    {{{DISC, 0, 0}, {DISC, 0, 1}}},
    {{{CORNER, -1, -1}, {CORNER, 1, -1}, {CORNER, 1, 1}, {CORNER, -1, 1}}},
    {{{RING, 0, 0}, {RING, 0, 2}}},
    {{{MOVE, -1, -1}, {LINE, 1, 1}, {MOVE, -1, 1}, {LINE, 1, -1}}},
    {{{MOVE, 0, -1}, {LINE, 0, 1}, {MOVE, -1, 0}, {LINE, 1, 0}}},
    {{{MOVE, 0, -1}, {LINE, 0, 1}, {MOVE, -1, 0}, {LINE, 1, 0}}},
    {{{CORNER, -3, -3}, {CORNER, 3, 0}, {CORNER, -3, 3}, {CORNER, 0, 0}}},
    {{{CORNER, -6, -6}, {CORNER, 6, 0}, {CORNER, -6, 6}, {CORNER, 0, 0}}},
    {{{MOVE, 0, -1}, {LINE, 0, 1}}},
    {{{MOVE, 0, -2}, {LINE, 0, 2}}},
    {{{MOVE, 0, -3}, {LINE, 0, 4}}},
};

using pattern = unsigned char[8];
constexpr pattern lettre_x = {0x00, 0x00, 0x1A, 0x0C, 0x08, 0x0C, 0x14, 0x26};
constexpr pattern lettre_y = {0x32, 0x12, 0x0A, 0x0C, 0x0C, 0x08, 0x10, 0x20};
constexpr pattern lettre_r = {0x0C, 0x12, 0x32, 0x32, 0x3C, 0x30, 0x18, 0x0C};
// clang-format on

double epaissir(double d, int thickness) {
    return d == 0 ? 0 : d > 0 ? d + thickness : d - thickness;
}

// The colour, or white in the gaps of an open pattern.
TMCOLOR next_colour(TMCOLOR colour) {
    if (!raster.with_dotted) return colour;
    bool drawn = raster.pointille < raster.pix_draw_nb;
    raster.pointille = (raster.pointille + 1) % raster.pix_cycle;
    return drawn ? colour : BLANC;
}

void draw_pattern(DisplayDevice* device, double x, double y, TMCOLOR colour,
                  const unsigned char* rows) {
    int px = to_int((x - device->portRect.left) * device->ratio);
    int py = to_int((y - device->portRect.top) * device->ratio);
    int size = std::max(to_pixel(device->ratio), 1);
    for (int row = 0; row < 8; ++row)
        for (int column = 0; column < 8; ++column) {
            if (!(rows[row] & 0x80 >> column)) continue;
            int left = px + (column - 4) * size, top = py + (row - 4) * size;
            device->dc->fillRect({left, top, left + size, top + size}, next_colour(colour), true);
        }
}

// Without an edge, which would round the corners.
void fill_square(TMGrafPort& port, RPoint from, RPoint to, TMCOLOR colour) {
    const RPoint corners[] = {from, {to.x, from.y}, to, {from.x, to.y}};
    port.selectPen({.style = PEN_NONE});
    port.selectBrush(colour);
    port.polygon(corners);
    port.selectBrush({});
}

void draw_circle(TMGrafPort& port, RPoint centre, double radius, const TMPen& pen, bool filled) {
    port.selectPen(pen);
    port.selectBrush(filled ? pen.color : BLANC);
    port.ellipse(centre.x - radius, centre.y - radius, centre.x + radius, centre.y + radius);
    port.selectBrush({});
}

// On paper, where a unit may be a fifth of a millimetre and a figure much reduced. The middle falls
// on a dot of the device, so that equal marks are equal, and strokes grow thinner with the shape.
void draw_fine_shape(DisplayDevice* device, RPoint middle, std::array<RPoint, 4> places,
                     TMCOLOR colour, const shape& steps) {
    auto& port = *device->dc;
    const double ratio = device->ratio, density = port.getDensity();
    const auto on_dot = [=](double v) { return std::floor(v * ratio * density + 0.5) / density; };
    const double full_radius = norm(places[1] - places[0]);
    for (RPoint& p : places) p = RPoint(on_dot(middle.x), on_dot(middle.y)) + ratio * p;

    const RPoint half{0.5, 0.5};
    if (steps[0].kind == CORNER) {
        if (&steps == &base_motif[MARK_SQUARE] && places[0].y == places[1].y)
            return fill_square(port, places[0] - half, places[2] + half, colour);
        return FillPolygonTMColor(port, places, colour, true);
    }
    const TMPen pen{.color = colour, .width = std::min(ratio, 1.)};
    if (steps[0].kind == DISC && full_radius < 1.5)
        return fill_square(port, places[0] - half, places[0] + half, colour);
    if (steps[0].kind == DISC || steps[0].kind == RING)
        return draw_circle(port, places[0], ratio * full_radius, pen, steps[0].kind == DISC);
    port.selectPen(pen);
    for (int i = 0; i < 4 && steps[i].kind != NONE; i += 2)
        port.line(places[i].x, places[i].y, places[i + 1].x, places[i + 1].y);
}

void draw_shape(DisplayDevice* device, double x, double y, int angle, int thickness, TMCOLOR colour,
                const shape& steps) {
    auto& port = *device->dc;
    double scale = layers.mode_presentation ? 1.2 : 1, radians = angle * std::numbers::pi / 180;
    double c = angle ? std::cos(radians) : 1, s = angle ? std::sin(radians) : 0;
    thickness += layers.mode_presentation;
    const RPoint middle{x - device->portRect.left, y - device->portRect.top};
    std::array<RPoint, 4> offsets;
    for (int i = 0; i < 4; ++i) {
        double dx = epaissir(steps[i].dx, thickness), dy = epaissir(steps[i].dy, thickness);
        offsets[i] = {(c * dx - s * dy) * scale, (s * dx + c * dy) * scale};
    }
    if (port.getDensity() > 1) return draw_fine_shape(device, middle, offsets, colour, steps);
    std::array<TMPOINT, 4> places;
    for (int i = 0; i < 4; ++i)
        places[i] = {to_int(to_pixel(middle.x + offsets[i].x) * device->ratio),
                     to_int(to_pixel(middle.y + offsets[i].y) * device->ratio)};

    if (&steps == &base_motif[MARK_SQUARE] && angle == 0)  // points: by the thousand
        return port.fillRect({places[0].x, places[0].y, places[2].x + 1, places[2].y + 1}, colour,
                             true);
    if (steps[0].kind == CORNER) return FillPolygonTMColor(port, places, colour, true);
    if (steps[0].kind == DISC || steps[0].kind == RING) {
        double radius = to_pixel(scale * epaissir(steps[1].dy, thickness) * device->ratio);
        if (radius < 1.5) return port.setPixel(places[0].x, places[0].y, colour);
        return draw_circle(port, RPoint(places[0].x, places[0].y), radius, {.color = colour},
                           steps[0].kind == DISC);
    }
    port.selectPen({.color = colour});
    for (int i = 0; i < 4 && steps[i].kind != NONE; i += 2) {
        auto [x1, y1] = places[i];
        auto [x2, y2] = places[i + 1];
        // A level or upright line covers the pixels of both ends, an oblique one half of each.
        double ex = y1 == y2 ? 0 : 0.5 * ((x2 > x1) - (x2 < x1));
        double ey = x1 == x2 ? 0 : 0.5 * ((y2 > y1) - (y2 < y1));
        port.line(x1 - ex, y1 - ey, x2 + ex, y2 + ey);
    }
}

// Where an axis letter finds room: beside the head, away from its shaft and from the device's
// edges.
TMPOINT letter_place(const TMRECT& area, TMPOINT head, int angle) {
    // Places are numbered column by column, 4 is the head itself.
    constexpr signed char taken_by_shaft[8][3] = {{1, 4, 7}, {0, 4, 7}, {0, 4, 8}, {0, 4, 5},
                                                  {3, 4, 5}, {6, 4, 5}, {6, 4, 2}, {6, 4, 1}};
    constexpr int scroll_bar = 17, room = 8;
    std::array<bool, 9> taken = {};
    auto take = [&](int a, int b, int c) { taken[a] = taken[b] = taken[c] = true; };

    int sector = (16 * ((angle % 360 + 360) % 360) + 176) / 360;
    if (auto& shaft = taken_by_shaft[sector % 8]; sector < 16) take(shaft[0], shaft[1], shaft[2]);
    if (head.x >= area.right - scroll_bar - room)
        take(6, 7, 8), head.x -= 4;
    else if (head.x <= area.left + room)
        take(0, 1, 2), head.x += 4;
    if (head.y >= area.bottom - scroll_bar - room)
        take(2, 5, 8), head.y -= 4;
    else if (head.y <= area.top + room)
        take(0, 3, 6), head.y += 4;

    for (int place : {3, 7, 5, 1, 0, 6, 8, 2})
        if (!taken[place]) return {head.x + 12 * (place / 3 - 1), head.y + 12 * (place % 3 - 1)};
    return head;
}

}  // namespace

void DrawTMMotif(DisplayDevice* device, double x, double y, int angle, unsigned char thickness,
                 TMCOLOR colour, int shape, const unsigned char* pattern) {
    auto& area = device->portRect;
    bool inside = x >= area.left && x <= area.right && y >= area.top && y <= area.bottom;
    if (!inside || !device->dc) return;
    layers.offscreenhaschanged = true;
    if (pattern) return draw_pattern(device, x, y, colour, pattern);
    // Files may hold any number.
    if (shape < 0 || shape > MARK_BIG_DASH) shape = MARK_SQUARE;
    draw_shape(device, x, y, angle, thickness, colour, base_motif[shape]);
}

bool dess_fleche(DisplayDevice* device, double x, double y, TMCOLOR colour, char letter, int angle,
                 bool big) {
    auto& area = device->portRect;
    int px = to_pixel(x), py = to_pixel(y);
    if (px <= area.left - 2 || px > area.right || py <= area.top || py >= area.bottom - 1)
        return false;
    DrawTMMotif(device, x, y, angle, 0, colour, big ? MARK_BIG_ARROW : MARK_ARROW);

    auto* rows = letter == 'x'   ? lettre_x
                 : letter == 'y' ? lettre_y
                 : letter == 'r' ? lettre_r
                                 : nullptr;
    if (!rows) return true;
    const auto place = letter_place(area, {px, py}, angle);
    if (device->dc && device->dc->getDensity() > 1) {  // the pattern's pixels would show
        SelectFontDD(device, {.size = 12});
        DrawStringTMColorDD(device, place.x - 3, place.y + (letter == 'y' ? 2 : 4),
                            letter == 'r' ? "ρ" : std::string(1, letter), colour);
    } else {
        DrawTMMotif(device, place.x, place.y, 0, 0, colour, 0, rows);
    }
    return true;
}

}  // namespace tirva
