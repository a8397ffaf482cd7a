#include "interaction/keys.h"

#include "base/utf8.h"
#include "editing/deletion.h"
#include "editing/drag_state.h"
#include "editing/pointer_state.h"
#include "editing/redraw.h"
#include "editing/selection.h"
#include "editing/session.h"
#include "editing/text_entry.h"
#include "editing/undo.h"
#include "figure/codes.h"
#include "figure/labels.h"
#include "figure/macro_state.h"
#include "figure/object_type.h"
#include "figure/registry.h"
#include "figure/store.h"
#include "figure/tool_state.h"
#include "interaction/animation.h"
#include "interaction/choice.h"
#include "interaction/drag.h"
#include "interaction/kept_typing.h"
#include "interaction/loops.h"
#include "interaction/number_entry.h"
#include "interaction/text_editor.h"
#include "measures/state.h"
#include "measures/units.h"
#include "platform/alerts.h"
#include "platform/codes.h"
#include "platform/commands.h"
#include "platform/figure_view.h"
#include "platform/messages.h"
#include "platform/system.h"
#include "texts/active_text.h"
#include "texts/naming.h"
#include "texts/records.h"
#include "texts/state.h"
#include "texts/tables.h"
#include "toolbox/menus.h"
#include "tools/designation.h"
#include "tools/handlers.h"
#include "tools/matching.h"

#include <algorithm>
#include <utility>
#include <vector>

