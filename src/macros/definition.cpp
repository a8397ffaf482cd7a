#include "macros/definition.h"

#include "base/interface_text.h"
#include "base/lists.h"
#include "base/numbers.h"
#include "base/palette.h"
#include "base/strings.h"
#include "editing/description.h"
#include "editing/identity.h"
#include "editing/selection.h"
#include "figure/codes.h"
#include "figure/default_settings.h"
#include "figure/macro.h"
#include "figure/object.h"
#include "figure/object_type.h"
#include "figure/registry.h"
#include "figure/store.h"
#include "figure/types.h"
#include "macros/usage.h"
#include "measures/formulas.h"
#include "platform/alerts.h"
#include "platform/application.h"
#include "platform/commands.h"
#include "texts/locale.h"
#include "texts/records.h"
#include "toolbox/menus.h"
#include "toolbox/state.h"
#include "tools/handlers.h"
#include "tools/previews.h"

#include <algorithm>

namespace tirva {

namespace {

using objects = std::vector<object*>;

bool carries(const object* obj, std::uint32_t mark) {
    return obj->display_flags & mark;
}

// A click on a number in a text means the number.
object* meant(const picked& chosen) {
    return included_object_selected(chosen.obj, chosen.part);
}

// The numbers that a click on a measure's own text means: a point has two coordinates.
objects numbers_meant(const picked& chosen) {
    object* number = meant(chosen);
    objects numbers{number};
    if (type_of(number) == TYPE_NUMBER && type_of(chosen.obj) == TYPE_TEXT &&
        !chosen.obj->parents.empty())
        for (const insert_object& shown : chosen.obj->included)
            if (shown.object != number && shown.object->construction == number->construction &&
                shown.object->parents == number->parents)
                numbers.push_back(shown.object);
    return numbers;
}

// How many of its parents belong to an object: the points that it was drawn through. What a
// perpendicular stands on doesn't, nor the hidden point that gives a compass its radius.
std::size_t init_suppl(const object* obj) {
    const construct_class* const drawn_through_points[] = {
        &classe_segment,  &classe_vecteur, &classe_droite, &classe_demidroite,
        &classe_triangle, &classe_polyreg, &classe_cercle, &classe_polygone,
        &classe_arc,      &classe_conic,   &classe_angle,  &classe_axe};
    if (!contains(drawn_through_points, obj->construction)) return 0;
    const objects& parents = obj->parents;
    const bool hidden_radius = obj->construction == &classe_cercle && parents.size() == 2 &&
                               parents[1] && !parents[1]->final_number;
    return hidden_radius ? 1 : parents.size();
}

objects with_parents(object* obj) {
    objects all = obj->parents;
    all.resize(init_suppl(obj));
    all.push_back(obj);
    return all;
}

// The work of one definition. An error is the text that explains it.
struct Definition {
    const std::string* error = nullptr;
    std::string missing;  // what it names

    void take_initial_objects();
    void mark_finals();
    void trace_back();
    void collect_steps();
    std::shared_ptr<construct_method> build_method();

private:
    void mark_needed(object* obj);
    void find_missing();
    objects all_results() const;
    void number_places();
    macro_object describe(object* obj, bool final) const;

