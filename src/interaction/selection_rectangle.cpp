#include "interaction/selection_rectangle.h"

#include "base/palette.h"
#include "conics/conics.h"
#include "editing/drag_state.h"
#include "editing/redraw.h"
#include "editing/selection.h"
#include "figure/codes.h"
#include "figure/geometry.h"
#include "figure/labels.h"
#include "figure/object_type.h"
#include "figure/registry.h"
#include "figure/state.h"
#include "figure/store.h"
#include "figure/tool_state.h"
#include "kinds/circles.h"
#include "platform/alerts.h"
#include "platform/codes.h"
#include "platform/commands.h"
#include "platform/state.h"
#include "platform/system.h"
#include "rendering/layers.h"
#include "rendering/layers_state.h"
#include "rendering/lines.h"
#include "rendering/pixels.h"
#include "rendering/raster_state.h"
#include "tools/designation.h"

#include <algorithm>
#include <cstdlib>

namespace tirva {
namespace {

constexpr int SMALLEST = 6;                              // pixels each way
constexpr std::uint32_t LONG_PRESS = 1000, REDRAW = 31;  // ms

void show_window_again() {
    show_anew();
}

void end_band() {
    view.select_rect_en_cours = view.band.stretched = view.band.base_points = false;
}

void select_base_points() {
    for (object* o = build.info->first; o; o = o->next)
        if (!is_built_in(o) && o->type->number == TYPE_POINT &&
            (o->parents.empty() || o->construction == &classe_ptsur))
            select_object(o, PART_WHOLE, true);
}

// With Shift a square, which keeps the corner of the press.
TMRECT stretch(TMPOINT from, TMPOINT to, bool square) {
    if (square) {
        const int side = std::max(std::abs(to.x - from.x), std::abs(to.y - from.y));
        to = {from.x + (to.x < from.x ? -side : side), from.y + (to.y < from.y ? -side : side)};
    }
    return {std::min(from.x, to.x), std::min(from.y, to.y), std::max(from.x, to.x),
            std::max(from.y, to.y)};
}

void draw_band(std::uint32_t now) {
    const TMRECT& area = view.band.area;
    if (layers.movingdisplaydevice)
        dess_rect(layers.movingdisplaydevice, area.left, area.top, area.right, area.bottom, NOIR, 0,
                  dotted_for_ants);
    layers.offscreenhaschanged = true;
    raster.pix_dep = (raster.pix_dep + 1) % dotted_for_ants.cycle;
    inverse_pointeur();
    view.band.tick = now;
}

bool holds(const TMRECT& area, const valeur& point) {
    return point.h >= area.left && point.h <= area.right && point.v >= area.top &&
           point.v <= area.bottom;
}

bool holds(const TMRECT& area, object* obj) {
    const auto& parents = obj->parents;
    switch (obj->type->number) {
        case TYPE_POINT:
            return holds(area, value_of(obj));
        case TYPE_SEGMENT:
        case TYPE_VECTOR:
        case TYPE_TRIANGLE:
        case TYPE_POLYGON:
            return std::all_of(parents.begin(), parents.end(),
                               [&](const object* p) { return holds(area, value_of(p)); });
        case TYPE_CIRCLE: {
            const valeur& centre = value_of(obj);
            const double radius = value_of(obj, 1).info.rayon;
            return centre.h - radius > area.left && centre.h + radius < area.right &&
                   centre.v - radius > area.top && centre.v + radius < area.bottom;
        }
        case TYPE_ARC:
        case TYPE_ANGLE:
            return RectInRect(getArcLimitRectangle(obj), area);
        case TYPE_CONIC:
            return shape_of_conic(obj).type == CONIC_ELLIPSE &&
                   RectInRect(getConicLimitRectangle(obj), area);
        default: {
            const TErec* te = of_text_type(obj) ? obj->text() : nullptr;
            const bool by_itself =
                !(obj->display_flags & DISPLAY_IN_TEXT) || obj->type->number == TYPE_TEXT;
            return te && by_itself &&
                   RectInRect({te->pos.h, te->pos.v, te->pos.h + te->size.width,
                               te->pos.v + te->size.height},
                              area);
        }
    }
}

// A macro takes and makes the numbers that a text shows, never its words.
void take(object* obj) {
    if (tool.current_tool != TOOL_MACRO || obj->included.empty())
        return select_object(obj, PART_WHOLE, true);
    for (const insert_object& shown : obj->included)
        select_object(obj, static_cast<unsigned short>(PART_TEXT + shown.number), true);
}

void select_inside(const TMRECT& area) {
    for (object* o = build.info->first; o; o = o->next) {
        const bool shown = o->settings.visible && o->final_number &&
                           !(o->flags & (FLAG_INFINITY | FLAG_UNDEFINED));
        const bool offered = o->type->number != TYPE_TABLE || tool.current_tool != TOOL_MACRO;
        if (!is_built_in(o) && shown && offered && holds(area, o)) take(o);
    }
}

// It stays to be seen until the next click.
void finish_band() {
    end_band();
    const TMRECT& area = view.band.area;
    select_inside(area);
    view.rect_de_selection =
        area.right - area.left >= SMALLEST && area.bottom - area.top >= SMALLEST;
    view.rect_de_selectionHG = {area.left, area.top};
    view.rect_de_selectionBD = {area.right, area.bottom};
    if (!view.rect_de_selection) show_window_again();
}

// The pointer is still where the press was.
void wait_at_press(TMPOINT where, std::uint32_t now) {
    if (!mouse.mouse_is_down) {
        end_band();
    } else if (now - view.band.tick > LONG_PRESS) {
        select_base_points();
        curseur_select(where);
        view.band.base_points = true;
    }
    if (std::exchange(view.rect_de_selection, false)) show_window_again();
}

}  // namespace

void track_select_rect(TMPOINT window_point, bool finish) {
    if (!build.info) return;
    rubber_band& band = view.band;
    const TMPOINT where = figure_point(window_point);
    const std::uint32_t now = sys->getTickCount();
    if (band.base_points) {
        if (!mouse.mouse_is_down) {
            deselect_object();
            end_band();
        } else {
            curseur_select(where);
        }
        return;
    }
    if (!view.select_rect_en_cours) {
        view.select_rect_en_cours = true;
        raster.pix_dep = 0;
        band = {.tick = now, .from = where, .to = where, .area = stretch(where, where, false)};
    }
    const int moved = std::abs(where.x - band.to.x) + std::abs(where.y - band.to.y);
    const bool waits = tool.current_tool == TOOL_POINTER || tool.current_tool == TOOL_MACRO;
    if (waits && !band.stretched && moved < 5) return wait_at_press(where, now);
    if (finish) return finish_band();
    band.stretched = true;
    if (moved) band.area = stretch(band.from, where, sys->modifierKeyDown(MOD_SHIFT));
    band.to = where;
    if (moved || now - band.tick >= REDRAW) draw_band(now);
}

}  // namespace tirva
