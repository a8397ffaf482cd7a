#include "figure/default_settings.h"

#include "base/numbers.h"
#include "base/palette.h"
#include "base/screen.h"
#include "commands/codes.h"
#include "commands/description.h"
#include "commands/palettes.h"
#include "commands/profile_store.h"
#include "commands/state.h"
#include "conics/loci.h"
#include "figure/codes.h"
#include "figure/compute.h"
#include "figure/object_type.h"
#include "figure/registry.h"
#include "figure/store.h"
#include "interaction/codes.h"
#include "interaction/drag.h"
#include "interaction/event.h"
#include "measures/units.h"
#include "platform/state.h"
#include "rendering/layers.h"
#include "texts/active_text.h"
#include "texts/naming.h"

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

// The text kinds have their defaults in slots of their own.
void apply_text_kinds(const tirva2_profile& profile) {
    auto& slots = defaults.def_sett;
    auto numbers = [&](int slot, int decimals, int constrained, int unit) {
        object_settings& s = slots[std::size_t(slot)].settings;
        s.nbre_decimales = static_cast<unsigned char>(decimals);
        s.contraint = static_cast<unsigned char>(constrained);
        s.unite = static_cast<unsigned char>(unit);
    };
    const int general = profile.other_decimals;
    numbers(SETT_TEXT, general, 1, 1);
    numbers(SETT_LENGTH, profile.length_decimals, 1, UNIT_LENGTH << 5 | profile.length_unit);
    numbers(SETT_AREA, general, 1, UNIT_AREA << 5 | profile.length_unit);
    numbers(SETT_ANGLE_MEASURE, profile.angle_decimals | 0x80, 1,
            UNIT_ANGLE << 5 | profile.angle_unit);
    numbers(SETT_EQUATION, std::max(general, 2), 1, 0);
    slots[SETT_EQUATION].math_info.format(profile.equation_type);
    for (std::size_t i = 0; i < profile.texts.size(); ++i) {
        slots[SETT_TEXT + i].settings.Color = BLANC;
        slots[SETT_TEXT + i].style = profile.texts[i];
    }
}

