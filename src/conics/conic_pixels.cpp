#include "conics/conic_pixels.h"

#include "base/numbers.h"
#include "base/palette.h"
#include "base/vectors.h"
#include "conics/conic_beziers.h"
#include "conics/conics.h"
#include "conics/state.h"
#include "figure/device.h"
#include "rendering/pixels.h"

#include <cstdlib>

namespace tirva {

namespace {

// An octant of travel, counted clockwise on the screen from the x axis, has two moves: the one
// along the axis it touches and the diagonal one.
struct octant_moves {
    TMPOINT square, diagonal;
};
constexpr octant_moves moves[8] = {{{1, 0}, {1, 1}},   {{0, 1}, {1, 1}},    {{0, 1}, {-1, 1}},
                                   {{-1, 0}, {-1, 1}}, {{-1, 0}, {-1, -1}}, {{0, -1}, {-1, -1}},
                                   {{0, -1}, {1, -1}}, {{1, 0}, {1, -1}}};

int octant_of(RPoint direction) {
    int quarter = 0;
    for (; direction.x <= 0 || direction.y < 0; ++quarter) direction = {direction.y, -direction.x};
    return 2 * quarter + (direction.y >= direction.x);
}

// Relative to the arc's start, which lies on the conic and is the origin of D and E meanwhile.
double equation(double x, double y) {
    auto& c = conique;
    return x * (c.A * x + 2 * (c.B * y + c.D)) + y * (c.C * y + 2 * c.E);
}
RPoint travel(double x, double y) {
    RPoint g{conique.A * x + conique.B * y + conique.D, conique.B * x + conique.C * y + conique.E};
    return conique.tourne_a_gauche ? perpendicular(g) : -perpendicular(g);
}

// Writes what a square brush covers now and didn't before its last move.
void stamp(int half, TMPOINT move) {
    auto centre = raster.off_set;
    for (int y = -half; y <= half; ++y)
        for (int x = -half; x <= half; ++x) {
            if (std::abs(x + move.x) <= half && std::abs(y + move.y) <= half) continue;
            raster.off_set = {centre.x + x, centre.y + y};
            afficher();
        }
    raster.off_set = centre;
}

// One step of the arc. A pattern counts steps, however many pixels they write.
void write_step(int half, TMPOINT move) {
    if (!raster.with_dotted) return stamp(half, move);
    bool gap = raster.pointille >= raster.pix_draw_nb;
    raster.pointille = (raster.pointille + 1) % raster.pix_cycle;
    raster.with_dotted = 0;
    raster.cur_motif_color = gap ? BLANC : conique.couleurconique;
    stamp(half, move);
    raster.with_dotted = 1;
}

void walk(int octant, int turns) {
    constexpr int longest = 2000;  // steps in one octant
    int half = conique.epaisseur_de_conique ? 1 : 0;
    int x = 0, y = 0;
    write_step(half, {3, 3});
    for (; turns >= 0; --turns, octant += conique.tourne_a_gauche ? 1 : 7) {
        octant %= 8;
        conique.dernieroctant = turns == 0;
        int steps = getLimit(x, y, octant);
        if (steps > longest) return;
        for (auto& [square, diagonal] = moves[octant]; steps > 0; --steps) {
            double middle =
                equation(x + (square.x + diagonal.x) / 2.0, y + (square.y + diagonal.y) / 2.0);
            bool left = conique.tourne_a_gauche ? middle < 0 : middle > 0;
            auto move = left == (octant % 2 == 0) ? square : diagonal;
            x += move.x;
            y += move.y;
            raster.off_set = {raster.off_set.x + move.x, raster.off_set.y + move.y};
            write_step(half, move);
        }
    }
}

void draw_beziers(DisplayDevice* device, int octant, int turns) {
    for (int turn = 0; turn <= turns; ++turn, octant += conique.tourne_a_gauche ? 1 : 7) {
        conique.dernieroctant = turn == turns;
        PS_conique(device, octant % 8, turn == 0);
    }
}

}  // namespace

void MPconic(DisplayDevice* device, double x_start, double y_start, double x_end, double y_end) {
    auto& c = conique;
    double D = c.D, E = c.E;
    c.xs = x_start, c.ys = y_start;
    c.xe = x_end - x_start, c.ye = y_end - y_start;
    c.D += c.A * c.xs + c.B * c.ys;
    c.E += c.B * c.xs + c.C * c.ys;
    if (!c.conique_encours) checkLimit();
    c.conique_encours = 1;

    auto start = travel(0, 0), end = travel(c.xe, c.ye);
    if (norm1(start) > 0 && norm1(end) > 0 &&
        (c.conic_in_bezier ? bool(device->dc) : has_pixels(device))) {
        int first = octant_of(start), last = octant_of(end);
        int turns = (c.tourne_a_gauche ? last - first + 8 : first - last + 8) % 8;
        // An end behind the start in its own octant is reached once round the curve.
        if (turns == 0 && scal(start, {c.xe, c.ye}) <= 0) turns = 8;
        if (c.conic_in_bezier) {
            draw_beziers(device, first, turns);
        } else {
            INITIALISE(device, to_pixel(c.xs), to_pixel(c.ys), c.couleurconique);
            open_dotted(c.dottedstyle_de_conique);
            walk(first, turns);
        }
        raster.with_dotted = 0;
    }
    c.D = D, c.E = E;
}

}  // namespace tirva
