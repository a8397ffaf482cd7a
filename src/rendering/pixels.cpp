#include "rendering/pixels.h"

#include "base/numbers.h"
#include "base/palette.h"
#include "figure/device.h"
#include "rendering/layers_state.h"

namespace tirva {

namespace {

// Null outside the bitmap.
TMCOLOR* pixel_at(TMPOINT p) {
    auto* map = raster.target;
    bool inside = map && p.x >= 0 && p.x < map->width && p.y >= 0 && p.y < map->height;
    return inside ? &map->bits[std::size_t(p.y) * map->width + p.x] : nullptr;
}

void aim_at(DisplayDevice* device) {
    layers.offscreenhaschanged = true;
    raster.target = device->bm.get();
}

// 2t + 1 pixels across the stroke, all in the same phase of the pattern.
void run(void (*write)(), TMPOINT& position, int& phase, int dx, int dy) {
    auto centre = position;
    int before = phase;
    write();
    int after = phase;
    for (int i = 1; i <= raster.thickness_for_afficher; ++i)
        for (int side : {i, -i}) {
            position = {centre.x + side * dx, centre.y + side * dy};
            phase = before;
            write();
        }
    position = centre;
    phase = after;
}

// A pixel of a circle at the left-hand position.
void afficher_gauche() {
    auto* pixel = pixel_at(raster.off_set_cer);
    if (!pixel) return;
    bool gap = raster.with_dotted && raster.pointille_cer >= raster.pix_draw_nb;
    *pixel = gap ? BLANC : raster.cur_motif_color;
    if (raster.with_dotted && --raster.pointille_cer < 0)
        raster.pointille_cer = raster.pix_cycle - 1;
}

void run_right(int dx, int dy) {
    run(afficher, raster.off_set, raster.pointille, dx, dy);
}
void run_left(int dx, int dy) {
    run(afficher_gauche, raster.off_set_cer, raster.pointille_cer, dx, dy);
}

// A writer of circles: sides 1 right, 2 left, 3 both. Nothing while the circle is being filled.
template <int sides, int dx, int dy>
void circle_writer() {
    if (raster.fill_circle) return;
    bool thin = dx == 0 && dy == 0;
    if (sides & 1) thin ? afficher() : run_right(dx, dy);
    if (sides & 2) thin ? afficher_gauche() : run_left(dx, dy);
}

// The pixels between the two positions, and always the one right of the left-hand one.
void fill_line() {
    auto [x, y] = raster.off_set_cer;
    if (x >= raster.off_set.x) return;
    do {
        if (auto* pixel = pixel_at({++x, y}))
            *pixel =
                raster.opaque_circle ? raster.cur_motif_color : *pixel & raster.cur_motif_color;
    } while (x + 1 < raster.off_set.x);
}

}  // namespace

bool has_pixels(const DisplayDevice* device) {
    return device->bm && device->ratio == 1;
}

void open_dotted(dot style) {
    if (raster.with_dotted) return;
    if (is_solid(style)) {
        raster.pix_draw_nb = raster.pix_cycle = 1;
        return;
    }
    raster.with_dotted = 1;
    raster.pix_draw_nb = style.lg;
    raster.pix_cycle = style.cycle;
    raster.pointille = raster.pix_dep % style.cycle;
    raster.pointille_cer = style.cycle - 1 - raster.pointille;
}

void INITIALISE(DisplayDevice* device, int x, int y, TMCOLOR colour) {
    if (!device->bm) return;
    aim_at(device);
    raster.off_set = {x - device->portRect.left, y - device->portRect.top};
    raster.cur_motif_color = colour;
}

void INITIALISE_cercle(DisplayDevice* device, double cx, double cy, int dx, int dy, int side) {
    if (!device->bm) return;
    aim_at(device);
    auto& area = device->portRect;
    int row = to_pixel(cy - area.top - dy);
    raster.off_set_cer = {side == 0 ? -1 : to_pixel(cx - area.left - dx), row};
    raster.off_set = {side == 1 ? area.right - area.left : to_pixel(cx - area.left + dx), row};
    raster.cur_motif_color = raster.couleur_arc;
}

void afficher() {
    auto* pixel = pixel_at(raster.off_set);
    if (!pixel) return;
    bool gap = raster.with_dotted && raster.pointille >= raster.pix_draw_nb;
    *pixel = gap ? BLANC : raster.cur_motif_color;
    if (raster.with_dotted) raster.pointille = (raster.pointille + 1) % raster.pix_cycle;
}

void afficher_pate_horizontal() {
    run_right(1, 0);
}
void afficher_pate_vertical() {
    run_right(0, 1);
}

const pixel_writer affich_tab[9] = {
    circle_writer<1, 0, 0>, circle_writer<1, 1, 0>, circle_writer<1, 0, 1>,
    circle_writer<2, 0, 0>, circle_writer<2, 1, 0>, circle_writer<2, 0, 1>,
    circle_writer<3, 0, 0>, circle_writer<3, 1, 0>, circle_writer<3, 0, 1>,
};

void AVANCEBAS_two() {
    if (raster.fill_circle) fill_line();
    ++raster.off_set.y;
    ++raster.off_set_cer.y;
}

}  // namespace tirva
