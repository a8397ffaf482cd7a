#include "editing/selection.h"

#include "base/palette.h"
#include "editing/description.h"
#include "editing/drag_state.h"
#include "editing/pointer_state.h"
#include "editing/redraw.h"
#include "editing/traces.h"
#include "editing/undo.h"
#include "figure/codes.h"
#include "figure/geometry.h"
#include "figure/labels.h"
#include "figure/macro_state.h"
#include "figure/registry.h"
#include "figure/state.h"
#include "figure/store.h"
#include "figure/tool_state.h"
#include "measures/state.h"
#include "platform/commands.h"
#include "platform/figure_view.h"
#include "platform/system.h"
#include "rendering/devices.h"
#include "rendering/drawing_time.h"
#include "rendering/fonts.h"
#include "rendering/layers.h"
#include "rendering/layers_state.h"
#include "rendering/lines.h"
#include "rendering/pixels.h"
#include "texts/codes.h"
#include "texts/naming.h"
#include "texts/records.h"

#include <algorithm>
#include <utility>

namespace tirva {
namespace {

constexpr std::uint32_t STEP_TIME = 100;     // of the marching dashes, ms
constexpr std::size_t MANY_SELECTED = 1000;  // more march less often: each step draws them all
constexpr std::uint32_t SLOW = 200;          // what took longer to highlight doesn't march, ms

// A press of a show/hide button: it goes in or comes out, and its objects follow.
void press_button(object* button) {
    button->display_flags ^= DISPLAY_PRESSED;
    for (object* obj : button->button_objects)
        obj->settings.visible = !(button->display_flags & DISPLAY_PRESSED);
    update_offscreen();
    layers.offscreenhaschanged = true;
    if (windows.FrontHwnd) update_figure_description(windows.FrontHwnd);
}

// Selects an object or, when it is selected, takes it out. A text is selected part by part.
void toggle_object(object* obj, unsigned short part) {
    dyn_array_object& selection = *build.info->selection;
    auto found = std::find_if(selection.begin(), selection.end(), [&](const picked& p) {
        return p.obj == obj && (obj->included.empty() || p.part == part);
    });
    if (found == selection.end())
        selection.push_back({obj, part});
    else
        selection.erase(found);
    layers.offscreenhaschanged = true;
}

void toggle_trace(object* obj) {
    obj->settings.marked = !obj->settings.marked;
    if (traced_object())
        InitTracedObjectOffscreen(build.info);
    else
        FreeTracedObjectOffscreen(build.info);
}

// Drawn as a point, or as points: it blinks.
bool is_point_like(const object* obj) {
    if (obj->type->number == TYPE_POINT) return true;
    return obj->type->number == TYPE_LOCUS && !obj->math_info.lkpt() &&
           (obj->math_info.envelop() ||
            (!obj->parents.empty() && obj->parents.back()->type->number == TYPE_POINT));
}

// The pick means the whole line through a side or along an axis.
bool stands_for_line(const object* obj, unsigned short part) {
    const int type = obj->type->number;
    const bool axes = type == TYPE_AXES;
    if (!axes && type != TYPE_TRIANGLE && type != TYPE_POLYGON) return false;
    const construct_class* c = build.default_const;
    if (c == &classe_intersection) return axes;
    return part & PART_AS_LINE || (c == &classe_length && axes) || c == &classe_perpendiculaire ||
           c == &classe_parallele || c == &classe_parallelism || c == &classe_perpendism;
}

void draw_line_of(object* obj, unsigned short part) {
    const unsigned side = part & 0xFF;
    RPoint a = at(value_of(obj, side)), b = at(value_of(obj, side + 1));
    if (obj->type->number == TYPE_AXES) {
        a = at(value_of(obj));
        b = a + at(value_of(obj, side == PART_AXIS_X || side == PART_UNIT_X ? 1 : 2));
    }
    dess_droite(layers.movingdisplaydevice, a.x, a.y, b.x, b.y, get_color_of(obj),
                obj->settings.thickness, obj->settings.dot_style, STROKE_LINE);
}

void draw_frame(double left, double top, double right, double bottom) {
    dess_rect(layers.movingdisplaydevice, left, top, right, bottom, NOIR, 0, dotted_for_ants);
}

// The outline of an image laid along a segment.
void draw_image_outline(const object* segment) {
    const RPoint a = at(value_of(segment)), b = at(value_of(segment, 1));
    const double half = segment->image->height / 2. / std::max(segment->image->width, 1);
    const RPoint side = half * RPoint{a.y - b.y, b.x - a.x};
    const RPoint corners[] = {a + side, b + side, b - side, a - side};
    for (int i = 0; i < 4; ++i) {
        const RPoint from = corners[i], to = corners[(i + 1) % 4];
        dess_droite(layers.movingdisplaydevice, from.x, from.y, to.x, to.y, NOIR, 0,
                    dotted_for_ants, STROKE_SEGMENT);
    }
}

void highlight_shape(object* obj, unsigned short part) {
    const int type = obj->type->number;
    if (!is_point_like(obj) && is_solid(obj->settings.dot_style)) open_dotted(dotted_for_ants);
    if (stands_for_line(obj, part)) return draw_line_of(obj, part);
    if (!has_image(obj)) return DrawTMObjet(layers.movingdisplaydevice, obj);
    if (type == TYPE_POINT) {
        const RPoint centre = at(value_of(obj));
        const int w = obj->image->width / 2, h = obj->image->height / 2;
        draw_frame(centre.x - w, centre.y - h, centre.x + w, centre.y + h);
    } else if (type == TYPE_SEGMENT || type == TYPE_VECTOR) {
        draw_image_outline(obj);
    }
}

// The letter that stands for a number in the calculator.
void draw_variable(int x, int baseline, unsigned short part) {
    DisplayDevice* device = layers.movingdisplaydevice;
    SelectFontDD(device, defaults.cursor_font);
    DrawStringTMColorDD(device, x, baseline, std::string(1, char('a' - 1 + part)), NOIR);
}

// What an object shown inside a text takes up of it.
void highlight_included(object* obj, unsigned short part) {
    const insert_object* included = search_insert_obj(part - PART_TEXT, nullptr, obj->included);
    if (!included) return;
    const TErec& te = *obj->text();
    TMPOINT box[4];
    for (int i = 0; i < 4; ++i) {
        const auto [x, y] = included->inc_obj_box[i];
        box[i] = {te.pos.h + (x == BOX_EDGE ? te.size.width : x),
                  te.pos.v + (y == BOX_EDGE ? te.size.height : y)};
    }
    dess_include_obj_box(layers.movingdisplaydevice, box, NOIR, 0, dotted_for_ants);
}

// The calculator's number stands in a text, as most measures do. Words may come before it, so its
// letter goes above.
void highlight_variable_in_text(object* number, unsigned short part) {
    object* text = first_associated_text_to_number(number);
    if (!text || !text->text() || !text->settings.visible) return;
    const insert_object* shown = search_insert_obj(0, number, text->included);
    if (!shown) return;
    highlight_included(text, static_cast<unsigned short>(PART_TEXT + shown->number));
    const auto [x, y] = shown->inc_obj_box[0];
    draw_variable(text->text()->pos.h + x, text->text()->pos.v + y - 2, part);
}

void highlight_text(object* obj, unsigned short part, bool box) {
    const int type = obj->type->number;
    const bool framed =
        !(obj->display_flags & DISPLAY_IN_TEXT) || type == TYPE_TEXT || type == TYPE_BUTTON;
    const bool variable = type == TYPE_NUMBER && calc.calculate_is_active;
    if (part > PART_TEXT) {
        highlight_included(obj, part);
    } else if (variable && !framed) {
        highlight_variable_in_text(obj, part);
    } else if (framed && (box || part == PART_TEXT)) {
        const TMRECT r =
            type == TYPE_BUTTON ? define_text_contentrect(obj) : define_text_contentrectV2(obj);
        const auto& constituents = build.info->constituents;
        const bool being_filled = type == TYPE_BUTTON && build.default_const == &classe_button &&
                                  !constituents.empty() && constituents.front().obj == obj;
        for (int out = 0; out <= (being_filled ? 2 : 0); ++out)
            draw_frame(r.left - 1 - out, r.top - 1 - out, r.right + out, r.bottom + out);
        if (variable) draw_variable(obj->text()->pos.h, obj->text()->pos.v + 8, part);
    }
    const bool naming = !build.default_const || build.default_const == &classe_label;
    if (of_text_type(obj) || (part >= PART_TEXT && naming)) return;
    auto name = std::exchange(obj->texts, {});  // the shape alone
    highlight_shape(obj, part);
    obj->texts = std::move(name);
}

// The next drawing shows the selection without highlight.
void redraw_select_object() {
    if (!build.info) return;
    layers.offscreenhaschanged = true;
    update_figure_description(windows.FrontHwnd);
    for (const picked& p : *build.info->selection)
        if (pointer.patch_special_transparenc && p.obj->settings.visible &&
            !p.obj->settings.opaque && has_image(p.obj))
            show_anew();
}

}  // namespace

void select_object(object* obj, unsigned short part, bool toggle) {
    if (!obj) return;
    if (obj->type->number == TYPE_BUTTON && !build.default_const && !toggle) {
        press_button(obj);
    } else {
        pointer.tps_select = sys->getTickCount();
        if (tool.current_tool == TOOL_TRACE) record_change_of_looks();
        if (!toggle) deselect_object();
        toggle_object(obj, part);
        if (tool.current_tool == TOOL_TRACE) toggle_trace(obj);
    }
    update_figure_description(windows.FrontHwnd);
}

void deselect_object() {
    if (!build.info) return;
    redraw_select_object();
    build.info->selection->clear();
}

void select_all_object() {
    if (!build.info) return;
    deselect_object();
    for (object* obj = build.info->first; obj; obj = obj->next)
        if (!is_built_in(obj)) build.info->selection->push_back({obj, PART_WHOLE});
    pointer.tps_select = sys->getTickCount();
    update_figure_description(windows.FrontHwnd);
}

void change_select_object(dyn_array_object* list) {
    if (!build.info) return;
    redraw_select_object();
    build.info->selection = list;
}

void reset_sel_object() {
    if (build.info) change_select_object(&build.info->own_selection);
}

bool current_selection_list_active() {
    return !build.info || build.info->selection == &build.info->own_selection;
}

int hiliteObjectsT(const dyn_array_object& list, bool advance, bool box) {
    const std::uint32_t began = sys->processorTime();
    // What was too much once is so at each move of the pointer.
    const drawing_time time(pointer.hilite_hurries ? SLOW : drawing_time::ON_SCREEN);
    for (const picked& p : list) {
        if (drawing_time::is_up()) break;
        hiliteObject(p.obj, p.part, advance, box);
    }
    const std::uint32_t took = sys->processorTime() - began;
    pointer.dashes_rest = took > SLOW;
    if (took > drawing_time::ON_SCREEN)
        pointer.hilite_hurries = true;
    else if (!drawing_time::was_up())
        pointer.hilite_hurries = false;
    return int(list.size());
}

bool hiliteObject(object* obj, unsigned short part, bool advance, bool box) {
    if (!obj) return false;
    layers.offscreenhaschanged = true;
    const bool seen = macros.en_replay_const ? can_be_shown_replay(obj)
                                             : obj->settings.visible && obj->final_number;
    if (!seen || !layers.movingdisplaydevice) return true;
    const drawing_time time;
    if (advance)
        obj->ants_phase = static_cast<unsigned char>((obj->ants_phase + 1) % dotted_for_ants.cycle);
    raster.pix_dep = obj->ants_phase;
    raster.marching_ants = true;
    raster.draw_fill_object = false;
    if (is_point_like(obj) && !has_image(obj) && obj->ants_phase % 2) obj->flags |= FLAG_ERASE;
    if (obj->text())
        highlight_text(obj, part, box);
    else
        highlight_shape(obj, part);
    obj->flags &= ~FLAG_ERASE;
    raster.with_dotted = 0;
    raster.marching_ants = false;
    raster.draw_fill_object = true;
    return true;
}

bool hiliteSelectionRectangle() {
    if (!view.rect_de_selection) return false;
    const TMPOINT a = view.rect_de_selectionHG, b = view.rect_de_selectionBD;
    if (layers.movingdisplaydevice) draw_frame(a.x, a.y, b.x, b.y);
    return layers.offscreenhaschanged = true;
}

bool hiliteAdvanceCounter() {
    const std::uint32_t now = sys->getTickCount();
    const std::size_t selected =
        std::max(build.info ? build.info->selection->size() : 0, MANY_SELECTED);
    if (pointer.dashes_rest || now - pointer.tps_select <= STEP_TIME * selected / MANY_SELECTED)
        return false;
    pointer.tps_select = now;
    raster.pix_dep = (raster.pix_dep + 1) % dotted_for_ants.cycle;
    return true;
}

}  // namespace tirva
