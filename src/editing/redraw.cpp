#include "editing/redraw.h"

#include "base/meanwhile.h"
#include "base/palette.h"
#include "base/screen.h"
#include "base/vectors.h"
#include "editing/description.h"
#include "editing/springs.h"
#include "editing/traces.h"
#include "figure/codes.h"
#include "figure/labels.h"
#include "figure/macro_state.h"
#include "figure/object_type.h"
#include "figure/registry.h"
#include "figure/state.h"
#include "figure/store.h"
#include "figure/tool_state.h"
#include "kinds/axes.h"
#include "kinds/lines.h"
#include "kinds/points.h"
#include "platform/commands.h"
#include "platform/figure_view.h"
#include "platform/graf_port.h"
#include "platform/system.h"
#include "rendering/codes.h"
#include "rendering/devices.h"
#include "rendering/drawing_time.h"
#include "rendering/images.h"
#include "rendering/layers.h"
#include "rendering/layers_state.h"
#include "rendering/lines.h"
#include "rendering/marks.h"
#include "rendering/pixels.h"
#include "texts/codes.h"
#include "texts/drawing.h"
#include "texts/state.h"
#include "texts/text_view.h"

#include <cmath>
#include <type_traits>
#include <utility>

namespace tirva {

namespace {

bool exists_in_drawings(const object* obj) {
    if (obj->flags & FLAG_UNDEFINED && !are_folded_axes(obj)) return false;
    if (obj->flags & FLAG_INFINITY) return false;
    return obj->final_number || (macros.en_replay_const && can_be_shown_replay(obj));
}

// The colour of a hidden text's box. Frames have the colour of the ground as a rule.
TMCOLOR seen_color_of(const object* text) {
    const TMCOLOR ground = build.info->background_color;
    for (TMCOLOR color : {get_color_of(text), text->text()->style.color, NOIR})
        if (!close_color(color, ground)) return color;
    return BLANC;
}

// A hidden object as the show/hide tool offers it: without image and fill.
void draw_hidden(DisplayDevice* device, object* obj) {
    if (obj->type->number == TYPE_POINT) {
        device->dc->allowsAntialiasing(false);
        DrawTMMotif(device, obj->values[0].h, obj->values[0].v, 0, obj->settings.thickness,
                    get_color_of(obj), obj->settings.graph_type);
        device->dc->allowsAntialiasing(true);
    } else if (TErec* te = obj->text(); te && of_text_type(obj)) {
        dess_rect(device, te->pos.h, te->pos.v, te->pos.h + te->size.width,
                  te->pos.v + te->size.height, seen_color_of(obj), 0, dotted_for_hide);
    } else {
        const dot own = std::exchange(obj->settings.dot_style, dotted_for_hide);
        const auto image = std::exchange(obj->image, nullptr);
        const bool fills = std::exchange(raster.draw_fill_object, false);
        raster.pix_dep = 0;
        obj->type->draw(device, obj);
        obj->settings.dot_style = own;
        obj->image = image;
        raster.draw_fill_object = fills;
    }
}

bool is_plain_point(const object* obj) {
    return obj->type->number == TYPE_POINT && !obj->image;
}

bool is_seen_point(const object* obj) {
    return is_plain_point(obj) && obj->settings.visible && obj->final_number &&
           !(obj->flags & (FLAG_UNDEFINED | FLAG_INFINITY));
}

}  // namespace

void DrawTMObjet(DisplayDevice* device, object* obj) {
    if (!device && windows.FrontHwnd) device = windows.FrontHwnd->getDisplayDevice();
    if (!device || !obj || !exists_in_drawings(obj)) return;
    if (drawing_time::is_up()) {
        if (obj->settings.visible) settle_line_ends(obj);
        return;
    }

    bool show_hide_tool =
        tool.current_tool == TOOL_ATTRIBUTE && tool.current_graph_tool == ATTR_HIDE_SHOW;
    bool grid = obj->type->number == TYPE_GRID;
    if (!obj->settings.visible && (show_hide_tool || !grid)) {
        // The two first objects are the figure's own and never show.
        if (!show_hide_tool || is_built_in(obj)) return;
        draw_hidden(device, obj);
    } else {
        if (!raster.marching_ants) raster.pix_dep = 0;
        if (obj->construction != &classe_spring || build.default_const == &classe_spring) {
            obj->type->draw(device, obj);
            if (!(obj->flags & FLAG_UNDEFINED)) DrawTMLabel(device, obj);
        }
    }
    if (tool.current_tool == TOOL_FIX && obj->settings.sticky) DrawTMPunaise(device, obj);
}

std::array<TMPOINT, 5> InitDisplayTriangle(TMFigureView* window) {
    static constexpr std::array<TMPOINT, 5> triangle{{{0, 0}, {7, 7}, {14, 0}, {0, 0}, {0, 0}}};
    static constexpr std::array<TMPOINT, 5> square{{{0, 0}, {0, 10}, {10, 10}, {10, 0}, {0, 0}}};
    auto corners = windows.WSpring && window == windows.FrontHwnd ? square : triangle;
    for (TMPOINT& corner : corners) corner.y += window->bounds().bottom - 10;
    return corners;
}

void DisplayTRiangle(TMFigureView* window, TMGrafPort& port) {
    if (replay_is_offered(window->info()) || windows.WSpring)
        FillPolygonTMColor(port, InitDisplayTriangle(window), 0x202020, true);
}

void show_anew() {
    if (windows.FrontHwnd) windows.FrontHwnd->InvalidateRect(nullptr);
}

void redraw_list_only() {
    if (!build.info || !layers.movingdisplaydevice) return;
    layers.offscreenhaschanged = true;
    draw_all_object(layers.movingdisplaydevice, LAYER_MOVING);
    draw_released_springs();
    inverse_pointeur();
    update_figure_description(windows.FrontHwnd);
}

bool replay_is_offered(const tirva_win_info* figure) {
    return figure && figure->last && !is_built_in(figure->last);
}

bool can_be_shown_replay(const object* obj) {
    if (obj->construction == &classe_intersection) return false;
    if (!obj->settings.visible && tool.current_graph_tool != ATTR_HIDE_SHOW) return false;
    return obj->final_number || (macros.show_macrosteps && steps_are_open(obj));
}

std::vector<drawn_object> drawing_order(int layer) {
    // Points lie over everything else, opaque objects over transparent ones.
    std::vector<drawn_object> order, opaque, resting, points;
    const object* first = nullptr;
    for (auto* obj = build.info->first; obj; obj = obj->next) {
        if (!draw_it(obj, layer)) continue;
        if (!first) first = obj;
        // What moves would cover the points of the layer below that it is built on.
        if (layer == LAYER_MOVING)
            for (object* parent : obj->parents)
                if (parent && parent->index < first->index && is_seen_point(parent))
                    resting.push_back({.obj = parent, .resting = true});
        (is_plain_point(obj) ? points : obj->settings.opaque ? opaque : order).push_back({obj});
    }
    for (auto* later : {&opaque, &resting, &points})
        order.insert(order.end(), later->begin(), later->end());
    return order;
}

void draw(DisplayDevice* device, const drawn_object& drawn) {
    (drawn.resting ? drawn.obj->type->draw : DrawTMObjet)(device, drawn.obj);
}

void draw_all_object(DisplayDevice* device, int layer) {
    if (!build.info || !build.info->first) return;
    const drawing_time time;
    for (const drawn_object& drawn : drawing_order(layer)) draw(device, drawn);
}

void settle_ends_and_frames() {
    for (object* obj = build.info ? build.info->first : nullptr; obj; obj = obj->next) {
        if (!exists_in_drawings(obj) || !obj->settings.visible) continue;
        settle_line_ends(obj);
        refreshAllNeededDatas(obj);
    }
}

void draw_plain(DisplayDevice* device, object* obj) {
    const meanwhile no_image(obj->image, nullptr);
    const meanwhile thin(obj->settings.thickness, 0);
    DrawTMObjet(device, obj);
}

void draw_clean_figure(DisplayDevice* device) {
    const meanwhile no_tool(tool.current_tool, TOOL_POINTER);
    const meanwhile no_construction(build.default_const, nullptr);
    const meanwhile no_active_text(build.info->active_text, nullptr);
    const meanwhile whole_table(textedit.part_of_table_to_draw, TABLE_ALL);
    draw_clean_ground(device);
    draw_all_object(device, LAYER_ALL);
}

void update_offscreen(bool objects) {
    auto* layer = layers.staticdisplaydevice;
    if (!layer) return;
    fill_background(layer);
    if (objects) {
        draw_all_object(layer, LAYER_STATIC);
        if (!build.drag_en_cours) redessine_tout_les_ressorts();
    }
    if (layers.movingdisplaydevice) CopyBitmapDD(layers.movingdisplaydevice, layer);
}

}  // namespace tirva
