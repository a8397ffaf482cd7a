#include "editing/attributes.h"

#include "base/palette.h"
#include "base/vectors.h"
#include "conics/loci.h"
#include "editing/description.h"
#include "editing/redraw.h"
#include "figure/codes.h"
#include "figure/compute.h"
#include "figure/default_settings.h"
#include "figure/labels.h"
#include "figure/object_type.h"
#include "figure/registry.h"
#include "figure/store.h"
#include "figure/tool_state.h"
#include "interaction/drag.h"
#include "platform/codes.h"
#include "platform/commands.h"
#include "platform/state.h"
#include "rendering/layers.h"
#include "texts/active_text.h"

#include <algorithm>

namespace tirva {

namespace {

TMCOLOR background() {
    return build.info ? build.info->background_color : BLANC;
}

// What the attribute palette applies.
const global_object_settings& current() {
    return defaults.current_settings ? *defaults.current_settings : defaults.current_settings_tool;
}

// Text changes: size and colour. False when the tool is none of them.
bool change_text(object* obj, int tool_code) {
    if (tool_code != TEXT_COLOR && tool_code != TEXT_BIGGER && tool_code != TEXT_SMALLER)
        return false;
    TErec* te = obj->text();
    if (!te) return true;
    update_position(*te,
                    tool_code == TEXT_BIGGER    ? CHANGE_BIGGER
                    : tool_code == TEXT_SMALLER ? CHANGE_SMALLER
                                                : CHANGE_COLOR,
                    tool.curColor);
    if (obj->type->number != TYPE_TABLE) FormatNameRect(obj);
    return true;
}

// Attributes that an object and its name label have in common.
template <typename Settings>
void change_stroke(Settings& settings, unsigned short mask, const object_settings& current) {
    if (mask & ATTR_THICKNESS) settings.thickness = current.thickness;
    if (mask & ATTR_DOTTED) settings.dot_style = current.dot_style;
}

// The same fill a second time takes it away.
TMCOLOR toggled_fill(TMCOLOR now, TMCOLOR chosen) {
    return now == chosen ? BLANC : chosen;
}

void change_attributes(const picked& chosen, unsigned short mask) {
    object* obj = chosen.obj;
    const global_object_settings& slot = current();
    const TMCOLOR fill = slot.settings.FillColor;
    if (obj->label_settings && chosen.part >= PART_LABEL && can_be_named(obj)) {
        auto& label = *obj->label_settings;
        if (mask & ATTR_COLOR) label.Color = slot.settings.Color;
        if (mask & ATTR_FILL) fill_text(obj, toggled_fill(ground_of_text(obj), fill));
        change_stroke(label, mask, slot.settings);
    } else {
        if (mask & ATTR_COLOR) set_color_of(obj, slot.settings.Color);
        if (mask & ATTR_FILL && of_text_type(obj))
            fill_text(obj, toggled_fill(ground_of_text(obj), fill));
        else if (mask & ATTR_FILL)
            set_fillcolor_of(obj, toggled_fill(get_fillcolor_of(obj), fill));
        change_stroke(obj->settings, mask, slot.settings);
    }
    if (mask & ATTR_TEXT_COLOR && obj->text())
        update_position(*obj->text(), CHANGE_COLOR, slot.style.color);

    unsigned char& mark = obj->settings.graph_type;
    switch (obj->type->number) {
        case TYPE_POINT:
        case TYPE_LOCUS:
            if (mask & ATTR_POINT_SHAPE) mark = slot.point_shape;
            break;
        case TYPE_ANGLE:
            if (mask & ATTR_ANGLE_MARK) mark = (mark & 0xF0) | (slot.angle_mark & 0x0F);
            break;
        case TYPE_SEGMENT:
            if (mask & ATTR_SEGMENT_MARK) mark = slot.segment_mark;
            break;
        case TYPE_LINE:
        case TYPE_RAY:
            if (mask & ATTR_LINE_END) obj->settings.smartline_type = slot.line_end;
            break;
        case TYPE_AXES:
            if (mask & ATTR_AXES_KIND) obj->math_info.typeunite(slot.math_info.typeunite());
            break;
        default:
            break;
    }
}

}  // namespace

void set_default_settings(object* obj) {
    const int type = obj->type->number;
    const global_object_settings& slot = search_default_object_settings(type, obj->construction);
    object_settings& settings = obj->settings;
    settings = slot.settings;
    settings.graph_type = 0;
    obj->math_info = slot.math_info;
    // The colour of a text is its character style's; this one is its frame's.
    if (of_text_type(obj) && type != TYPE_BUTTON) settings.Color = background();
    if (obj->construction == &classe_pente) settings.contraint = 1;

    const object* first = obj->parents.empty() ? nullptr : obj->parents[0];
    const auto& point =
        defaults.current_settings ? *defaults.current_settings : defaults.def_sett[SETT_POINT];
    switch (type) {
        case TYPE_POINT:
            settings.graph_type = point.point_shape;
            break;
        case TYPE_SEGMENT:
            settings.graph_type = slot.segment_mark;
            break;
        case TYPE_LINE:
        case TYPE_RAY:
            settings.smartline_type = slot.line_end;
            break;
        case TYPE_ANGLE:
            settings.graph_type = slot.angle_mark;
            break;
        case TYPE_LOCUS:
            settings.graph_type = point.point_shape;
            change_nb_val_lieu(obj, obj->math_info.nb_pts());
            if ((first && !first->parents.empty() && first->parents[0] &&
                 first->parents[0]->type->number == TYPE_GRID) ||
                !can_be_an_envelop(obj)) {
                obj->math_info.lkpt(0);
                obj->math_info.envelop(0);
            }
            break;
        case TYPE_EQUATION:
            obj->math_info.format(slot.math_info.format() & forms_of(obj));
            break;
        case TYPE_TABLE:
            settings.Color = settings.Color == background() ? GRIS : settings.Color;
            break;
        case TYPE_SPRING:
            settings.Color = NOIR;
            break;
        default:
            break;
    }
}

void change_object_settings(const dyn_array_object& objects, unsigned short mask, int tool_code) {
    if (objects.empty()) return;
    _do_dirty(build.info);
    auto has_axes_kind = [](const picked& p) {
        return p.obj->type->number == TYPE_AXES || p.obj->type->number == TYPE_GRID;
    };
    if (mask & ATTR_AXES_KIND) {
        // The drag engine lets all that depends on the axes follow.
        const auto kind = std::uint32_t(current().math_info.typeunite());
        tir_EventRecord key{.what = EV_KEY, .modifiers = MOD_COMMAND, .message = kind};
        for (const picked& p : objects)
            if (has_axes_kind(p)) apply_key(key, p.obj);
        if (std::all_of(objects.begin(), objects.end(), has_axes_kind)) return;
    }
    if (mask != ATTR_HIDE_SHOW) mask |= tool.current_graph_tool;
    for (const picked& p : objects) {
        if (change_text(p.obj, tool_code)) continue;
        if (tool_code == TOOL_FIX)
            p.obj->settings.sticky = !p.obj->settings.sticky;
        else if (mask == ATTR_HIDE_SHOW)
            p.obj->settings.visible = !p.obj->settings.visible;
        else
            change_attributes(p, mask);
    }
    if (mask == ATTR_HIDE_SHOW && windows.FrontHwnd) update_figure_description(windows.FrontHwnd);
    if (mask != ATTR_HIDE_SHOW && mask & ATTR_AXES_KIND)
        for (object* o = build.info->first; o; o = o->next) const_obj(o);
    update_offscreen();
    transfert_screens();
}

void apply_settings_to_selected_object(bool only_shown) {
    auto& selection = *build.info->selection;
    if (only_shown)
        std::erase_if(selection, [](const picked& p) { return !p.obj->settings.visible; });
    change_object_settings(selection, tool.current_graph_tool, tool.current_tool);
    selection.clear();
}

}  // namespace tirva
