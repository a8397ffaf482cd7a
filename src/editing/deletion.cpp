#include "editing/deletion.h"

#include "editing/applications.h"
#include "editing/drag_state.h"
#include "editing/intersection_sets.h"
#include "editing/pointer_state.h"
#include "editing/redraw.h"
#include "editing/selection.h"
#include "editing/text_entry.h"
#include "figure/codes.h"
#include "figure/dependence.h"
#include "figure/labels.h"
#include "figure/object_type.h"
#include "figure/reading.h"
#include "figure/registry.h"
#include "figure/store.h"
#include "figure/tool_state.h"
#include "measures/state.h"
#include "texts/active_text.h"
#include "texts/records.h"
#include "texts/tables.h"
#include "texts/text_view.h"

#include <algorithm>
#include <functional>
#include <utility>

namespace tirva {

namespace {

bool deleted(const object* obj) {
    return obj && obj->flags & FLAG_DELETE;
}

// Macros know what their steps made or found. The objects of one application stand together.
void forget_deleted_steps(object* since) {
    const infomacro* done = nullptr;
    for (object* o = since; o; o = o->next) {
        infomacro* application = o->macro_application.get();
        if (application && application != done)
            std::ranges::replace_if(application->steps, deleted, nullptr);
        done = application;
    }
}

// Takes the objects marked for deletion out of every list and slot that names objects of a figure.
void forget_deleted(tirva_win_info& figure) {
    forget_in_hand(deleted);
    auto gone = [](const picked& p) { return deleted(p.obj); };
    for (auto* array : {&figure.constituents, &figure.initial_objects, &figure.final_objects,
                        &figure.own_selection, figure.selection})
        std::erase_if(*array, gone);
    for (auto& [method, slots] : figure.method_slots)
        std::replace_if(slots.begin(), slots.end(), gone, picked{});
    std::erase_if(drag.selection_deplace, deleted);
    for (object** slot :
         {&figure.active_text, &figure.axes, &figure.edited_table, &build.liste_deplace,
          &reading.obj_dep_macro, &reading.obj_complete_beginning})
        if (deleted(*slot)) *slot = nullptr;
}

// Empties the cell of an object that nothing names any more.
void free_cell(object* obj) {
    auto& figure = *build.info;
    if (obj->index > 0 && obj->index <= figure.numbered.size() &&
        figure.numbered[obj->index - 1] == obj)
        figure.numbered[obj->index - 1] = nullptr;
    link_prec_next(obj);
    *obj = object{};
    obj->next = std::exchange(figure.free_cells, obj);
}

// Gives back the blocks that hold no object.
void optimizememory(tirva_win_info& figure) {
    auto used = [](const object& cell) { return cell.in_use; };
    std::erase_if(figure.blocks, [&](const auto& block) {
        return std::none_of(std::begin(block->cell), std::end(block->cell), used);
    });
    figure.free_cells = nullptr;
    for (auto& block : figure.blocks)
        for (object& cell : block->cell)
            if (!cell.in_use) cell.next = std::exchange(figure.free_cells, &cell);
}

// Marks with FLAG_MOVING what is pinned or has a pinned dependant.
void mark_needed_by_sticky() {
    for (object* o = build.info->last; o; o = o->prev)
        if (o->settings.sticky || std::any_of(o->children.begin(), o->children.end(),
                                              [](object* c) { return c->flags & FLAG_MOVING; }))
            o->flags |= FLAG_MOVING;
}

// Pinned objects, once they are marked, and the two hidden ones.
bool stays(const picked& p) {
    return !p.obj || p.obj->flags & FLAG_MOVING || is_built_in(p.obj);
}

// Takes values out of their texts. Each one that goes renumbers those behind it: the last goes
// first.
void take_out_of_texts(const dyn_array_object& values) {
    std::vector<std::pair<int, object*>> places;
    for (const picked& value : values) {
        const auto marks = ListOfRangesAndObjects(value.obj);
        for (std::size_t i = 0; i < marks.size(); ++i)
            if (marks[i].included->number == value.part - PART_TEXT)
                places.push_back({int(i) + 1, value.obj});
    }
    std::ranges::sort(places, std::greater{}, &std::pair<int, object*>::first);
    for (auto [place, text] : places) {
        object* shown = ListOfRangesAndObjects(text)[std::size_t(place) - 1].included->object;
        supp_object_from_text_zone(nullptr, place, text);
        release_number(shown, text);
    }
}

// Marks what is selected, part by part.
void mark_selection() {
    mark_needed_by_sticky();
    dyn_array_object values;
    for (picked p : std::exchange(*build.info->selection, {})) {
        if (stays(p)) continue;
        if (p.part >= PART_LABEL && can_be_named(p.obj) && p.obj->text())
            p.obj->texts.clear();
        else if (p.part > PART_TEXT && p.obj->type->number == TYPE_TEXT)
            values.push_back(p);
        else
            do_supprime(p.obj);
    }
    take_out_of_texts(values);
    init_flag(FLAG_MOVING);
}

// A table loses the columns of its deleted parents, two parents each.
void remove_columns(object* table) {
    for (std::size_t i = table->parents.size(); i-- > 0;) {
        if (i >= table->parents.size() || !deleted(table->parents[i])) continue;
        table->text()->sel_start = 0;
        table->text()->sel_end = int(i / 2) + 1;
        supprime_ligne_colonne(table);
        if (i < table->parents.size() && deleted(table->parents[i])) remove_parent(table, i);
    }
}

// A text loses the deleted numbers that it shows and goes only with its other parents.
void remove_included(object* text) {
    for (std::size_t i = text->included.size(); i-- > 0;) {
        object* shown = text->included[i].object;
        if (!deleted(shown)) continue;
        supp_object_from_text_zone(shown, 0, text);
        for (std::size_t place = text->parents.size(); place-- > 0;)
            if (text->parents[place] == shown) remove_parent(text, place);
        i = std::min(i, text->included.size());
    }
    // In figures of other hands some have no mark.
    std::erase_if(text->included, [](const insert_object& shown) { return deleted(shown.object); });
}

// Carries the marks on to all that depends on marked objects, of which none stands before this one.
void mark_dependants(object* since) {
    for (object* o = since; o; o = o->next) {
        if (!deleted(o)) {
            if (o->type->number == TYPE_TABLE) remove_columns(o);
            if (o->type->number == TYPE_TEXT) remove_included(o);
            if (needs_any(o, NEEDS_PARENTS | NEEDS_GIVEN, deleted)) o->flags |= FLAG_DELETE;
        }
        if (deleted(o)) un_link_pt_inter(o);
    }
}

// Hidden steps of a macro go with the last object that needs them. One walk from the end settles
// each step after all that is built on it; only what it colours may come earlier.
void mark_all_interm_object(object* since) {
    object_set needed, was_needed;
    const auto note_needs = [&](const object* obj, unsigned needs) {
        object_set& by = deleted(obj) ? was_needed : needed;
        for_each_need(obj, needs, [&](const object* o) { by.insert(o); });
    };
    for (object* o = since; o; o = o->next)
        if (o->final_number) note_needs(o, NEEDS_COLOURS);
    for (object* o = build.info->last; o != since->prev; o = o->prev) {
        if (!o->final_number && !deleted(o) && was_needed.contains(o) && !needed.contains(o)) {
            o->flags |= FLAG_DELETE;
            un_link_pt_inter(o);
        }
        note_needs(o, NEEDS_TO_BE_BUILT);
    }
}

void remove_supp_color_param(object* since) {
    for (object* o = since; o; o = o->next)
        for (auto* driven : {&o->param_color, &o->param_fillcolor}) {
            if (!*driven) continue;
            for (object** number : {&(*driven)->red, &(*driven)->green, &(*driven)->blue})
                if (deleted(*number)) *number = nullptr;
            if (!(*driven)->red && !(*driven)->green && !(*driven)->blue) driven->reset();
        }
}

void mark_all_that_goes(object* since) {
    mark_dependants(since);
    mark_all_interm_object(since);
    remove_supp_color_param(since);
}

void free_marked(object* since) {
    for (object *o = since, *next; o; o = next) {
        next = o->next;
        if (!deleted(o)) continue;
        build.info->loci -= type_of(o) == TYPE_LOCUS;
        free_cell(o);
        --build.info->count;
    }
}

}  // namespace

void do_supprime(object* obj) {
    if (obj->type->number == TYPE_TEXT)
        for (object* parent : obj->parents)
            if (parent && parent->type->number == TYPE_NUMBER) parent->flags |= FLAG_DELETE;
    for (object* shown : obj->button_objects) shown->settings.visible = 1;
    obj->flags |= FLAG_DELETE;
}

void un_link_pt_inter(object* obj) {
    if (obj->construction != &classe_ptint || obj->parents.empty() || !obj->parents[0]) return;
    object* set = obj->parents[0];
    supprime_pt_intersection(set, obj);
    if (set->inter_points.empty()) set->flags |= FLAG_DELETE;
}

void compact_Tobjet() {
    auto& figure = *build.info;
    bool any = false;
    for (object* o = figure.first; o; o = o->next) {
        any = any || deleted(o);
        std::erase_if(o->children, deleted);
        std::erase_if(o->button_objects, deleted);
    }
    for (object* o = any ? figure.first : nullptr; o; o = o->next)
        // What a typed text showed and others need stands by itself again. A measure that lost its
        // own text is shown when it is measured again.
        if (deleted(o) && o->parents.empty())
            for (const insert_object& shown : std::exchange(o->included, {}))
                if (!deleted(shown.object)) release_number(shown.object, o);
    forget_deleted(figure);
    if (any) forget_deleted_steps(figure.first);
    free_marked(figure.first);
    if (any) modified_for_now(&figure);

    for (object* o = figure.first; o && !figure.axes; o = o->next)
        if (o->type->number == TYPE_AXES) figure.axes = o;
    init_indice();
    for (object* o = figure.first; o; o = o->next)
        if (o->construction == &classe_intersection) point_commun(o);
    optimizememory(figure);
}

bool selection_can_be_deleted() {
    if (build.drag_en_cours)
        return false;  // its marks would go, and what depends on it stay behind
    mark_needed_by_sticky();
    const bool all_stay = std::ranges::all_of(*build.info->selection, stays);
    init_flag(FLAG_MOVING);
    return !all_stay;
}

void supp_select_object(object* obj) {
    auto* figure = build.info;
    if (!figure || (!obj && (figure->selection->empty() || build.drag_en_cours))) return;
    object* edited = figure->active_text;
    if (edited) change_active_text(nullptr);

    obj ? do_supprime(obj) : mark_selection();
    mark_all_that_goes(figure->first);
    compact_Tobjet();
    if (!reading.en_lecture) take_apart_what_differs();
    delete_empty_text_objects();
    pointer.lequel.clear();

    for (object* o = edited ? figure->first : nullptr; o; o = o->next)
        if (o == edited && o->text()) change_active_text(o);
    update_offscreen(false);
    show_anew();
}

void delete_new_objects(const dyn_array_object& objects, object* since) {
    for (const picked& p : objects) p.obj->flags |= FLAG_DELETE;
    mark_all_that_goes(since);
    for (object* o = build.info->last; o != since->prev; o = o->prev)
        if (deleted(o)) set_parents(o, {});
    forget_deleted(*build.info);
    forget_deleted_steps(since);
    free_marked(since);
}

void dispos_object(object* obj) {
    obj->flags |= FLAG_DELETE;
    set_parents(obj, {});
    for (object* child : obj->children)
        std::replace(child->parents.begin(), child->parents.end(), obj, (object*)nullptr);
    forget_deleted(*build.info);
    free_cell(obj);
}

void nettoie_val_tobjet(tirva_win_info* figure) {
    if (!figure) figure = build.info;
    if (!figure) return;
    for (object* o = figure->first; o; o = o->next) o->flags |= FLAG_DELETE;
    forget_deleted(*figure);
    figure->first = figure->last = figure->free_cells = nullptr;
    figure->count = figure->loci = 0;
    figure->numbered.clear();
    figure->blocks.clear();
}

void dispos_duplicata() {
    if (build.info && build.info->undo_copy) nettoie_val_tobjet(build.info->undo_copy.get());
}

void dispos_tobjet(std::unique_ptr<tirva_win_info> figure, bool deselect) {
    if (!figure) return;
    if (deselect && !figure->selection->empty()) {
        current_figure_guard current(figure.get());
        deselect_object();
    }
    nettoie_val_tobjet(figure.get());
    if (build.info == figure.get()) build.info = nullptr;
}

void forget_in_hand(bool (*gone)(const object*)) {
    for (auto* list : {&pointer.lequel, &pointer.lequel_pt_sur, &pointer.lequel_pt_inter})
        std::erase_if(*list, [&](const picked& p) { return gone(p.obj); });
    std::erase_if(drag.objmove, [&](const animation& a) { return gone(a.obj) || gone(a.spring); });
    for (object** slot :
         {&pointer.parents_of, &pointer.object_pointed_in_a_text, &choice.object_to_redefine,
          &tool.param_color_object, &calc.change_calcul, &drag.obj_move, &drag.placed_text,
          &drag.animate_charact.obj, &drag.animate_charact.spring})
        if (gone(*slot)) *slot = nullptr;
}

}  // namespace tirva
