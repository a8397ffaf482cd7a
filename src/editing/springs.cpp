#include "editing/springs.h"

#include "base/palette.h"
#include "editing/drag_state.h"
#include "editing/pointer_state.h"
#include "editing/selection.h"
#include "editing/undo.h"
#include "figure/codes.h"
#include "figure/compute.h"
#include "figure/geometry.h"
#include "figure/hit_state.h"
#include "figure/object_type.h"
#include "figure/state.h"
#include "kinds/lines.h"
#include "kinds/points.h"
#include "platform/application.h"
#include "platform/codes.h"
#include "platform/commands.h"
#include "platform/figure_view.h"
#include "platform/messages.h"
#include "platform/system.h"
#include "rendering/layers.h"
#include "rendering/layers_state.h"
#include "rendering/lines.h"

namespace tirva {

void dess_sinusoide(DisplayDevice* device, double x1, double y1, double x2, double y2,
                    TMCOLOR colour) {
    constexpr int peaks = 20;  // ten waves, three pixels to each side
    const RPoint from{x1, y1}, d = RPoint{x2, y2} - from;
    if (is_null(d)) return;
    const RPoint aside = 3 / norm(d) * perpendicular(d);
    RPoint last = from;
    for (int i = 0; i <= peaks; ++i) {
        const RPoint next =
            i == peaks ? from + d : from + (i + 0.5) / peaks * d + (i % 2 ? -1 : 1) * aside;
        dess_droite(device, last.x, last.y, next.x, next.y, colour, 0, {1, 1}, STROKE_SEGMENT);
        last = next;
    }
}

void follow_number(object* spring) {
    if (!spring->parents.empty() && is_type(spring->parents[0], TYPE_NUMBER)) const_obj(spring);
}

void DrawTMSpring(DisplayDevice* device, object* spring) {
    follow_number(spring);
    const RPoint end = at(value_of(spring)), other = end - at(value_of(spring, 1));
    dess_sinusoide(device, end.x, end.y, other.x, other.y, get_color_of(spring));
}

int dist_spring(object* spring, TMPOINT where) {
    hit.which_part = PART_WHOLE;
    if (spring->flags & (FLAG_INFINITY | FLAG_UNDEFINED)) return 0;
    const valeur end = value_of(spring);
    valeur other = end;
    put(other, at(end) - at(value_of(spring, 1)));
    if (dist_pt(end, where) || dist_pt(other, where)) return 1;
    return scal(at(end) - at(where), at(other) - at(where)) <= 0 && dist_pt_pt(end, other, where);
}

// Springs of animations.

namespace {

constexpr int SHORTEST = 3;  // pixels; what is pulled no further is no spring
constexpr double RELEASE_MS = 250;

void draw_spring(DisplayDevice* device, TMPOINT from, RPoint to) {
    dess_sinusoide(device, from.x, from.y, to.x, to.y, NOIR);
}

void release(TMPOINT from, TMPOINT to) {
    if (norm1(at(to) - at(from)) > SHORTEST) springs.released.push_back({from, to});
    springs.released_at = sys->getTickCount();
}

}  // namespace

void redessine_tout_les_ressorts() {
    for (const animation& a : drag.objmove)
        draw_spring(layers.staticdisplaydevice, a.start, at(a.end));
}

void release_spring(TMPOINT from, TMPOINT to) {
    springs.released.clear();
    release(from, to);
}

void release_all_springs() {
    springs.released.clear();
    for (const animation& a : drag.objmove) release(a.start, a.end);
}

void draw_released_springs() {
    if (springs.released.empty() || !layers.movingdisplaydevice) return;
    const double part = (sys->getTickCount() - springs.released_at) / RELEASE_MS;
    if (part >= 1) return springs.released.clear();
    // Ever faster, and half its length beyond the place where it was pulled from.
    for (auto [from, to] : springs.released)
        draw_spring(layers.movingdisplaydevice, from,
                    at(to) - 1.5 * part * part * (at(to) - at(from)));
}

}  // namespace tirva
