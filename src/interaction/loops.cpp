#include "interaction/loops.h"

#include "base/lists.h"
#include "base/screen.h"
#include "base/strings.h"
#include "editing/attributes.h"
#include "editing/constructor.h"
#include "editing/description.h"
#include "editing/drag_state.h"
#include "editing/pointer_state.h"
#include "editing/redraw.h"
#include "editing/selection.h"
#include "editing/session.h"
#include "editing/text_entry.h"
#include "editing/undo.h"
#include "figure/codes.h"
#include "figure/labels.h"
#include "figure/object_type.h"
#include "figure/registry.h"
#include "figure/store.h"
#include "figure/tool_state.h"
#include "interaction/choice.h"
#include "interaction/drag.h"
#include "interaction/selection_rectangle.h"
#include "macros/execution.h"
#include "platform/alerts.h"
#include "platform/application.h"
#include "platform/codes.h"
#include "platform/commands.h"
#include "platform/figure_view.h"
#include "platform/message_target.h"
#include "platform/system.h"
#include "rendering/devices.h"
#include "rendering/layers.h"
#include "rendering/layers_state.h"
#include "texts/active_text.h"
#include "texts/codes.h"
#include "texts/naming.h"
#include "texts/records.h"
#include "toolbox/menus.h"
#include "toolbox/palettes.h"
#include "toolbox/state.h"
#include "tools/ambiguity.h"
#include "tools/designation.h"
#include "tools/filters.h"
#include "tools/hints.h"
#include "tools/included_numbers.h"
#include "tools/stack.h"

#include <algorithm>
#include <utility>

