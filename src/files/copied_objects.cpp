// Both directions work on a figure of their own, which nobody sees. Copying changes a duplicate
// until it can stand alone; pasting reads the records apart, where no number can mean an object of
// the receiving figure, and hands over what came of it.
#include "files/copied_objects.h"

#include "editing/copies.h"
#include "editing/deletion.h"
#include "editing/drag_state.h"
#include "editing/intersection_sets.h"
#include "editing/undo.h"
#include "figure/codes.h"
#include "figure/compute.h"
#include "figure/dependence.h"
#include "figure/labels.h"
#include "figure/object_type.h"
#include "figure/registry.h"
#include "figure/store.h"
#include "figure/types.h"
#include "files/figure_files.h"
#include "files/object_writer.h"
#include "rendering/layers.h"
#include "texts/naming.h"
#include "texts/records.h"
#include "texts/text_view.h"

#include <algorithm>
#include <unordered_set>

namespace tirva {

namespace {

bool is_one_of(const object* obj, std::initializer_list<int> types) {
    return std::ranges::find(types, obj->type->number) != types.end();
}

bool has_all(const object_set& set, const std::vector<object*>& objects) {
    return std::ranges::all_of(objects, [&](const object* obj) { return set.contains(obj); });
}

// Nobody can select it: it serves the objects that are built on it.
bool is_step(const object* obj) {
    return !obj->final_number || obj->construction == &classe_intersection;
}

// ---- what is copied

// The point that holds the places of a regular polygon's vertices, and is the second of them.
bool is_carrier(const object* obj) {
    return obj->construction == &classe_point_polyreg && obj->method == POLYREG_CARRIER;
}

// A shape takes along what it is drawn from. Points and numbers can do without.
std::vector<object*> needed_by(const object* obj) {
    if (obj->type->number == TYPE_POINT || obj->type->number > TYPE_TEXT) return {};
    std::vector<object*> needed = obj->parents;
    auto add_parents_of = [&](const object* parent) {
        if (parent) needed.insert(needed.end(), parent->parents.begin(), parent->parents.end());
    };
    if (obj->type->number == TYPE_LOCUS)  // its parents are the steps from the point that moves it
        std::ranges::for_each(obj->parents, add_parents_of);
    if (obj->parents.size() > 1 && obj->parents[1] && is_carrier(obj->parents[1]))
        add_parents_of(obj->parents[1]);
    for (const insert_object& shown : obj->included) needed.push_back(shown.object);
    return needed;
}

object_set completed_selection(const dyn_array_object& selection) {
    object_set chosen;
    std::vector<object*> waiting;
    for (const picked& p : selection) {
        object* clicked = included_object_selected(p.obj, p.part);
        waiting.push_back(clicked);
        waiting.push_back(attache_text(clicked));  // which shows a measure
        for (object* needed : needed_by(p.obj)) waiting.push_back(needed);
    }
    while (!waiting.empty()) {
        const object* obj = waiting.back();
        waiting.pop_back();
        if (obj && chosen.insert(obj).second)
            for (object* needed : needed_by(obj)) waiting.push_back(needed);
    }
    return chosen;
}

// Steps come along where they lead from chosen objects to chosen objects.
void add_steps(object_set& chosen) {
    object_set reached = chosen;
    for (const object* obj = build.info->first; obj; obj = obj->next)
        if (is_step(obj) && has_all(reached, obj->parents)) reached.insert(obj);
    for (const object* obj = build.info->last; obj; obj = obj->prev)
        if (chosen.contains(obj) && has_all(reached, obj->parents))
            chosen.insert(obj->parents.begin(), obj->parents.end());
}

// ---- objects without what is left behind

void make_free(object* obj) {
    const bool number = obj->type->number == TYPE_NUMBER;
    obj->construction = number ? &classe_nombre : &classe_point;
    obj->method = 0;
    obj->math_info = {};
    obj->values.resize(1);
    obj->settings.contraint = 0;
    set_parents(obj, {});
}

// A vertex can't be built on a carrier that has become free.
bool can_keep_parents(const object* obj, const object_set& copied) {
    const bool vertex = obj->construction == &classe_point_polyreg && !is_carrier(obj);
    return has_all(copied, obj->parents) && (!vertex || is_carrier(obj->parents[0]));
}

// False when the object can't do without the parents that are not copied.
bool let_go_of_parents(object* obj, const object_set& copied) {
    if (can_keep_parents(obj, copied)) return true;
    if (obj->type->number == TYPE_TEXT) {
        for (std::size_t place = obj->parents.size(); place-- > 0;)
            if (!copied.contains(obj->parents[place])) remove_parent(obj, place);
        if (obj->parents.empty()) obj->display_flags &= ~DISPLAY_ATTACHED;
        return true;
    }
    const bool has_value = !(obj->flags & (FLAG_UNDEFINED | FLAG_INFINITY));
    if (!has_value || !is_one_of(obj, {TYPE_POINT, TYPE_NUMBER})) return false;
    make_free(obj);
    return true;
}

// The chosen objects that can be written, each now built on such objects alone.
object_set settle_parents(const object_set& chosen) {
    object_set copied;
    for (object* obj = build.info->first; obj; obj = obj->next) {
        if (!chosen.contains(obj) || is_one_of(obj, {TYPE_PROPERTY, TYPE_EQUATION, TYPE_TABLE}) ||
            !let_go_of_parents(obj, copied))
            continue;
        if (obj->construction == &classe_polyreg && obj->parents.size() > 1 &&
            obj->parents[1]->construction != &classe_point_polyreg) {
            obj->construction = &classe_polygone;
            obj->type = &polygone_type;
        }
        copied.insert(obj);
    }
    return copied;
}

// A number whose text stays behind stands by itself, where the text showed it.
void release_numbers(const object_set& copied) {
    object_set shown_in_copy;
    for (const object* text : copied)
        for (const insert_object& shown : text->included) shown_in_copy.insert(shown.object);
    for (object* text = build.info->first; text; text = text->next)
        for (const insert_object& shown : text->included) {
            object* number = shown.object;
            if (shown_in_copy.contains(number) || number->type->number != TYPE_NUMBER) continue;
            if (number->display_flags & DISPLAY_IN_TEXT && number->text() && text->text())
                number->text()->pos = {text->text()->pos.h + shown.inc_obj_box[0].x - TEXT_MARGIN,
                                       text->text()->pos.v + shown.inc_obj_box[0].y};
        }
    for (object* obj = build.info->first; obj; obj = obj->next)
        if (obj->type->number == TYPE_NUMBER && !shown_in_copy.contains(obj))
            obj->display_flags &= ~(DISPLAY_IN_TEXT | DISPLAY_HAS_TEXT);
}

// A colour stays as it is now when one of its numbers is left behind.
void settle_color(std::optional<param_color>& numbers, TMCOLOR& color, TMCOLOR now,
                  const object_set& copied) {
    if (!numbers) return;
    for (object** number : {&numbers->red, &numbers->green, &numbers->blue})
        if (*number && !copied.contains(*number)) {
            *number = nullptr;
            color = now;
        }
    if (!numbers->red && !numbers->green && !numbers->blue) numbers.reset();
}

void object_to_string_for_copy(object* obj, const object_set& copied, std::string& out) {
    obj->macro_application = nullptr;
    obj->image = nullptr;
    if (!obj->final_number) obj->settings.visible = 0;
    if (!has_all(copied, obj->button_objects)) obj->button_objects.clear();
    settle_color(obj->param_color, obj->settings.Color, get_color_of(obj), copied);
    const bool driven = obj->param_fillcolor.has_value();
    settle_color(obj->param_fillcolor, obj->settings.FillColor, get_fillcolor_of(obj), copied);
    if (driven && of_text_type(obj)) obj->settings.opaque = 1;  // or its colour won't show
    spell_out_values(obj, [&](const object* shown) { return !copied.contains(shown); });
    object_to_string(obj, out);
}

// ---- pasting

// What is free moves, and takes along what is built on it: points on objects keep their ratio.
void shift_figure(int offset) {
    for (object* obj = build.info->first; obj; obj = obj->next) {
        const bool text = position_save(obj->construction);
        // The second value of a text is where it stood: it was not moved against its object.
        const std::size_t places = text ? 2 : obj->construction == &classe_point;
        for (std::size_t i = 0; i < std::min(places, obj->values.size()); ++i) {
            obj->values[i].h += offset;
            obj->values[i].v += offset;
        }
        for (TErec& te : obj->texts) te.pos = {te.pos.h + offset, te.pos.v + offset};
        if (obj->type->number != TYPE_TABLE) const_obj(obj);
    }
}

// A figure has one table.
void drop_tables(const object* but) {
    object* dropped = nullptr;
    for (object* obj = build.info->first; obj; obj = obj->next)
        if (obj->type->number == TYPE_TABLE && obj != but) do_supprime(dropped = obj);
    if (dropped) supp_select_object(dropped);
}

}  // namespace

std::string selection_to_records() {
    const dyn_array_object& selection = *build.info->selection;
    if (selection.empty()) return {};
    const auto scratch = duplicate_struct(nullptr, 0);
    const current_figure_guard current(scratch.get());
    for (object* obj = scratch->first; obj; obj = obj->next)
        if (obj->macro_application && obj->construction == &classe_intersection)
            keep_crossings_meant(obj);
    dyn_array_object same;
    for (const picked& p : selection)
        if (object* obj = ind2ptr(p.obj->index)) same.push_back({obj, p.part});

    object_set chosen = completed_selection(same);
    add_steps(chosen);
    const object_set copied = settle_parents(chosen);
    release_numbers(copied);

    std::uint32_t count = 0;
    for (object* obj = scratch->first; obj; obj = obj->next)
        obj->index =
            copied.contains(obj) && obj->construction != &classe_intersection ? ++count : 0;
    std::string records;
    for (object* obj = scratch->first; obj; obj = obj->next)
        if (obj->index) object_to_string_for_copy(obj, copied, records);
    return records;
}

bool paste_records(std::string_view records, int offset) {
    tirva_win_info pasted;
    const bool has_table = build.info->edited_table;
    {
        const current_figure_guard current(&pasted);
        read_records(records);
        drop_tables(has_table ? nullptr : pasted.edited_table);
        shift_figure(offset);
    }
    if (!pasted.first) return false;
    MaJ_UNDO();
    take_over_objects(pasted);
    return true;
}

}  // namespace tirva