// Text changes: font, size, colour, unit. False when the tool is none of them.
bool change_text(object* obj, int tool_code) {
    if (tool_code != TEXT_COLOR && (tool_code < TEXT_FONT || tool_code > TEXT_UNIT)) return false;
    TErec* te = obj->text();
    if (!te || obj == build.info->edited_table) return true;
    switch (tool_code) {
        case TEXT_FONT:
            update_position(te, CHANGE_STYLE, &tool.curFont, 0);
            break;
        case TEXT_BIGGER:
            update_position(te, CHANGE_BIGGER, nullptr, 0);
            break;
        case TEXT_SMALLER:
            update_position(te, CHANGE_SMALLER, nullptr, 0);
            break;
        case TEXT_UNIT:
            convert_number(obj, tool.curUnit);
            break;
        default:
            update_position(te, CHANGE_COLOR, nullptr, tool.curColor);
    }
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
    if (obj->label_settings && chosen.part >= PART_LABEL && can_be_named(obj)) {
        auto& label = *obj->label_settings;
        if (mask & ATTR_COLOR) label.Color = slot.settings.Color;
        if (mask & ATTR_FILL)
            label.FillColor = toggled_fill(label.FillColor, slot.settings.FillColor);
        change_stroke(label, mask, slot.settings);
    } else {
        if (mask & ATTR_COLOR) set_color_of(obj, slot.settings.Color);
        if (mask & ATTR_FILL)
            set_fillcolor_of(obj, toggled_fill(get_fillcolor_of(obj), slot.settings.FillColor));
        change_stroke(obj->settings, mask, slot.settings);
    }
    if (mask & ATTR_TEXT_COLOR && obj->text())
        update_position(obj->text(), CHANGE_COLOR, nullptr, slot.style.color);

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

void update_settings() {
    bars.nv_profiledesc = ReadPrivateSettings();
    apply_profile(bars.nv_profiledesc);
}

void apply_profile(const tirva2_profile& profile) {
    defaults.predef_dotted_style = DefaultsState().predef_dotted_style;
    defaults.manage_infinity = profile.manage_infinity;
    defaults.manage_ptsur = profile.manage_ptsur;
    defaults.bitmap_copy = profile.bitmap_copy;
    defaults.TOLERANCE = short(to_int(profile.tolerance * screen.PixelPerCm / 10));
    defaults.cursor_font = profile.cursor_font;
    defaults.menu_font = profile.menu_font;

    const global_object_settings ordinary{
        .settings = {.FillColor = BLANC,
                     .dot_style = {1, 1},
                     .smartline_length = {1, 1},
                     .visible = 1,
                     .nbre_decimales = static_cast<unsigned char>(profile.other_decimals)},
        .point_shape = 1,
        .angle_mark = 0x10};
    auto& slots = defaults.def_sett;
    slots.fill(ordinary);
    for (std::size_t i = 0; i < profile.families.size(); ++i) {
        const family_profile& family = profile.families[i];
        slots[i].settings.Color = family.color;
        slots[i].settings.thickness = family.thickness;
        if (family.dotted < defaults.predef_dotted_style.size())
            slots[i].settings.dot_style = defaults.predef_dotted_style[family.dotted];
    }
    const family_profile& lines = profile.families[SETT_LINE];
    slots[SETT_LINE].line_end = lines.smartline_type;
    std::fill_n(slots[SETT_LINE].settings.smartline_length, 2, lines.smartline_length);
    slots[SETT_POINT].point_shape = profile.families[SETT_POINT].graph_type;
    slots[SETT_AXES].math_info.typeunite(profile.axes_kind);
    slots[SETT_LOCUS].math_info.lkpt(profile.lkpt);
    slots[SETT_LOCUS].math_info.envelop(profile.envelop);
    slots[SETT_LOCUS].math_info.nb_pts(profile.nb_pts);
    slots[SETT_ANGLE].angle_mark |= profile.families[SETT_ANGLE].graph_type & 0x0F;
    apply_text_kinds(profile);

    defaults.def_button_sett = ordinary;
    defaults.def_button_sett.settings.FillColor = GRISclair;
    defaults.def_button_sett.style = slots[SETT_TEXT].style;
}

global_object_settings& search_default_object_settings(int type,
                                                       const construct_class* construction) {
    auto& slots = defaults.def_sett;
    switch (type) {
        case TYPE_POINT:
        case TYPE_INTERSECTION:
            return slots[SETT_POINT];
        case TYPE_SEGMENT:
        case TYPE_LINE:
        case TYPE_RAY:
            return slots[SETT_LINE];
        case TYPE_TRIANGLE:
        case TYPE_POLYGON:
            return slots[SETT_POLYGON];
        case TYPE_VECTOR:
            return slots[SETT_VECTOR];
        case TYPE_CIRCLE:
        case TYPE_CONIC:
            return slots[SETT_CIRCLE];
        case TYPE_ARC:
            return slots[SETT_ARC];
        case TYPE_AXES:
            return slots[SETT_AXES];
        case TYPE_GRID:
            return slots[SETT_GRID];
        case TYPE_LOCUS:
            return slots[SETT_LOCUS];
        case TYPE_ANGLE:
            return slots[SETT_ANGLE];
        case TYPE_TEXT:
        case TYPE_PROPERTY:
        case TYPE_TABLE:
            return slots[SETT_TEXT];
        case TYPE_NUMBER:
            return slots[construction == &classe_length     ? SETT_LENGTH
                         : construction == &classe_aire     ? SETT_AREA
                         : construction == &classe_angleMes ? SETT_ANGLE_MEASURE
                                                            : SETT_NUMBER];
        case TYPE_EQUATION:
        case TYPE_FORMULA:
            return slots[SETT_EQUATION];
        case TYPE_BUTTON:
            return defaults.def_button_sett;
        default:
            return defaults.current_settings_tool;
    }
}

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
    const int measured = first ? first->type->number : 0;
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
            obj->math_info.format(slot.math_info.format() & (measured == TYPE_CIRCLE  ? 2
                                                             : measured == TYPE_CONIC ? 4
                                                             : measured == TYPE_LINE  ? 1
                                                                                      : 0));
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

void change_current_settings(const global_object_settings& slot) {
    if (tool.current_graph_tool == ATTR_HIDE_SHOW) return;
    const auto& styles = defaults.predef_dotted_style;
    auto style = std::find_if(styles.begin(), styles.end(), [&](dot s) {
        return s.lg == slot.settings.dot_style.lg && s.cycle == slot.settings.dot_style.cycle;
    });
    change_current_graph_tool(0, slot.settings.Color);
    change_current_graph_tool(1, slot.settings.FillColor);
    change_current_graph_tool(2, slot.style.color);
    change_current_graph_tool(4, slot.settings.thickness + 1u);
    if (style != styles.end())
        change_current_graph_tool(5, std::uint32_t(style - styles.begin()) + 1);
    change_current_graph_tool(6, slot.point_shape + 1u);
    change_current_graph_tool(7, (slot.angle_mark & 15u) + 1);
    change_current_graph_tool(8, slot.segment_mark + 1u);
    change_current_graph_tool(9, slot.line_end + 1u);
    change_current_graph_tool(10, std::uint32_t(slot.math_info.typeunite()) + 1);

    // The open palettes say what the attribute tool applies: one colour, and any of the others.
    for (std::size_t i = 0; i < std::size(palette_attributes); ++i)
        if (bars.graph_palette_visible[i])
            tool.current_graph_tool = palette_attributes[i] | (i < 3 ? 0 : tool.current_graph_tool);
}

void do_default_settings(object_settings& settings) {
    settings.Color = settings.FillColor = COLOR_DEFAULT;
    settings.thickness = settings.graph_type = 255;
}

bool is_default_settings(const object_settings& settings) {
    return settings.Color == COLOR_DEFAULT && settings.FillColor == COLOR_DEFAULT &&
           settings.thickness == 255 && settings.graph_type == 255;
}

bool egal_default_settings(const object_settings& settings, const object* obj) {
    const object_settings& kind =
        search_default_object_settings(obj->type->number, obj->construction).settings;
    return settings.Color == kind.Color && settings.FillColor == kind.FillColor &&
           settings.visible == kind.visible && settings.thickness == kind.thickness;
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
