#include "interaction/choice.h"

#include "base/strings.h"
#include "editing/attributes.h"
#include "editing/constructor.h"
#include "editing/deletion.h"
#include "editing/drag_state.h"
#include "editing/move_set.h"
#include "editing/pointer_state.h"
#include "editing/redraw.h"
#include "editing/selection.h"
#include "editing/text_entry.h"
#include "editing/undo.h"
#include "figure/codes.h"
#include "figure/object_type.h"
#include "figure/registry.h"
#include "figure/store.h"
#include "figure/tool_state.h"
#include "interaction/animation.h"
#include "interaction/attribute_palette.h"
#include "interaction/spring_palette.h"
#include "interaction/text_editor.h"
#include "measures/state.h"
#include "platform/alerts.h"
#include "platform/application.h"
#include "platform/codes.h"
#include "platform/commands.h"
#include "platform/figure_view.h"
#include "platform/messages.h"
#include "platform/state.h"
#include "platform/system.h"
#include "texts/active_text.h"
#include "texts/codes.h"
#include "texts/naming.h"
#include "texts/state.h"
#include "toolbox/menus.h"
#include "toolbox/palettes.h"
#include "toolbox/state.h"
#include "toolbox/tool_icons.h"
#include "tools/calculator.h"
#include "tools/filters.h"
#include "tools/included_numbers.h"
#include "tools/stack.h"

#include <algorithm>

