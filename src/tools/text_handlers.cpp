// How clicks make texts, names, numbers, measures, tables and buttons.
#include "base/numbers.h"
#include "base/screen.h"
#include "base/strings.h"
#include "base/utf8.h"
#include "editing/changes.h"
#include "editing/constructor.h"
#include "editing/drag_state.h"
#include "editing/pointer_state.h"
#include "editing/redraw.h"
#include "editing/selection.h"
#include "editing/text_entry.h"
#include "editing/undo.h"
#include "figure/codes.h"
#include "figure/compute.h"
#include "figure/geometry.h"
#include "figure/labels.h"
#include "figure/macro.h"
#include "figure/object_type.h"
#include "figure/registry.h"
#include "figure/state.h"
#include "figure/store.h"
#include "figure/tool_state.h"
#include "interaction/choice.h"
#include "measures/formulas.h"
#include "measures/state.h"
#include "platform/application.h"
#include "platform/codes.h"
#include "platform/dialog_items.h"
#include "platform/figure_view.h"
#include "platform/messages.h"
#include "platform/system.h"
#include "rendering/layers_state.h"
#include "texts/codes.h"
#include "texts/naming.h"
#include "texts/records.h"
#include "texts/state.h"
#include "texts/tables.h"
#include "toolbox/menus.h"
#include "tools/calculator.h"
#include "tools/filters.h"
#include "tools/handlers.h"
#include "tools/hints.h"
#include "tools/included_numbers.h"
#include "tools/matching.h"
#include "tools/placement.h"

#include <algorithm>
#include <bitset>