namespace tirva {
namespace {

constexpr std::uint32_t NEW_ROW_SHOWN = 500;  // ms

bool edits_text() {
    return build.default_const == &classe_text || build.default_const == &classe_nombre ||
           build.default_const == &classe_tabulate || build.default_const == &classe_formule;
}

bool is_character(std::uint32_t key) {
    return !my_iscntrl(key) && (key < KEY_LEFT || key > KEY_LAST);
}

object* only_selected() {
    const dyn_array_object& selection = *build.info->selection;
    return selection.size() == 1
               ? included_object_selected(selection.front().obj, selection.front().part)
               : nullptr;
}

// The active text is a name that the next keys go on with.
bool is_being_named() {
    const object* obj = build.info->active_text;
    return can_be_named(obj) &&
           (build.default_const || (tool.current_tool == TOOL_POINTER && only_selected() == obj));
}

// Backspace takes its last digit.
bool types_number() {
    return tool.current_tool == TOOL_POINTER && number_in_hand();
}

// While a point is dragged, or the table's tool is in hand, a key records the present values.
bool records_row(std::uint32_t key) {
    const bool letter = key == 'a' || key == 'A';
    return build.info->edited_table &&
           (key == KEY_TAB ||
            (letter && (build.drag_en_cours || build.default_const == &classe_tabulate)));
}

void record_row() {
    object* table = build.info->edited_table;
    if (table->parents.empty() || (build.drag_en_cours && !drag.nouvelle_valeur_parceque_bouge))
        return sys->beep();
    if (!takes_row(table)) return const_table_manuel(table);  // which says so
    if (building())
        record_begun();
    else if (!build.drag_en_cours)
        MaJ_UNDO();
    _do_dirty(build.info);
    add_table_row();
    if (build.drag_en_cours) {
        drag.table_row_shown_until = sys->getTickCount() + NEW_ROW_SHOWN;
        redraw_list_only();
    } else {
        show_anew();
    }
    save_file_step_session(build.info, STEP_TABLE_ROW);
}

bool takes_key(const object* obj, std::uint32_t key) {
    return accept_char_entry(obj, key) ||
           (obj->type->number == TYPE_LOCUS && (key == '+' || key == '-'));
}

std::pair<std::string, int> digits_shown(const object* obj) {
    return {obj->text() ? obj->text()->text : "", decimals(obj)};
}

// One undo step for all of them. False when none takes the key.
bool give_key(std::vector<object*> objects, tir_EventRecord& event, int session_step) {
    std::erase_if(objects, [&](const object* o) { return !o || !takes_key(o, event.message); });
    if (objects.empty()) return false;
    begin_undo();
    bool taken = false, changed = false;
    for (object* obj : objects) {
        const auto digits = digits_shown(obj);
        if (!apply_key(event, obj)) continue;
        taken = true;
        // Keys also move the caret of a number, or find no room in it.
        changed |= !is_type(obj, TYPE_NUMBER) || digits_shown(obj) != digits;
    }
    if (!taken) return true;
    // From now on Backspace takes a digit, not the number.
    if (objects.size() == 1 && is_type(objects[0], TYPE_NUMBER)) set_active_text(objects[0]);
    if (!changed) return true;
    record_begun();
    save_file_step_session(build.info, session_step);
    return true;
}

bool give_to_active_text(tir_EventRecord& event) {
    object* obj = build.info->active_text;
    const dyn_array_object& selection = *build.info->selection;
    const picked first = selection.empty() ? picked{} : selection.front();
    if (!obj || (tool.current_tool == TOOL_POINTER &&
                 included_object_selected(first.obj, first.part) != obj))
        return false;
    if (is_being_named() && !takes_key(obj, event.message)) {
        const bool used = is_character(event.message) && name_object_a_la_volee(event.message);
        if (used) save_file_step_session(build.info, STEP_NAME);
        return used;
    }
    bool several = false;
    object* number = is_included_nb_selected(&several);
    if (several) return false;
    return give_key({number ? number : obj}, event, number ? STEP_NUMBER : STEP_TEXT);
}

bool give_to_selection(tir_EventRecord& event) {
    std::vector<object*> objects;
    for (const picked& p : *build.info->selection) {
        object* obj = included_object_selected(p.obj, p.part);
        if (can_manage_key_event(obj, true)) objects.push_back(obj);
    }
    return give_key(std::move(objects), event, STEP_CHANGE);
}

bool start_name(std::uint32_t key) {
    object* obj = only_selected();
    if (!obj || obj->text() || !is_character(key) || !can_be_named(obj)) return false;
    MaJ_UNDO();
    set_active_text(obj);
    name_object_a_la_volee(key);
    save_file_step_session(build.info, STEP_NAME);
    return true;
}

// The figure gets no key while a box is open.
void type_into(TirvaTextEditor& box, std::uint32_t key) {
    std::string letter;
    if (is_character(key)) append_character(letter, key);
    if (!letter.empty()) box.type(letter);
}

// Clearing.

bool clear_in_text_box() {
    if (!windows.texteditwindow) return false;
    MessageTarget& box = *windows.texteditwindow;
    int selection[2] = {};
    box.sendMessage(EM_EXGETSEL, 0, reinterpret_cast<std::intptr_t>(selection));
    if (selection[0] == selection[1]) {
        ++selection[1];
        box.sendMessage(EM_EXSETSEL, 0, reinterpret_cast<std::intptr_t>(selection));
    }
    box.sendMessage(EM_REPLACESEL, 0, reinterpret_cast<std::intptr_t>(""));
    return true;
}

// The row or column that was clicked, when there is one.
void clear_in_table(object* table) {
    auto size = [&] { return table->parents.size() + table->text()->rows.size(); };
    const std::size_t before = size();
    begin_undo();
    supprime_ligne_colonne(table);
    if (size() == before) return;
    record_begun();
    show_anew();
}

// Typed amid the construction in progress. A click may also bring back a hidden point, which keeps
// its name.
bool has_new_letters(const object* obj) {
    const auto& begun = build.info->before_construction;
    const auto& before = begun ? begun : build.info->undo_copy;  // it goes there
    const current_figure_guard earlier(before.get());
    const object* was = before ? with_identity(obj->identity) : nullptr;
    const std::size_t former = was && was->text() ? was->text()->text.size() : 0;
    return obj->text()->text.size() > former;
}

void take_back_last_constituent() {
    const bool polygon = build.default_const->type->number == TYPE_POLYGON;
    supp_constits(true, true);
    if (!building()) construction_given_up(build.info);
    const dyn_array_object& left = build.info->constituents;
    if (!left.empty() && left.back().obj->flags & FLAG_ON_THE_FLY)
        change_active_text(left.back().obj);  // letters go to it again
    const menu_item* in_hand = find_tool(tool.last_choice);
    if (in_hand && build.info->constituents.empty()) show_tool_help(*in_hand);
    if (!polygon) curseur_select(figure_point(mouse.fig_mouse_pos));
    show_anew();
}

}  // namespace

void do_command_key(unsigned key) {
    if (key != KEY_ESCAPE) return;
    mouse.mouse_is_down = false;  // a press under way is given up
    if (windows.pulldownmenuwindow) return choix_menu(tool.last_choice);
    if (build.info && tool.current_tool == TOOL_POINTER) {
        deselect_object();
        curseur_select(figure_point(mouse.fig_mouse_pos));
    }
    choix_menu(BACK_TO_POINTER);
}

object* number_in_hand() {
    object* obj = build.info ? build.info->active_text : nullptr;
    const bool takes_digits = obj && obj->type->number == TYPE_NUMBER && obj->text() &&
                              !windows.texteditwindow && accept_char_entry(obj, KEY_BACKSPACE);
    return takes_digits && (tool.current_tool != TOOL_POINTER || only_selected() == obj) ? obj
                                                                                         : nullptr;
}

void HandleKeyDown(tir_EventRecord& event) {
    const std::uint32_t key = event.message;
    if (!build.info || event.modifiers & (MOD_COMMAND | MOD_OPTION)) return;
    if (TirvaTextEditor* box = open_editing_box()) {
        if (box->takes_scripts() || !records_row(key)) return type_into(*box, key);
        const kept_typing typing;
        change_active_text(nullptr);
        return record_row();
    }
    if (key == KEY_BACKSPACE && !types_number() && do_clear_command()) return;
    if (records_row(key)) return record_row();
    if (build.drag_en_cours) {
        dragging(event, drag.obj_move);
        return;
    }
    if (give_to_active_text(event)) return;
    if (tool.current_tool == TOOL_POINTER && key != KEY_BACKSPACE && key != KEY_RETURN &&
        (give_to_selection(event) || start_name(key)))
        return;
    if (key == KEY_RETURN && multi_animation()) deplace(event, nullptr);
}

bool do_clear_command() {
    if (!build.info) return false;
    if (clear_in_text_box()) return true;
    object* active = build.info->active_text;
    if (active && active == build.info->edited_table) {
        clear_in_table(active);
        return true;
    }
    const bool clicked = build.default_const && !edits_text() &&
                         (!build.info->constituents.empty() || choice.text_en_cours);
    // Letters came after the last click.
    if (active && active->text() && is_being_named() && (!clicked || has_new_letters(active))) {
        name_object_a_la_volee(KEY_BACKSPACE);
        return true;
    }
    if (clicked) {
        take_back_last_constituent();
        return true;
    }
    if (tool.current_tool != TOOL_POINTER) return false;
    view.rect_de_selection = false;
    if (build.info->selection->empty()) return true;  // Undo still brings back what was deleted
    MaJ_UNDO();
    supp_select_object(nullptr);
    save_file_step_session(build.info, STEP_DELETE);
    return true;
}

}  // namespace tirva