namespace tirva {

namespace {

// Settings.

global_object_settings& current_settings() {
    return defaults.current_settings ? *defaults.current_settings : defaults.current_settings_tool;
}

// Objects built from now on take the setting. Answers its ATTR_ bit, 0 for a change of texts.
unsigned short change_setting(int menu, int item, TMCOLOR color) {
    global_object_settings& now = current_settings();
    const auto value = static_cast<unsigned char>(item - 1);
    switch (menu) {
        case PEN_MENU:
            now.settings.Color = color;
            return ATTR_COLOR;
        case FILL_MENU:
            now.settings.FillColor = color;
            return ATTR_FILL;
        case TEXT_COLOR_MENU:
            now.style.color = tool.curColor = color;
            return 0;
        case TEXT_SIZE_MENU:
            select_menu(std::uint32_t(menu) << 16 | std::uint32_t(item));  // for the clicks to come
            now.style.size = scaled_size(now.style.size, item == 2 ? 0.8 : 1.25);
            return 0;
        case THICKNESS_MENU:
            now.settings.thickness = value;
            return ATTR_THICKNESS;
        case DOTTED_MENU:
            now.settings.dot_style = defaults.predef_dotted_style[value];
            return ATTR_DOTTED;
        case POINT_SHAPE_MENU:
            now.point_shape = value;
            return ATTR_POINT_SHAPE;
        case ANGLE_MARK_MENU:
            now.angle_mark = (now.angle_mark & 0xF0) | value;
            return ATTR_ANGLE_MARK;
        case SEGMENT_MARK_MENU:
            now.segment_mark = value;
            return ATTR_SEGMENT_MARK;
        case LINE_END_MENU:
            now.line_end = value;
            return ATTR_LINE_END;
        default:
            now.math_info.typeunite(value);
            return ATTR_AXES_KIND;
    }
}

// An active text that isn't selected keeps the selection from changing.
bool selection_takes_settings() {
    if (tool.current_tool != TOOL_POINTER || !build.info || build.info->selection->empty())
        return false;
    const object* active = build.info->active_text;
    return !active || std::any_of(build.info->selection->begin(), build.info->selection->end(),
                                  [&](const picked& p) { return p.obj == active; });
}

// While a text is typed, colours and sizes are its own.
bool choose_for_typed_text(int menu, int item, TMCOLOR color) {
    TirvaTextEditor* box = open_editing_box();
    if (!box || menu > TEXT_SIZE_MENU) return false;
    if (menu == TEXT_SIZE_MENU)
        box->sendMessage(EM_SETMODIFY, 1, item == 2 ? 80'000'000 : 125'000'000);
    else if (menu == TEXT_COLOR_MENU)
        box->changeTextColor(color);
    else
        box->changeFrameColor(color, menu == FILL_MENU);
    return true;
}

void choose_setting(int menu, int item, TMCOLOR color) {
    if (choose_for_typed_text(menu, item, color)) return;
    const unsigned short attribute = change_setting(menu, item, color);
    if (menu == TEXT_SIZE_MENU) show_anew();  // axes write their unit in the font of new numbers
    if (!selection_takes_settings()) return;
    const int text_change = menu == TEXT_COLOR_MENU  ? TEXT_COLOR
                            : menu != TEXT_SIZE_MENU ? 0
                            : item == 2              ? TEXT_SMALLER
                                                     : TEXT_BIGGER;
    MaJ_UNDO();
    change_object_settings(*build.info->selection, attribute, text_change);
}

// Tools.

void take_construction(construct_class* construction) {
    build.default_const = construction;
    tool.current_tool = TOOL_CONSTRUCTION;
    pointer.lequel.clear();  // the former tool took other objects
    if (!build.info) return;
    change_select_object(&build.info->constituents);
    if (construction == &classe_tabulate && build.info->edited_table)
        set_active_text(build.info->edited_table);
    if (construction == &classe_spring) {
        show_spring_palette();
        show_anew();
    }
}

// The origin changes along unless it was shown or hidden by itself.
void show_or_hide_axes() {
    object* origin = build.info ? build.info->first : nullptr;
    object* axes = origin ? origin->next : nullptr;
    if (!axes) return;
    dyn_array_object changed{{axes}};
    if (origin->settings.visible == axes->settings.visible) changed.push_back({origin});
    MaJ_UNDO();
    change_object_settings(changed, ATTR_HIDE_SHOW, 0);
    restore_HS_axe_string();
}

void select_traced_objects() {
    if (!build.info) return;
    deselect_object();
    for (object* obj = build.info->first; obj; obj = obj->next)
        if (obj->settings.marked) build.info->selection->push_back({obj});
}

void take_attribute_tool(unsigned short attributes) {
    tool.current_graph_tool = attributes;
    tool.debut_changement_settings = true;
    if (attributes != ATTR_HIDE_SHOW) return draw_palette_for_a_tool(attributes);
    if (build.info && !build.info->selection->empty() && sys->modifierKeyDown(MOD_OPTION)) {
        MaJ_UNDO();
        apply_settings_to_selected_object(true);
    }
    show_anew();
}

// The definition asks questions and takes another tool: it waits until this choice has ended.
void take_macro_tool(unsigned short step) {
    if (!build.info) return;
    if (step == MACRO_INITIAL) change_select_object(&build.info->initial_objects);
    if (step == MACRO_FINAL) change_select_object(&build.info->final_objects);
    if (step == MACRO_DEFINE && windows.ToolbarWindow)
        sys->postMessage(windows.ToolbarWindow->weak(), WM_COMMAND, CMD_DEFINE_MACRO, 0);
}

void take_operation(const operation& chosen) {
    tool.current_tool = chosen.kind;
    switch (chosen.kind) {
        case TOOL_POINTER:
            tool.current_pointeur = short(chosen.sub_code);
            break;
        case TOOL_TRACE:
            tool.debut_changement_settings = true;
            select_traced_objects();
            break;
        case TOOL_FIX:
            tool.debut_changement_settings = true;
            show_anew();
            break;
        case TOOL_ATTRIBUTE:
            take_attribute_tool(chosen.sub_code);
            break;
        case TOOL_MACRO:
            take_macro_tool(chosen.sub_code);
            break;
        default:
            break;
    }
}

void take_tool(std::uint32_t place) {
    const menu_item* chosen = find_tool(place);
    if (!chosen) chosen = find_tool(place = POINTER_TOOL);
    const std::uint32_t former = std::exchange(tool.last_choice, place);
    if (!chosen) return;
    const operation* o = chosen->operation;
    if (o && o->kind == TOOL_SHOW_AXES) {
        show_or_hide_axes();
        return take_tool(former == place ? POINTER_TOOL : former);
    }
    // Several animations run from springs, which are built first.
    if (!o || o->kind == TOOL_MULTI_ANIMATION)
        take_construction(o ? &classe_spring : chosen->construction);
    else
        take_operation(*o);
    select_menu(place);
    show_tool_help(*chosen);
}

// Giving up.

// The tool shows what the figure alone doesn't: hidden objects, pins, springs.
bool tool_shows_more() {
    return tool.current_graph_tool == ATTR_HIDE_SHOW || tool.current_tool == TOOL_FIX ||
           build.default_const == &classe_spring;
}

bool interaction_runs() {
    return build.drag_en_cours || drag.track_ressort_en_cours || view.translate_en_cours ||
           view.select_rect_en_cours || view.rect_de_selection;
}

void end_interaction() {
    dispose_animateinfo();
    dispose_liste_deplace();
    if (build.drag_en_cours || drag.track_ressort_en_cours) pointer.lequel.clear();
    build.drag_en_cours = drag.track_ressort_en_cours = false;
    view.translate_en_cours = view.select_rect_en_cours = view.rect_de_selection = false;
}

void close_panels() {
    if (windows.pulldownmenuwindow)
        sys->postMessage(windows.pulldownmenuwindow->weak(), WM_CLOSE, 0, 0);
    close_palettes();
    if (!windows.WSpring) return;
    tool.reset_tools = false;  // a new tool is on its way
    windows.WSpring->sendMessage(WM_CLOSE, 0, 0);
    tool.reset_tools = true;
}

// Parents go back; those made for the construction are deleted. So with all constructions that were
// suspended. True when there was any.
bool release_constituents() {
    if (!build.info || !build.default_const) return false;
    bool any = false, made = false;
    do {
        deselect_class_constits(build.default_const);
        for (const picked& p : std::exchange(build.info->constituents, {})) {
            any = true;
            p.obj->flags &= ~FLAG_CHOSEN;
            if (!(p.obj->flags & FLAG_ON_THE_FLY)) continue;
            made = true;
            p.obj->flags |= FLAG_DELETE;
            un_link_pt_inter(p.obj);
        }
    } while (pop_construction());
    if (made) compact_Tobjet();
    if (any) construction_given_up(build.info);
    return any;
}

}  // namespace

void choix_menu(std::uint32_t place) {
    choix_menuBase(place, 0);
}

void choix_menuBase(std::uint32_t place, TMCOLOR color) {
    if (bars.special_menu_config) return;
    const int id = int(place >> 16), item = int(place & 0xFFFF);
    if (id >= PEN_MENU && id <= AXES_KIND_MENU) {
        const menu* m = find_menu_index(id);
        if (!m || !item || (id > TEXT_COLOR_MENU && std::size_t(item) >= m->items.size())) return;
        menu_selectMac(place);
        choose_setting(id, item, color);
    } else {
        reset_const();
        take_tool(place);
        pointer.change_cursor_string = true;
    }
    filtre_select(build.default_const);
}

void take_tool_of(construct_class* construction) {
    if (auto place = search_corresponding_ID({.construction = construction}))
        return choix_menu(place);
    choix_menu(BACK_TO_POINTER);
    take_construction(construction);
    filtre_select(construction);
}

bool building() {
    // The button tool holds a button that is finished, the calculator the numbers of a calculation.
    const bool chosen = !build.info->constituents.empty() &&
                        build.default_const != &classe_button && !calc.change_calcul;
    return build.default_const &&
           (chosen || choice.text_en_cours || !choice.stack_de_construction.empty());
}

bool user_is_busy() {
    return mouse.mouse_is_down || interaction_runs() || windows.WSpring ||
           bars.special_menu_config || calc.calculate_is_active ||
           (build.info && (build.info->active_text || building()));
}

void reset_const() {
    const bool traced = tool.current_tool == TOOL_TRACE && !build.default_const;
    bool redraw = interaction_runs() || traced || tool_shows_more();
    if (build.default_const == &classe_button) restitue_etat_bouton_selectione();
    if (tool.current_tool == TOOL_ANIMATION || tool.current_tool == TOOL_MULTI_ANIMATION) {
        textedit.part_of_table_to_draw = TABLE_ALL;
        redraw = true;
    }
    end_interaction();
    change_active_text(nullptr);
    delete_empty_text_objects();
    close_panels();
    redraw |= release_constituents();
    if (traced) deselect_object();
    reset_sel_object();

    tool.current_tool = TOOL_POINTER;
    tool.current_graph_tool = 0;
    tool.param_color_object = nullptr;
    build.default_const = nullptr;
    choice.text_en_cours = choice.axe_en_cours = choice.identification = false;
    choice.with_construct_choice = true;
    choice.object_to_redefine = nullptr;
    leave_calculator();
    if (redraw) show_anew();
}

std::optional<unsigned char> popup_unit_menu(object* number) {
    if (number->type->number != TYPE_NUMBER) return {};
    std::vector<popup_item> items;
    for (int family : {UNIT_NONE, UNIT_LENGTH, UNIT_AREA, UNIT_ANGLE}) {
        if (number->settings.contraint && family != family_of(number->settings.unite)) continue;
        for (int i = 0; i < 4; ++i)
            if (const std::string& unit = calc.unites[std::size_t(family * 5 + i)]; !unit.empty())
                items.emplace_back().id = 1 + make_unit(family, i), items.back().text = unit;
    }
    const TMRECT shown = define_text_contentrect(text_contenu_ou_obj(number));
    TMPOINT below{shown.left, shown.bottom};
    if (windows.FrontHwnd) windows.FrontHwnd->localToGlobalDDM(below);
    const int chosen = my_trackpopupmenu(items, below);
    if (!chosen) return {};
    return static_cast<unsigned char>(chosen - 1);
}

}  // namespace tirva