    objects known;  // the initial objects, each after its parents
    objects steps;
};

void Definition::take_initial_objects() {
    for (const picked& chosen : build.info->initial_objects) {
        object* initial = meant(chosen);
        int type = type_of(initial);
        if (type == TYPE_TEXT || type == TYPE_PROPERTY || type == TYPE_EQUATION)
            error = &macrowithtext;
        if (error) return;
        objects all = with_parents(initial);
        std::size_t had = build.info->final_objects.size();
        std::erase_if(build.info->final_objects,
                      [&](const picked& p) { return contains(all, meant(p)); });
        if (had && build.info->final_objects.empty()) error = &Initdansfinauxstr;
        known.insert(known.end(), all.begin(), all.end());
    }
}

void Definition::mark_needed(object* obj) {
    if (obj) obj->display_flags |= contains(known, obj) ? DISPLAY_REACHED : DISPLAY_NEEDED;
}

void Definition::mark_finals() {
    const dyn_array_object& finals = build.info->final_objects;
    auto is_final = [&](const insert_object& shown) {
        return std::ranges::find(finals, shown.object, meant) != finals.end();
    };
    for (const picked& chosen : finals) {
        object* final = meant(chosen);
        if (type_of(final) == TYPE_TEXT && std::ranges::none_of(final->included, is_final))
            error = &macrowithtext;
        if (error) return;
        if (contains(known, final)) continue;
        for (object* number : numbers_meant(chosen)) number->display_flags |= DISPLAY_NEEDED;
        if (type_of(final) == TYPE_NUMBER && type_of(chosen.obj) == TYPE_TEXT &&
            !chosen.obj->parents.empty())
            chosen.obj->display_flags |= DISPLAY_NEEDED;
    }
}

// Marks all that the final objects are built from, back to the initial ones.
void Definition::trace_back() {
    // Numbers that drive a colour may come later in the list than what they colour.
    for (object* obj = build.info->last; obj;) {
        object* later = nullptr;
        if (carries(obj, DISPLAY_NEEDED)) {
            for (object* parent : obj->parents) {
                if (!parent) continue;
                if (obj->construction == &classe_polyreg &&
                    parent->construction == &classe_point_polyreg)
                    error = &no_polygon_in_macro_str;
                mark_needed(parent);
            }
            for (const auto& colors : {obj->param_color, obj->param_fillcolor})
                for (object* number :
                     colors ? objects{colors->red, colors->green, colors->blue} : objects())
                    if (number && !carries(number, DISPLAY_NEEDED | DISPLAY_REACHED)) {
                        mark_needed(number);
                        if (number->index > obj->index && (!later || number->index > later->index))
                            later = number;
                    }
        }
        obj = later ? later : obj->prev;
    }
}

// A step is needed and depends on the initial objects; a need that doesn't can't be met.
void Definition::collect_steps() {
    for (object* obj : known) obj->display_flags |= DISPLAY_REACHED;
    auto reached = [](const object* o) { return o && carries(o, DISPLAY_REACHED); };
    for (object* obj = build.info->first; obj; obj = obj->next) {
        if (type_of(obj) != TYPE_GRID &&
            (std::any_of(obj->parents.begin(), obj->parents.end(), reached) ||
             std::any_of(obj->included.begin(), obj->included.end(),
                         [&](const insert_object& shown) { return reached(shown.object); })))
            obj->display_flags |= DISPLAY_REACHED;
        if (!carries(obj, DISPLAY_NEEDED)) continue;
        if (reached(obj) && obj->construction != &classe_intersection) steps.push_back(obj);
    }
    if (!error) find_missing();
}

// Names one that a step is built on, if there is any: what that is made of need not be chosen.
void Definition::find_missing() {
    const auto rank = [](const object* obj) {
        const auto is_step = [](const object* o) {
            return carries(o, DISPLAY_NEEDED) && carries(o, DISPLAY_REACHED);
        };
        return carries(obj, DISPLAY_REACHED) || !carries(obj, DISPLAY_NEEDED) ? 0
               : std::ranges::any_of(obj->children, is_step)                  ? 2
                                                                              : 1;
    };
    const object* found = nullptr;
    for (const object* obj = build.info->first; obj; obj = obj->next)
        if (rank(obj) > (found ? rank(found) : 0)) found = obj;
    if (!found) return;
    const textual_object words = prepare_textual_object(found);
    missing = words.name.empty() ? words.type : type_construction_str(found) + " " + words.name;
    error = &ImposMacrostr;
}

// What shows along with a final object is final too: its points, and the text round a number.
objects Definition::all_results() const {
    objects results;
    for (const picked& chosen : build.info->final_objects) {
        std::ranges::copy(with_parents(meant(chosen)), std::back_inserter(results));
        std::ranges::copy(numbers_meant(chosen), std::back_inserter(results));
        results.push_back(chosen.obj);
    }
    return results;
}

void Definition::number_places() {
    for (object* obj = build.info->first; obj; obj = obj->next) obj->index = 0;
    std::uint32_t place = 0;
    for (object* obj : known) obj->index = ++place;
    for (object* obj : steps) obj->index = ++place;
}

// The text with its marks counted on from 1; what is no step loses its mark.
void describe_text(const object* text, const objects& steps, macro_object& step) {
    const std::string from =
        coordsep_fromLang2US(const_cast<object*>(text)->text()->text, text->included);
    for (std::size_t i = 0; i < from.size();) {
        int length = 0;
        const insert_object* shown =
            from[i] == '$'
                ? is_insert_object(std::string_view(from).substr(i), text->included, length)
                : nullptr;
        if (!shown) {
            step.text += from[i++];
            continue;
        }
        i += length;
        if (!contains(steps, shown->object)) continue;
        step.included.push_back(shown->object->index);
        step.text += mark_object_str(int(step.included.size()));
    }
}

macro_object Definition::describe(object* obj, bool final) const {
    macro_object step;
    step.final = final;
    step.construction = obj->construction;
    step.method = obj->method;
    step.math_info = obj->math_info;
    step.nb_values = static_cast<unsigned short>(obj->values.size());
    if (step.final) {
        auto place_of = [](const object* number) { return number ? number->index : 0; };
        if (const auto& c = obj->param_color)
            step.param_color = {place_of(c->red), place_of(c->green), place_of(c->blue)};
        if (const auto& c = obj->param_fillcolor)
            step.param_fillcolor = {place_of(c->red), place_of(c->green), place_of(c->blue)};
    }
    objects parents = obj->parents;
    if (obj->construction == &classe_ptint) parents = obj->parents[0]->parents;
    if (obj->construction == &classe_locus) {
        parents = {obj->parents.front(), obj->parents.back()};
        step.nb_values = static_cast<unsigned short>(obj->math_info.nb_pts());
        step.method = type_of(parents[1]) == TYPE_POINT  ? 0
                      : type_of(parents[1]) == TYPE_LINE ? 1
                                                         : 2;
    }
    for (const object* parent : parents)
        if (parent) step.parents.push_back(parent->index);
    if (obj->construction == &classe_point_polyreg && obj->method == POLYREG_CARRIER &&
        !obj->values.empty())
        step.value = obj->values.back().info.rayon;
    if (obj->construction == &classe_angle && obj->values[1].info.rayon < 0)
        step.value = obj->values[1].info.rayon;
    if (obj->construction == &classe_calculate) Conform(step.formule_str = obj->formule_str);
    step.made_with = choices_to_tell(obj);
    if (type_of(obj) == TYPE_TEXT && obj->text()) describe_text(obj, steps, step);
    return step;
}

object_settings stored_settings(const object* obj) {
    object_settings settings = obj->settings;
    settings.marked = 0;
    if (egal_default_settings(settings, obj)) do_default_settings(settings);
    return settings;
}

std::shared_ptr<construct_method> Definition::build_method() {
    auto method = std::make_shared<construct_method>();
    auto definition = method->definition = std::make_shared<macro_def>();
    method->identical = identstd;
    for (const picked& chosen : build.info->initial_objects) {
        object* initial = meant(chosen);
        int type = type_of(initial);
        method->types.push_back(
            static_cast<unsigned short>(type == TYPE_SEGMENT ? int(PARENT_SIDE) : type));
        definition->nb_suppl.push_back(static_cast<short>(with_parents(initial).size() - 1));
        definition->settings.push_back(stored_settings(initial));
    }
    const object* first = meant(build.info->final_objects[0]);
    const objects results = all_results();
    number_places();
    for (object* obj : steps) {
        if (obj == first) definition->first_final = static_cast<short>(definition->objects.size());
        definition->objects.push_back(describe(obj, contains(results, obj)));
        if (definition->objects.back().final) definition->settings.push_back(stored_settings(obj));
    }
    init_indice();
    return method;
}

// The user's choice of parents couldn't tell the two apart: those of one are all among the other's.
bool conflict(const construct_method& former, const construct_method& method) {
    std::vector<unsigned short> left;
    for (unsigned short code : former.types) left.push_back(code & PARENT_TYPE);
    for (unsigned short code : method.types) {
        auto match = std::ranges::find(left, code);
        if (match == left.end()) return left.empty();
        left.erase(match);
    }
    return true;
}

// It gets the other's way of building, in place of those that conflict with it, and its words.
void extend_macro(construct_class* macro, const construct_class& other) {
    for (std::size_t i = macro->methods.size(); i-- > 0;) {
        if (!conflict(*macro->methods[i], *other.methods[0])) continue;
        supprime_methode(macro, i);
        change_methode_number(macro, int(i));
    }
    // What was built knows its method by place.
    auto& methods = macro->methods;
    methods.insert(macro_is_used_in_a_windows(macro) ? methods.end() : methods.begin(),
                   other.methods[0]);
    change_name_object_all_windows(macro, other.short_name);
    macro->short_name = other.short_name;
    macro->icon = other.icon;
    macro->help_text = other.help_text;
    if (std::exchange(macro->password, other.password) != other.password)
        macro->password_state = PASSWORD_NOT_ASKED;
}

construct_class* register_macro(const std::shared_ptr<construct_class>& named, bool replaces) {
    construct_class* former = macro_named(named->name);
    if (former && !replaces) {
        extend_macro(former, *named);
        if (!search_corresponding_ID({.construction = former})) {  // it lay in the trash
            remove_class_from_menus(former);
            insert_macro_in_menu(former);
        }
        return former;
    }
    ajoute_construction(named);
    // The former one goes last: its menu would go with it.
    if (auto place = former ? search_corresponding_ID({.construction = former}) : 0)
        add_to_menu(static_cast<short>(place >> 16), {.construction = named.get()});
    else
        insert_macro_in_menu(named.get());
    if (former) supprime_construction(former);
    return named.get();
}

// Null after a message, and when nothing is marked.
std::shared_ptr<construct_method> method_from_marks(tirva_win_info& info) {
    if (info.initial_objects.empty() != info.final_objects.empty())
        ShowMessage(info.initial_objects.empty() ? NoinitMacrostr : NofinMacrostr);
    if (info.initial_objects.empty() || info.final_objects.empty()) return nullptr;
    Definition definition;
    definition.take_initial_objects();
    if (!definition.error) definition.mark_finals();
    if (!definition.error) definition.trace_back();
    if (!definition.error) definition.collect_steps();
    auto method = definition.error ? nullptr : definition.build_method();
    for (object* obj = info.first; obj; obj = obj->next)
        obj->display_flags &= ~(DISPLAY_REACHED | DISPLAY_NEEDED);
    if (definition.error) ShowMessage(replaceParam(*definition.error, {definition.missing}));
    return method;
}

menu* menu_for_macros() {
    if (auto place = place_of_macro_tool(MACRO_FINAL)) return find_menu_index(int(place >> 16));
    for (const auto& menu : bars.tools_menus)
        for (const menu_item& item : menu->items)
            if (is_a_macro(item.construction)) return menu.get();
    return nullptr;
}

}  // namespace

std::shared_ptr<construct_class> new_macro() {
    auto macro = std::make_shared<construct_class>();
    macro->on_the_fly = true;
    macro->type = &point_type;
    macro->nb_values = NB_VARIABLE;
    macro->select = select_macro;
    macro->preview = fil_prop;
    return macro;
}

construct_class* define_macro(const std::function<macro_naming(construct_class&)>& give_name) {
    if (!build.info) return nullptr;
    reset_sel_object();
    tirva_win_info& info = *build.info;
    auto method = method_from_marks(info);
    if (!method) return nullptr;
    auto macro = new_macro();
    ajoute_methode(macro.get(), std::move(method));
    const macro_naming naming = give_name(*macro);
    if (naming == macro_naming::cancelled) return nullptr;

    macro->name_us = macro->name;
    // In files the last comma stands between both names.
    std::ranges::replace(macro->short_name, ',', ' ');
    if (macro->help_text.empty()) macro->help_text = NoHelpMacrostr;
    construct_class* made = register_macro(macro, naming == macro_naming::replaces);
    app->toolsChanged();
    do_dirty_opened_situation_file();
    info.initial_objects.clear();
    info.final_objects.clear();
    return made;
}

construct_class* macro_named(const std::string& name) {
    for (const auto& construction : build.Tclasse)
        if (is_a_macro(construction.get()) && construction->name == name) return construction.get();
    return nullptr;
}

bool check_if_can_be_added(const construct_class& macro, const construct_method& method) {
    return std::ranges::all_of(macro.methods, [&](const auto& former) {
        return !conflict(*former, method) || check_if_macro_method_can_be_replaced(former.get());
    });
}

std::uint32_t place_of_macro_tool(int step) {
    for (operation& o : bars.Toperation)
        if (o.kind == TOOL_MACRO && o.sub_code == step)
            return search_corresponding_ID({.operation = &o});
    return 0;
}

void AddPreDefMacro(int n, bool add_to_menu) {
    auto known = [&](const auto& construction) { return construction.get() == predefmacro[n]; };
    if (std::any_of(build.Tclasse.begin(), build.Tclasse.end(), known)) return;
    ajoute_construction(not_owned(*predefmacro[n]));
    if (add_to_menu) insert_macro_in_menu(predefmacro[n]);
}

void insert_macro_in_menu(construct_class* macro) {
    menu* found = menu_for_macros();
    short last = bars.tools_menus.empty() ? 127 : bars.tools_menus.back()->id;
    add_to_menu(found ? found->id : static_cast<short>(last + 1), {.construction = macro});
    if (!found) app->toolsChanged();
}

void remove_macro_in_trash() {
    if (!bars.trash_menu) return;
    std::vector<menu_item>& items = bars.trash_menu->items;
    for (std::size_t i = items.size(); i-- > 1;) {
        const construct_class* macro = items[i].construction;
        if (!is_a_macro(macro) || macro_is_used_in_a_windows(macro)) continue;
        items.erase(items.begin() + std::ptrdiff_t(i));
        supprime_construction(macro);
    }
}

tool_icon default_macro_icon() {
    constexpr unsigned short M_icon[16] = {0,      0,      0x300C, 0x381C, 0x3C3C, 0x366C, 0x33CC,
                                           0x318C, 0x300C, 0x300C, 0x300C, 0x300C, 0x300C};
    const auto black = static_cast<unsigned char>(TMCOLORTOINDHEXCOLOR(NOIR));
    tool_icon icon{};
    for (std::size_t i = 0; i < 256; i++)
        if (M_icon[i / 16] << i % 16 & 0x8000) icon[i] = black;
    double_small_icon(icon);
    return icon;
}

void double_small_icon(tool_icon& icon) {
    for (int y = 0; y < 32; y++)
        for (int x = 0; x < 32; x++) icon[256 + 32 * y + x] = icon[16 * (y / 2) + x / 2];
}

}  // namespace tirva
