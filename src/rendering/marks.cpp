#include "rendering/marks.h"

#include "base/numbers.h"
#include "base/palette.h"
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

void draw_circle(TMGrafPort& port, TMPOINT centre, double radius, TMCOLOR colour, bool filled) {
    if (radius < 1.5) return port.setPixel(centre.x, centre.y, colour);
    port.selectPen({.color = colour});
    port.selectBrush(filled ? colour : BLANC);
    port.ellipse(centre.x - radius, centre.y - radius, centre.x + radius, centre.y + radius);
    port.selectBrush({});
}

void draw_shape(DisplayDevice* device, double x, double y, int angle, int thickness, TMCOLOR colour,
                const shape& steps) {
    auto& port = *device->dc;
    double scale = layers.mode_presentation ? 1.2 : 1, radians = angle * std::numbers::pi / 180;
    double c = angle ? std::cos(radians) : 1, s = angle ? std::sin(radians) : 0;
    thickness += layers.mode_presentation;
    std::array<TMPOINT, 4> places;
    for (int i = 0; i < 4; ++i) {
        double dx = epaissir(steps[i].dx, thickness), dy = epaissir(steps[i].dy, thickness);
        int X = to_pixel(x - device->portRect.left + (c * dx - s * dy) * scale);
        int Y = to_pixel(y - device->portRect.top + (s * dx + c * dy) * scale);
        places[i] = {to_int(X * device->ratio), to_int(Y * device->ratio)};
    }

    if (&steps == &base_motif[MARK_SQUARE] && angle == 0)  // points: by the thousand
        return port.fillRect({places[0].x, places[0].y, places[2].x + 1, places[2].y + 1}, colour,
                             true);
    if (steps[0].kind == CORNER) return FillPolygonTMColor(port, places, colour, true);
    if (steps[0].kind == DISC || steps[0].kind == RING) {
        double radius = to_pixel(scale * epaissir(steps[1].dy, thickness) * device->ratio);
        return draw_circle(port, places[0], radius, colour, steps[0].kind == DISC);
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
        DrawStringTMColorDD(device, place.x - 3, place.y + (letter == 'y' ? 2 : 4), {&letter, 1},
                            colour);
    } else {
        DrawTMMotif(device, place.x, place.y, 0, 0, colour, 0, rows);
    }
    return true;
}

}  // namespace tirva
