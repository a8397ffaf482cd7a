// Arcs and springs in progress.
#include "base/palette.h"
#include "editing/pointer_state.h"
#include "editing/springs.h"
#include "figure/codes.h"
#include "figure/geometry.h"
#include "kinds/circle_strokes.h"
#include "kinds/const_axes.h"
#include "rendering/layers_state.h"
#include "tools/preview_strokes.h"
#include "tools/previews.h"

namespace tirva {

void arc_en_cours(const valeur& p1, const valeur& p2, const valeur& p3, int mode,
                  const global_object_settings& look) {
    if (!mode || !layers.movingdisplaydevice) return;
    const RPoint a = at(p1), u = at(p2) - a, w = at(p3) - a;
    const double d = 2 * det(u, w);
    if (!(std::abs(d) > EPSILON))
        return draw_segment(a, at(p3), look.settings, look.settings.dot_style,
                            mode == 1 ? STROKE_SEGMENT : STROKE_LINE);
    const double s = scal(u, u), t = scal(w, w);
    const RPoint from_a{(s * w.y - t * u.y) / d, (t * u.x - s * w.x) / d};
    const valeur centre{a.x + from_a.x, a.y + from_a.y, {norm(from_a)}};
    if (mode == 2)
        return draw_circle(at(centre), centre.info.rayon, look.settings, look.settings.dot_style);
    dess_cercle(layers.movingdisplaydevice, &p1, &p2, &p3, &centre, look.settings.Color, BLANC,
                look.settings.thickness, look.settings.dot_style, 0);
}

// An arc needs three points. While the second isn't chosen, the direction in which the pointer left
// the first stands for it: `factice`, a place close by. Once it is chosen the arc stays as it was
// until the pointer leaves; then its end runs after the pointer in a few steps.
namespace {

constexpr int LEFT = 6, BACK = 12;  // pixels from the first or second point
constexpr int STEPS = 5;

const global_object_settings& arc_look() {
    return defaults.def_sett[SETT_ARC];
}

void show_arc(RPoint a, RPoint b, RPoint c) {
    arc_en_cours({a.x, a.y}, {b.x, b.y}, {c.x, c.y}, 1, arc_look());
}

void leave_first_point(RPoint a, RPoint to) {
    const RPoint d = to - a;
    if (!previews.demarre) {
        if (norm1(d) > BACK) return show_arc(a, at(previews.factice), to);
        previews.demarre = true;
        return;
    }
    if (norm1(d) > LEFT) {
        previews.factice = pixel(a + LEFT / norm(d) * d);
        previews.demarre = false;
    }
    draw_segment(a, to, arc_look().settings);
}

// One step of the arc's free end to the pointer, from where the arc that was fixed would go on.
void run_after(RPoint a, RPoint b, RPoint to) {
    const RPoint fixed = at(previews.factice), chord = b - fixed, middle = 0.5 * (b + fixed);
    const RPoint mirrored = a - 2 * scal(a - middle, chord) / scal(chord, chord) * chord;
    const double part = previews.transition / (STEPS + 2.);
    show_arc(a, b, part * to + (1 - part) * mirrored);
    previews.transition = (previews.transition + 1) % (STEPS + 1);
    pointer.change_cursor_string = true;
}

void leave_second_point(RPoint a, RPoint b, RPoint to) {
    const RPoint fixed = at(previews.factice);
    if (previews.demarre) previews.demarre = previews.demarre2 = false;
    if (previews.demarre2) {
        if (norm1(to - b) <= LEFT) {
            show_arc(a, fixed, b);
            return draw_segment(b, to, arc_look().settings);
        }
        previews.demarre2 = false;
        previews.transition = !is_null(b - fixed);
    }
    if (previews.transition) return run_after(a, b, to);
    show_arc(a, b, to);
}

}  // namespace

void fil_arc(TMPOINT* pointer) {
    set_default(0, at(*pointer));
    if (!chosen(0)) {
        previews.demarre = previews.demarre2 = true;
        previews.transition = 0;
        return;
    }
    const RPoint a = at(value_of(chosen(0)));
    if (!chosen(1)) return leave_first_point(a, at(*pointer));
    const RPoint b = at(value_of(chosen(1)));
    if (norm1(b - a) != 0) leave_second_point(a, b, at(*pointer));
}

void fil_spring(TMPOINT* pointer) {
    set_default(0, at(*pointer));
    if (!chosen(0)) return;
    object spring;  // as the click would attach it
    spring.parents = {build.info->constituents[0].obj};
    spring.values.resize(2);
    if (build.info_suppl_spring) spring.param = *build.info_suppl_spring;
    const_spring(&spring);
    const RPoint end = at(spring.values[0]), to = at(*pointer);
    set_default(1, end - to);
    if (layers.movingdisplaydevice)
        dess_sinusoide(layers.movingdisplaydevice, end.x, end.y, to.x, to.y, NOIR);
}

}  // namespace tirva