namespace tirva {
namespace {

// The next pick means this object and nothing else.
void designate(object* obj) {
    pointer.lequel.clear();
    if (obj) pointer.lequel.push_back({obj, 0});
    pointer.create_point = MAKES_NO_POINT;
    pointer.ambiguite = pointer.with_showing = false;
}

// Constructions.

// What is built may be named or changed by the next keys. A point made by the last click comes
// first: whoever clicks three corners and types a letter each time names the corners.
void keep_at_hand(object* made, object* last_point) {
    if (made && (can_manage_key_event(made, true) || of_text_type(made)))
        change_active_text(made);
    else if (object* obj = last_point ? last_point : made; obj && can_be_named(obj))
        change_active_text(obj);
}

// In the box that the click opened.
void put_caret(const tir_EventRecord& event) {
    const TMPOINT where = figure_point(event.where);
    if (windows.texteditwindow)
        windows.texteditwindow->sendMessage(WM_TEXT_POINT, 0,
                                            reinterpret_cast<std::intptr_t>(&where));
}

// It was there already, but hidden.
bool comes_to_light(const object* obj, const tirva_win_info& before) {
    return obj && obj->settings.visible && obj->index <= before.numbered.size() &&
           !before.numbered[obj->index - 1]->settings.visible;
}

// The name of a line or curve goes where that was clicked.
bool name_has_moved(const object* obj, const tirva_win_info& before) {
    if (build.default_const != &classe_label || !obj || obj->index > before.numbered.size())
        return false;
    const TErec *was = before.numbered[obj->index - 1]->text(), *is = obj->text();
    return was && is && (was->pos.h != is->pos.h || was->pos.v != is->pos.v);
}

// One undo step for the whole construction, with the points made on the way.
void record_construction(const object* made, int session_step) {
    tirva_win_info& figure = *build.info;
    const auto& before = figure.before_construction;
    if (before && before->count == figure.count && !name_has_moved(made, *before) &&
        !comes_to_light(made, *before))
        return;  // nothing is new
    MaJ_UNDO();
    save_file_step_session(&figure, session_step);
}

object* build_by(short method) {
    construct_class& construction = *build.default_const;
    if (method < 0 || !construction.methods[std::size_t(method)]->definition)
        return construct_object({.method = method});
    if (&construction == &classe_calculate_2 && method == APPLY_TO_AXES)
        return executer_macro_expression();
    return executer_macro(method, true);
}

// All parents are chosen. True when a suspended construction goes on with what was built.
bool complete_construction(short method, object* last_point) {
    construct_class* construction = build.default_const;
    deselect_class_constits(construction);
    const figure_change modified = build.info->modified;
    object* made = build_by(method);
    deselect_object();
    build.info->constituents.clear();
    init_flag(FLAG_CHOSEN);
    if (pop_construction()) {
        designate(made);
        return true;
    }
    init_flag(FLAG_TRANSIENT);
    update_offscreen();
    transfert_screens();
    keep_at_hand(made, is_a_macro(construction) ? nullptr : last_point);
    if (windows.texteditwindow) {  // it is nothing yet: its first letter makes the step
        _undo_dirty(build.info, modified);
        return false;
    }
    record_construction(made, STEP_CONSTRUCTION);
    if (construction == &classe_button) {  // the next clicks choose what it shows and hides
        restitue_etat_bouton_selectione();
        if (made) build.info->constituents.push_back({made, 0});
    }
    return false;
}

// The click took nothing, or changed the construction: then the new one looks again.
bool resume_designation(TMPOINT where) {
    change_active_text(nullptr);
    if (!choice.on_vient_dempiler || choice.push_redefinition) return false;
    filtre_select(build.default_const);
    pointer.change_cursor_string = true;
    curseur_select(where);
    choice.on_vient_dempiler = false;
    return true;
}

void take_text(object* obj, tir_EventRecord& event) {
    if (!can_be_named(obj) && !(of_text_type(obj) && build.default_const != &classe_button)) return;
    if (windows.texteditwindow && obj == build.info->active_text) return;
    change_active_text(obj);
    put_caret(event);
    if (obj == build.info->edited_table && obj->text()) {
        if (!(obj->flags & FLAG_ON_THE_FLY)) deplace(event, obj);
        obj->flags &= ~FLAG_ON_THE_FLY;
    }
    const construct_class* measures[] = {&classe_length, &classe_aire, &classe_pente,
                                         &classe_angleMes, &classe_equation};
    if (contains(measures, build.default_const)) save_file_step_session(build.info, STEP_MEASURE);
}

// The tool made an object without asking for more: a parent on the fly, or the whole result.
// True when a suspended construction goes on with it.
bool take_made(object* made, tir_EventRecord& event) {
    const bool is_result =
        made->construction == build.default_const ||
        (made->construction == &classe_ptint && build.default_const == &classe_intersection);
    if (!of_text_type(made)) {
        if (is_result && pop_construction()) {
            designate(made);
            return true;
        }
        if (is_result) made->flags &= ~FLAG_ON_THE_FLY;
        update_offscreen();
        transfert_screens();
    }
    if (!(made->flags & FLAG_ON_THE_FLY)) record_construction(made, STEP_CREATION);
    take_text(made, event);
    return false;
}

// Where more than two curves meet, a click has chosen one of those that the new point lies on.
bool awaits_second_curve() {
    return build.default_const == &classe_intersection && build.info->constituents.size() == 1;
}

void ask_for_second_curve() {
    const object* first = build.info->constituents[0].obj;
    const std::string& kind = first->type_text.empty() ? first->type->type_text : first->type_text;
    app->displayHelp(build.default_const->name + " – " + kind + " + " +
                     within_sentence(ambiguitestring));
}

void construct(tir_EventRecord& event) {
    const one_undo_step recorded;
    const TMPOINT where = figure_point(event.where);
    for (bool again = true; again && build.default_const;) {
        short method = 0;
        object* made = nullptr;
        if (build.default_const->select(&method, &made))
            again = complete_construction(method, made);
        else
            again = made ? take_made(made, event) : resume_designation(where);
    }
}

// Selection.

// The number shown inside a selected text that was clicked. If it stands nowhere else, its own text
// is put over its place.
object* included_number(object* text, unsigned short part) {
    const TErec& outer = *text->text();
    const insert_object* shown = search_insert_obj(part - PART_TEXT, nullptr, text->included);
    object* number = shown ? shown->object : nullptr;
    const bool typed =
        number && number->text() && number->type->number == TYPE_NUMBER &&
        (number->construction == &classe_nombre || number->construction == &classe_equation);
    if (!typed) return nullptr;
    if (!(number->display_flags & DISPLAY_IN_TEXT)) return number;
    const TMPOINT corner = shown->inc_obj_box[0];
    number->text()->pos = {outer.pos.h + corner.x, outer.pos.v + corner.y};
    return number;
}

// The number that is designated drives one component of a colour; the other two stay.
void drive_colour(const picked& chosen) {
    object* obj = std::exchange(tool.param_color_object, nullptr);
    object* number = included_object_selected(chosen.obj, chosen.part);
    if (obj && number) {
        const bool fill = tool.param_color_elmt >= DRIVES_FILL;
        MaJ_UNDO();
        param_color numbers =
            (fill ? obj->param_fillcolor : obj->param_color).value_or(param_color{});
        object** component[] = {&numbers.red, &numbers.green, &numbers.blue};
        *component[std::clamp(tool.param_color_elmt - (fill ? DRIVES_FILL : DRIVES_COLOR), 0, 2)] =
            number;
        (fill ? set_paramfillcolor_of : set_paramcolor_of)(obj, numbers.red, numbers.green,
                                                           numbers.blue);
        show_anew();
    }
    choix_menu(BACK_TO_POINTER);
}

void select_designated(bool toggle) {
    view.rect_de_selection = false;
    select_object(designated().obj, designated().part, toggle);
}

void click_on_nothing(const tir_EventRecord& event) {
    const bool shift = event.modifiers & MOD_SHIFT;
    const bool keeps_selection = tool.current_tool == TOOL_TRACE || tool.current_tool == TOOL_MACRO;
    if (shift == keeps_selection && tool.current_tool != TOOL_COLOR_NUMBER) {
        if (tool.current_tool == TOOL_TRACE && traced_object()) {
            record_change_of_looks();
            for (object* o = build.info->first; o; o = o->next) o->settings.marked = 0;
        }
        deselect_object();
        if (layers.movingdisplaydevice && layers.staticdisplaydevice)
            CopyBitmapDD(layers.movingdisplaydevice, layers.staticdisplaydevice);
    }
    track_select_rect(event.where, event.what != EV_PRESS || !mouse.mouse_is_down);
}

// Attributes.

// What the row of text sizes in the palette does to the texts that are clicked.
int text_size_change() {
    return shown_item(*bars.settings_menus[PALETTE_TEXT_SIZE]) == 2 ? TEXT_SMALLER : TEXT_BIGGER;
}

void change(const dyn_array_object& objects, int session_step) {
    record_change_of_looks();
    hide_cursor_string();
    change_object_settings(objects, tool.current_graph_tool, tool.current_tool);
    if (tool.current_tool == TOOL_ATTRIBUTE && tool.current_graph_tool & ATTR_TEXT_SIZE)
        change_object_settings(objects, 0, text_size_change());
    if (session_step) save_file_step_session(build.info, session_step);
}

dyn_array_object pinned_or_hidden(bool pinned) {
    dyn_array_object found;
    for (object* o = build.info->first; o; o = o->next)
        if (!is_built_in(o) && o->final_number &&
            (pinned ? o->settings.sticky : !o->settings.visible))
            found.push_back({o, 0});
    return found;
}

construct_class* editor_of(const object* obj) {
    switch (obj->type->number) {
        case TYPE_TEXT:
        case TYPE_PROPERTY:
            return &classe_text;
        case TYPE_NUMBER:
        case TYPE_EQUATION:
            return &classe_nombre;
        case TYPE_TABLE:
            return &classe_tabulate;
        case TYPE_FORMULA:
            return &classe_formule;
        default:
            return &classe_label;
    }
}

// A click on the text of a selected object: the object whose text is meant, or null.
object* edit_selected_object(const tir_EventRecord& event) {
    const auto [obj, part] = designated();
    const dyn_array_object& selection = *build.info->selection;
    const bool selected = std::any_of(selection.begin(), selection.end(), [&](const picked& p) {
        return p.obj == obj && p.part == part;
    });
    if (tool.current_tool != TOOL_POINTER || !selected || event.modifiers & MOD_SHIFT ||
        part < PART_LABEL || !is_user_editable(obj))
        return nullptr;
    object* number =
        obj->type->number == TYPE_TEXT && part > PART_TEXT ? included_number(obj, part) : nullptr;
    return number ? number : obj;
}

}  // namespace

void object_construction_loop(tir_EventRecord& event) {
    if (!build.info || !build.default_const) return;
    // What a button shows and hides isn't one construction: each click is a step.
    const bool begins = build.info->constituents.empty() || build.default_const == &classe_button;
    if (begins && choice.stack_de_construction.empty()) begin_undo();
    const bool asked = awaits_second_curve();
    construct(event);
    if (awaits_second_curve())
        ask_for_second_curve();
    else if (const menu_item* in_hand = asked ? find_tool(tool.last_choice) : nullptr)
        show_tool_help(*in_hand);
    update_figure_description(windows.FrontHwnd);
}

void object_selection_drag_loop(tir_EventRecord& event) {
    if (!build.info) return;
    const bool toggle = event.modifiers & MOD_SHIFT || tool.current_tool == TOOL_TRACE ||
                        tool.current_tool == TOOL_MACRO;
    if (pointer.ambiguite) {
        lev_ambig();
        if (!designated().obj) return;
        if (tool.current_tool == TOOL_COLOR_NUMBER) return drive_colour(designated());
        return select_designated(toggle);
    }
    object* obj = designated().obj;
    if (!obj) return click_on_nothing(event);
    if (is_animation_tool()) obj = included_object_selected(obj, designated().part);

    if (mouse.long_clic_or_drag || (is_animation_tool() && obj != build.info->edited_table)) {
        hide_cursor_string();
        if (mouse.mouse_is_down) deplace(event, obj);
        return;
    }
    sys->my_setcursor(mouse.cursor_finger_press);
    hide_cursor_string();
    object* text = edit_selected_object(event);
    change_active_text(nullptr);
    if (text) {
        deselect_object();
        take_tool_of(editor_of(text));
        change_active_text(text);
        put_caret(event);
    } else if (tool.current_tool == TOOL_COLOR_NUMBER) {
        drive_colour(designated());
    } else {
        select_designated(toggle);
    }
}

void object_graphic_change_loop(tir_EventRecord& event) {
    if (!build.info) return;
    if (pointer.ambiguite) lev_ambig();
    if (pointer.ambiguite) return;
    const bool pins = tool.current_tool == TOOL_FIX;
    if (designated().obj) return change({designated()}, STEP_ASPECT);
    if (!(event.modifiers & MOD_SHIFT) || !(pins || tool.current_graph_tool == ATTR_HIDE_SHOW))
        return;
    // With Shift a click on nothing frees all that is pinned, or shows all that is hidden.
    if (auto objects = pinned_or_hidden(pins); !objects.empty())
        change(objects, pins ? STEP_UNPIN_ALL : 0);
}

bool mouse_down_since_more_than(std::uint32_t ms) {
    return mouse.mouse_is_down && sys->getTickCount() - mouse.last_mouse_down_tm > ms;
}

bool can_manage_key_event(const object* obj, bool loci) {
    if (!obj) return false;
    const int type = obj->type->number;
    return type == TYPE_TABLE || type == TYPE_AXES || type == TYPE_GRID ||
           (type == TYPE_LOCUS && loci) || is_a_measure(obj);
}

}  // namespace tirva