namespace tirva {
namespace {

dyn_array_object& constituents() {
    return build.info->constituents;
}
unsigned short bare(const picked& pick) {
    return pick.part & ~PART_AS_LINE;
}

// The object that the click means; null over nothing or when the user didn't choose. These tools
// make no points.
picked pick_object(object** made) {
    matching.point_dynamic_creation = false;
    return manage_pt_creation_ambig(made) ? designated() : picked{};
}
// The click went to an empty place.
bool on_nothing(const picked& pick) {
    return !pick.obj && !pointer.ambiguite;
}

void end_construction() {
    deselect_class_constits(build.default_const);
    constituents().clear();
    deselect_object();
    init_flag(FLAG_TRANSIENT);
    update_offscreen();
    layers.offscreenhaschanged = true;
}

// A text at textedit.text_left and text_top. "$1$" stands for the first number it shows. It keeps
// its distance from the parents.
object* build_text(const std::string& words, const std::vector<object*>& numbers,
                   dyn_array_object parents, const car_info* style) {
    const other_construction building(&classe_text);
    build.nb_needed_val = parents.empty() ? 1 : 3;
    constituents() = std::move(parents);
    object* text = construct_object({.compute = false, .always_new = true});
    if (!text || !text->text()) return nullptr;
    for (object* number : numbers) {
        new_insert_object(number, text->included);
        number->display_flags |= DISPLAY_IN_TEXT | DISPLAY_HAS_TEXT;
    }
    TErec& te = *text->text();
    te.text = words;
    te.flags |= TE_KEEP_FRAME;
    if (style) te.style = *style;
    const_obj(text);
    if (layers.staticdisplaydevice) DrawTMObjet(layers.staticdisplaydevice, text);
    return text;
}

constexpr std::size_t MAX_ROWS = 999;

// A number as a table shows it: thousands apart, maybe with an exponent, without its unit.
std::string table_cell(object* number) {
    if (!number || number->flags & FLAG_UNDEFINED) return "--";
    if (number->construction == &classe_calculate &&
        value_of(number).infini_inexist_indetermine & VAL_UNDEFINED)
        return "_";
    if (number->display_flags & DISPLAY_UNDEFINED) return "--";
    if (!number->text()) return {};
    const std::string& text = number->text()->text;
    std::size_t end = 0;
    for (; end < text.size(); ++end) {
        const char c = text[end];
        if (c == ' ' ? end + 1 == text.size() || !is_digit(text[end + 1])
                     : c != 'e' && c != 'E' && std::isalpha((unsigned char)c))
            break;
    }
    return text.substr(0, end);
}

std::vector<std::string> present_row(const object* table) {
    std::vector<std::string> row;
    for (std::size_t i = 1; i < table->parents.size(); i += 2)
        row.push_back(table_cell(table->parents[i]));
    return row;
}

}  // namespace

signed char select_prop(short* method, object** made) {
    if (is_placement(method, made)) return 1;
    filters.mask_object = false;
    return default_select(method, made) ? await_placement(*method, 150, 20) : 0;
}

// The measure shows in a text of its own, which can say more than the number.
signed char select_text_dep(short* method, object** made) {
    if (!default_select(method, made)) return 0;
    adjust_measure_position(build.default_const, *method);
    textedit.text_right = textedit.text_left + 50;
    textedit.text_bottom = textedit.text_top + 20;
    bool created = false;
    object* measure = construct_object({.method = *method, .created = &created});
    *made = measure && !created ? attache_text(measure) : measure;
    // One that others are computed from has outlived its text.
    if (measure && *made == measure && (created || measure->display_flags & DISPLAY_IN_TEXT))
        *made = build_text(mark_object_str(1), {measure}, constituents(), &measure->text()->style);
    end_construction();
    return 0;
}

namespace {

// A coordinate of a point in axes: 0 x, 1 y.
object* coordinate(const picked& point, const picked& axes, int which) {
    for (object* obj : point.obj->children)
        if (obj->construction == &classe_equation && obj->method == OF_A_POINT &&
            obj->math_info.format() == which && obj->parents.size() == 2 &&
            obj->parents[1] == axes.obj)
            return obj;
    constituents() = {point, axes};
    object* number = construct_object({.compute = false, .always_new = true});
    if (!number) return nullptr;
    number->math_info.format(which);
    number->math_info.typeunite(axes.obj->math_info.typeunite());
    const_obj(number);
    return number;
}

object* text_that_shows(const object* a, const object* b) {
    for (object* text = build.info->first; text; text = text->next)
        if (search_insert_obj(0, a, text->included) && search_insert_obj(0, b, text->included))
            return text;
    return nullptr;
}

// Coordinates begin at their point, or behind its name where that stands in their way: A (2, 3).
TMPOINT coordinates_place(object* point) {
    const TMPOINT place = {to_pixel(value_of(point).h), to_pixel(value_of(point).v)};
    if (!point->text() || point->text()->text.empty()) return place;
    const TMRECT name = define_text_contentrectV2(point);
    const bool free = name.right <= place.x || name.left >= place.x + 100 ||
                      name.bottom <= place.y || name.top >= place.y + 20;
    return free ? place : TMPOINT{name.right, point->text()->pos.v};
}

object* show_coordinates(const picked& point, const picked& axes) {
    object *x = coordinate(point, axes, 0), *y = coordinate(point, axes, 1);
    if (!x || !y) return nullptr;
    if (object* text = text_that_shows(x, y)) return text;
    const TMPOINT place = coordinates_place(point.obj);
    textedit.text_left = place.x;
    textedit.text_top = place.y;
    textedit.text_right = textedit.text_left + 100;
    textedit.text_bottom = textedit.text_top + 20;
    return build_text("(" + mark_object_str(1) + lang.sep_coord + " " + mark_object_str(2) + ")",
                      {x, y}, {point}, nullptr);
}

}  // namespace

signed char select_equa(short* method, object** made) {
    if (designated().obj && type_of(designated().obj) != TYPE_AXES)
        choice.val_select_equa = build.val_default[0];
    if (!default_select(method, made)) return 0;
    dyn_array_object& chosen = constituents();
    if (chosen.size() == 1)  // the only axes are taken without being picked
        for (object* obj = build.info->first; obj && chosen.size() == 1; obj = obj->next)
            if (type_of(obj) == TYPE_AXES) chosen.push_back({obj});
    if (chosen.size() < 2) return 0;
    if (type_of(chosen[0].obj) == TYPE_AXES) std::swap(chosen[0], chosen[1]);
    if (type_of(chosen[0].obj) != TYPE_POINT) {
        build.val_default[0] = choice.val_select_equa;
        return 1;
    }
    const picked point = chosen[0], axes = chosen[1];
    *made = show_coordinates(point, axes);
    end_construction();
    return 0;
}

signed char select_text(short* method, object** made) {
    *method = 0;
    build.nb_needed_val = 1;
    const picked pick = pick_object(made);
    if (on_nothing(pick)) {
        init_flag(FLAG_TRANSIENT);
        constituents().clear();
        frame_at_pointer(100, 20);
        change_active_text(nullptr);
        delete_empty_text_objects();
        return 1;
    }
    if (!pick.obj) return 0;
    object* edited = windows.texteditwindow ? build.info->active_text : nullptr;
    const int type = type_of(pick.obj);
    const bool words = (type == TYPE_TEXT && bare(pick) <= PART_TEXT) || type == TYPE_PROPERTY ||
                       type == TYPE_BUTTON;
    const bool goes_in = is_type(edited, TYPE_TEXT) && pick.obj != edited && !words;
    if (goes_in) introduce_number_in_text_window(included_object_selected(pick.obj, bare(pick)));
    *made = goes_in ? edited : pick.obj;
    return 0;
}

signed char select_number(short* method, object** made) {
    *method = 0;
    const picked pick = pick_object(made);
    if (on_nothing(pick)) {
        constituents().clear();
        frame_at_pointer(100, 20);
        change_active_text(nullptr);
        return 1;
    }
    if (!pick.obj) return 0;
    *made = pick.obj;
    if (type_of(pick.obj) != TYPE_TEXT) return 0;
    const unsigned short part = bare(pick);
    const insert_object* shown =
        part > PART_TEXT ? search_insert_obj(part - PART_TEXT, nullptr, pick.obj->included)
                         : nullptr;
    if (!shown) {
        build.default_const = &classe_text;
        select_corresponding_menu(&classe_text);
    } else if (type_of(shown->object) == TYPE_NUMBER && shown->object->text()) {
        const auto& around = pick.obj->text()->pos;
        if (shown->object->display_flags & DISPLAY_IN_TEXT)  // else it has a place of its own
            shown->object->text()->pos = {around.h + shown->inc_obj_box[0].x,
                                          around.v + shown->inc_obj_box[0].y};
        *made = shown->object;
    }
    return 0;
}

// The keys typed next write the name.
signed char select_label(short* method, object** made) {
    *method = 0;
    const picked pick = pick_object(made);
    object* obj = pick.obj ? included_object_selected(pick.obj, bare(pick)) : nullptr;
    *made = obj;
    if (!obj || of_text_type(obj)) return 0;
    const bool nameless = !obj->text(), point = type_of(obj) == TYPE_POINT;
    if (nameless) {
        add_text_to_obj(obj);
        obj->text()->size.width = 30;
    }
    if (!nameless && (point || bare(pick) >= PART_LABEL || obj == build.info->active_text))
        return 0;
    const TMPOINT place =
        point ? getDefaultTextPosition(obj)
              : TMPOINT{to_pixel(build.val_default[0].h), to_pixel(build.val_default[0].v)};
    obj->text()->pos = {place.x, place.y};
    attach_name_to_object(obj, true);
    return 0;
}

namespace {

// The next clicks add objects to this button, which shows them meanwhile.
void fill_button(object* button) {
    restitue_etat_bouton_selectione();
    deselect_object();
    choice.restitue_bouton_enfonce = button->display_flags & DISPLAY_PRESSED;
    button->display_flags &= ~DISPLAY_PRESSED;
    constituents() = {{button}};
    for (object* obj : button->button_objects) {
        obj->settings.visible = 1;
        constituents().push_back({obj});
    }
    matching.button_clicks.clear();
    update_offscreen();
    layers.offscreenhaschanged = true;
}

// An object comes to the button being filled, or goes.
void change_button(const picked& pick) {
    dyn_array_object& chosen = constituents();
    MaJ_UNDO();
    if (ajoute_object_to_bouton(pick.obj, chosen[0].obj))
        chosen.push_back(pick);
    else
        chosen.erase(std::ranges::find(chosen, pick.obj, &picked::obj));
}

void leave_button() {
    restitue_etat_bouton_selectione();
    deselect_object();
    constituents().clear();
}

}  // namespace

void take_back_from_button() {
    object* last = nullptr;
    for (auto& clicks = matching.button_clicks; !last && !clicks.empty(); clicks.pop_back())
        last = with_identity(clicks.back());
    if (last)
        change_button({last});
    else
        leave_button();
    filtre_select(build.default_const);
}

signed char select_button(short* method, object** made) {
    if (is_placement(method, made)) {
        constituents().clear();
        choice.restitue_bouton_enfonce = false;
        matching.button_clicks.clear();
        // A double click sets no size.
        if (std::max(textedit.text_right - textedit.text_left,
                     textedit.text_bottom - textedit.text_top) <= SMALLEST_BUTTON) {
            textedit.text_right = textedit.text_left + 100;
            textedit.text_bottom = textedit.text_top + 20;
        }
        return 1;
    }
    filters.mask_object = false;
    const picked pick = pick_object(made);
    const dyn_array_object& chosen = constituents();
    if (on_nothing(pick)) {
        leave_button();
        return await_placement(0, 0, 0);
    }
    if (!pick.obj) return 0;
    object* filled = chosen.empty() ? nullptr : chosen[0].obj;
    const bool button = type_of(pick.obj) == TYPE_BUTTON, option = sys->modifierKeyDown(MOD_OPTION);
    if (button && (!option || pick.obj == filled)) {
        fill_button(pick.obj);
    } else if (type_of(filled) == TYPE_BUTTON) {
        matching.button_clicks.push_back(pick.obj->identity);
        change_button(pick);
    }
    return 0;
}

namespace {

// Two parents more: what heads the column, and the measure whose values it keeps.
void add_column(object* table, object* measure) {
    MaJ_UNDO();
    auto& rows = table->text()->rows;
    drag.nouvelle_valeur_parceque_bouge = true;
    // Nothing changed since the last row: it is made again with the new column.
    if (!rows.empty() && rows.back() == present_row(table)) rows.pop_back();
    for (auto& row : rows) row.push_back("-");
    add_parent(table, attache_text(measure));
    add_parent(table, measure);
    parents_changed();
    const_table_manuel(table);
    widen_table(table);
    show_anew();
}

}  // namespace

signed char select_table(short* method, object** made) {
    *method = 0;
    const picked pick = pick_object(made);
    object*& table = build.info->edited_table;
    choice.text_en_cours = false;
    if (on_nothing(pick) && !table) {
        MaJ_UNDO();
        frame_at_pointer(100, 100);
        build.nb_needed_val = 0;
        constituents().clear();
        table = *made = construct_object({.compute = false});
        show_anew();
    } else if (pick.obj && pick.obj == table) {
        *made = table;
    } else if (pick.obj && table) {
        object* measure = included_object_selected(pick.obj, bare(pick));
        if (is_a_measure(measure)) add_column(table, measure);
    }
    return 0;
}

namespace {

// The result leaves the calculator for the figure.
object* place_result() {
    if (!take_formula()) return nullptr;
    object* result = construct_object();
    supp_current_formula();
    if (!result) return nullptr;
    return build_text(Resultstr + " " + mark_object_str(1), {result}, {},
                      &defaults.def_sett[SETT_TEXT].style);
}

// The letter of a number in the formula, from 1: its own, or the first that stands for none there;
// 0 when all do.
unsigned short letter_of(object* number) {
    std::bitset<27> taken;
    for (const picked& p : constituents()) {
        if (p.obj == number) return p.part;
        if (p.part >= 1 && p.part <= 26)
            taken[p.part] = calc.variables_formule_courante[p.part - 1];
    }
    for (unsigned short letter = 1; letter <= 26; ++letter)
        if (!taken[letter]) {
            constituents().push_back({number, letter});
            return letter;
        }
    return 0;
}

}  // namespace

signed char select_calculate(short* method, object** made) {
    *method = 0;
    if (choice.text_en_cours && !designated().obj) {
        choice.text_en_cours = false;
        *made = calc.change_calcul ? nullptr : place_result();
        if (*made) end_construction();
        return 0;
    }
    const picked pick = pick_object(made);
    if (!pick.obj || !calc.wcalculette) return 0;
    object* number = included_object_selected(pick.obj, bare(pick));
    const std::string formula = calc.items ? calc.items->getDlgItemText(CALC_FORMULA) : "";
    const bool first = !constituents().empty() && constituents()[0].obj == number;
    if (formula.size() == 1 && first && number->construction == &classe_calculate) {
        insert_formule_in_calculette(number);
        return 0;
    }
    check_constits_in_formule();
    if (const unsigned short letter = letter_of(number)) {
        const char text[] = {char('a' - 1 + letter), '\0'};
        calc.wcalculette->sendMessage(EM_REPLACESEL, 0, reinterpret_cast<std::intptr_t>(text));
        supp_current_result();
    }
    return 0;
}

namespace {

void say_of_tool(const std::string& words) {
    app->displayHelp(build.default_const->name + " – " + words);
}

// Which letter the next number stands for, else what the tool does.
void say_what_is_awaited(bool number) {
    if (number)
        say_of_tool(apply_exp_m_str[1] + " " + next_variable());
    else if (const menu_item* in_hand = find_tool(tool.last_choice))
        show_tool_help(*in_hand);
}

}  // namespace

// An expression, then a number for each of its variables; axes instead of x plot it.
signed char select_calculate_2(short* method, object** made) {
    constexpr short PLOT = 1;
    dyn_array_object& chosen = constituents();
    if (is_placement(method, made)) {
        std::ranges::rotate(chosen, chosen.begin() + 1);  // the expression comes last
        return 1;
    }
    filters.mask_object = false;
    const picked pick = pick_object(made);
    if (!pick.obj) return 0;
    object* obj = included_object_selected(pick.obj, bare(pick));
    chosen.push_back({obj, pick.part});
    if (chosen.size() == 1 && obj->text()) cherche_variables_formule_courante(obj->text()->text);
    auto count = [&](int type) {
        return std::ranges::count_if(chosen,
                                     [=](const picked& p) { return type_of(p.obj) == type; });
    };
    const int missing = calc.nb_variables_formule_courante - int(count(TYPE_NUMBER));
    if (count(TYPE_AXES)) {
        if (fault_in(chosen[0].obj->text()->text) != FORMULA_GOOD) {
            end_construction();
            say_of_tool(NonExecutablestr);
            return 0;
        }
        *method = PLOT;
        say_what_is_awaited(missing > 1);
        return missing <= 1;
    }
    say_what_is_awaited(missing > 0);
    return missing > 0 ? 0 : await_placement(0, 150, 20);
}

namespace {

// Whether a macro makes something that the user places.
bool as_number_to_positionne(const macro_def* macro) {
    return macro && std::ranges::any_of(macro->objects, [](const macro_object& step) {
               const int type = step.construction ? step.construction->type->number : 0;
               return step.final &&
                      ((type >= TYPE_TEXT && type <= TYPE_EQUATION) || type == TYPE_FORMULA);
           });
}

bool has_kept_objects(const construct_class& macro) {
    return std::ranges::any_of(macro.methods, [](const auto& method) {
        const auto kept = build.info->method_slots.find(method.get());
        return kept != build.info->method_slots.end() &&
               std::ranges::any_of(kept->second, [](const picked& p) { return p.obj; });
    });
}

// The pick isn't enough: objects kept for the other places complete it, before or after it.
signed char complete_with_kept_objects(short* method, object** made) {
    construct_class* macro = build.default_const;
    const bool made_here = *made && (*made)->flags & FLAG_ON_THE_FLY;
    const dyn_array_object candidates = made_here ? dyn_array_object() : pointer.lequel;
    if (!constituents().empty()) supp_constits(false, true);
    pointer.lequel = candidates;
    signed char complete = select_default_object(macro, method, false, true);
    if (!complete) complete = default_select_macro(method, made);
    if (!complete) {
        complete = select_default_object(macro, method, false, false);
        if (!complete && matching.new_object_select && constituents().size() > 1)
            supp_constits(false, true);
    }
    filtre_select(macro);
    return complete;
}

}  // namespace

signed char select_macro(short* method, object** made) {
    if (is_placement(method, made)) return 1;
    construct_class* macro = build.default_const;
    const bool option = sys->modifierKeyDown(MOD_OPTION);
    const bool nothing = !designated().obj && !pointer.create_point && !pointer.with_showing;
    if (option && nothing && constituents().empty()) {
        select_default_object(macro, method, true, false);
        return 0;
    }
    const bool asks = pointer.ambiguite || pointer.with_showing;
    signed char complete = default_select_macro(method, made);
    if (!complete && !option && !asks && has_kept_objects(*macro))
        complete = complete_with_kept_objects(method, made);
    if (!complete) return 0;
    return as_number_to_positionne(macro->methods[std::size_t(*method)]->definition.get())
               ? await_placement(*method, 30, 12)
               : 1;
}

bool takes_row(const object* table) {
    const TErec* text = table->text();
    return text && text->rows.size() < MAX_ROWS &&
           (drag.nouvelle_valeur_parceque_bouge || text->rows.empty() ||
            text->rows.back() != present_row(table));
}

void const_table_manuel(object* table) {
    if (!table->text()) return;
    if (!takes_row(table)) {
        sys->beep();
        return choix_menu(BACK_TO_POINTER);
    }
    table->text()->rows.push_back(present_row(table));
    drag.nouvelle_valeur_parceque_bouge = false;
}

}  // namespace tirva
