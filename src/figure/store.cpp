#include "figure/store.h"

#include "base/screen.h"
#include "figure/codes.h"
#include "figure/file_codes.h"
#include "figure/object_type.h"
#include "figure/reading.h"
#include "platform/application.h"
#include "platform/figure_view.h"

#include <algorithm>
#include <utility>

namespace tirva {
namespace {

object* newobjectcell() {
    auto& figure = *build.info;
    if (!figure.free_cells) {
        auto& cells = figure.blocks.emplace_back(std::make_unique<object_block>())->cell;
        for (auto cell = std::rbegin(cells); cell != std::rend(cells); ++cell)
            cell->next = std::exchange(figure.free_cells, &*cell);
    }
    object* cell = std::exchange(figure.free_cells, figure.free_cells->next);
    cell->next = nullptr;
    cell->in_use = true;
    return cell;
}

// A parent holds one entry for each place it has in a child, the youngest child last.
void drop_child(object* parent, const object* child) {
    if (!parent) return;
    auto& children = parent->children;
    auto found = std::find(children.rbegin(), children.rend(), child);
    if (found != children.rend()) children.erase(std::next(found).base());
}

void change_liste_selection(dyn_array_object& array, const object* old, object* replacement) {
    for (picked& p : array)
        if (p.obj == old) p.obj = replacement;
}

}  // namespace

void _do_dirty(tirva_win_info* figure, figure_change change) {
    if (!figure) return;
    figure->modified_before = std::max(figure->modified_before, change);
    if (!std::exchange(figure->modified, std::max(figure->modified, change)))
        app->modifiedChanged(figure);
}

void _undo_dirty(tirva_win_info* figure, figure_change left) {
    if (!figure) return;
    figure->modified_before = std::min(figure->modified_before, left);
    if (std::exchange(figure->modified, std::min(figure->modified, left)) && !left)
        app->modifiedChanged(figure);
}

void modified_for_now(tirva_win_info* figure) {
    const figure_change before = figure->modified_before;
    _do_dirty(figure);
    figure->modified_before = before;
}

void construction_given_up(tirva_win_info* figure) {
    _undo_dirty(figure, figure->modified_before);
}

object* newobject() {
    object* made = newobjectcell();
    made->identity = ++build.objects_made;
    link_after(made, build.info->last);
    return made;
}

object* with_identity(std::uint32_t identity) {
    object* obj = build.info->first;
    while (obj && obj->identity != identity) obj = obj->next;
    return obj;
}

void link_prec_next(object* obj) {
    (obj->prev ? obj->prev->next : build.info->first) = obj->next;
    (obj->next ? obj->next->prev : build.info->last) = obj->prev;
    obj->prev = obj->next = nullptr;
}

void link_after(object* obj, object* before) {
    obj->prev = before;
    obj->next = std::exchange(before ? before->next : build.info->first, obj);
    (obj->next ? obj->next->prev : build.info->last) = obj;
}

void init_indice() {
    if (!build.info || reading.en_lecture) return;
    auto& numbered = build.info->numbered;
    numbered.clear();
    for (object* o = build.info->first; o; o = o->next) {
        numbered.push_back(o);
        o->index = std::uint32_t(numbered.size());
    }
}

void set_index(object* obj, std::uint32_t index) {
    obj->index = index;
    // Numbers from files may be anything: those beyond the count are found by search.
    auto& figure = *build.info;
    if (index == 0 || index > figure.count) return;
    if (figure.numbered.size() < index) figure.numbered.resize(index);
    figure.numbered[index - 1] = obj;
}

object* ind2ptr(std::uint32_t index) {
    if (!build.info || index == 0 || index > build.info->count) return nullptr;
    auto& numbered = build.info->numbered;
    if (index <= numbered.size() && numbered[index - 1] && numbered[index - 1]->index == index)
        return numbered[index - 1];
    object* o = build.info->first;
    while (o && o->index != index) o = o->next;
    return o;
}

int number_of_type(int type) {
    int count = 0;
    for (object* o = build.info ? build.info->first : nullptr; o; o = o->next)
        count += o->type->number == type;
    return count;
}

void init_flag(std::uint32_t bits) {
    for (object* o = build.info ? build.info->first : nullptr; o; o = o->next) o->flags &= ~bits;
}

void set_parents(object* child, std::vector<object*> parents) {
    for (object* parent : child->parents) drop_child(parent, child);
    child->parents = std::move(parents);
    for (object* parent : child->parents)
        if (parent) parent->children.push_back(child);
}

void set_parent(object* child, std::size_t place, object* parent) {
    drop_child(std::exchange(child->parents[place], parent), child);
    if (parent) parent->children.push_back(child);
}

void add_parent(object* child, object* parent) {
    child->parents.push_back(nullptr);
    set_parent(child, child->parents.size() - 1, parent);
}

void remove_parent(object* child, std::size_t place) {
    set_parent(child, place, nullptr);
    child->parents.erase(child->parents.begin() + std::ptrdiff_t(place));
}

void update_constits_pos(object* replacement, object* first, object* old) {
    auto& figure = *build.info;
    const infomacro* done = nullptr;  // objects of one application stand together
    for (object* o = first; o; o = o->next) {
        if (o->flags & FLAG_DELETE) continue;
        for (std::size_t i = 0; i < o->parents.size(); ++i)
            if (o->parents[i] == old) set_parent(o, i, replacement);
        for (insert_object& shown : o->included)
            if (shown.object == old) shown.object = replacement;
        std::replace(o->button_objects.begin(), o->button_objects.end(), old, replacement);
        for (auto* colors : {&o->param_color, &o->param_fillcolor})
            if (*colors)
                for (object** number : {&(*colors)->red, &(*colors)->green, &(*colors)->blue})
                    if (*number == old) *number = replacement;
        infomacro* application = o->macro_application.get();
        if (application && application != done)
            std::replace(application->initial_objects.begin(), application->initial_objects.end(),
                         old, replacement);
        done = application;
    }
    for (object** slot : {&figure.axes, &figure.active_text, &figure.edited_table})
        if (*slot == old) *slot = replacement;
    for (auto* array : {&figure.own_selection, figure.selection, &figure.initial_objects,
                        &figure.final_objects, &figure.constituents})
        change_liste_selection(*array, old, replacement);
}

void do_dirty_opened_situation_file() {
    app->enumChildWindows([](TMFigureView* window) {
        tirva_win_info* figure = window->info();
        if (figure && figure->has_file && figure->file_format == SAVE_SITUATION) _do_dirty(figure);
        return true;
    });
}

}  // namespace tirva
