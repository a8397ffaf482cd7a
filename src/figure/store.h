// The object store: cells, the list in creation order, parents and children.
// Parents always come before their children, so that a walk from the head computes a figure.
// All of it works on the current figure, build.info.
//
// Object arrays (dyn_array_object) are vectors: push_back({object, part}) appends, clear() empties.
#pragma once
#include "figure/state.h"

#include <cstdint>
#include <utility>

namespace tirva {

// Another figure is the current one until the end of the block.
struct current_figure_guard {
    explicit current_figure_guard(tirva_win_info* figure)
        : former(std::exchange(build.info, figure)) {}
    ~current_figure_guard() { build.info = former; }
    current_figure_guard(const current_figure_guard&) = delete;

private:
    tirva_win_info* former;
};

// Notes that a figure differs from its file, or no longer does, and tells the application. What is
// `left` is what had changed it before: a figure that was saved meanwhile stays saved.
void _do_dirty(tirva_win_info* figure, figure_change change = WORKED_ON);
void _undo_dirty(tirva_win_info* figure, figure_change left = UNCHANGED);
// The same for what a construction in progress makes on the way. When it is given up the figure is
// as it was, unless something else has changed it meanwhile.
void modified_for_now(tirva_win_info* figure);
void construction_given_up(tirva_win_info* figure);

// One of the two hidden objects of every figure: origin and axes.
inline bool is_built_in(const object* obj) {
    return obj->index <= 2;
}

// The list. A new object stands at its end and has no number yet; whoever deletes a numbered one
// with dispos_object corrects the figure's count.
object* newobject();
object* with_identity(std::uint32_t identity);  // null once it is gone; Undo only exchanges it
void link_prec_next(object* obj);               // takes it out of the list
void link_after(object* obj, object* before);   // puts it back; null: at the head

// Numbers, from 1. While a file is read objects carry the file's.
void init_indice();  // in list order; nothing while a file is read
void set_index(object* obj, std::uint32_t index);
object* ind2ptr(std::uint32_t index);  // null when no object has it

int number_of_type(int type);
void init_flag(std::uint32_t bits);  // clears these flags everywhere

// Parents. Each change keeps the children of the parents concerned.
inline bool has_child(const object* obj) {
    return !obj->children.empty();
}
void set_parents(object* child, std::vector<object*> parents);
void set_parent(object* child, std::size_t place, object* parent);  // null leaves the place empty
void add_parent(object* child, object* parent);
void remove_parent(object* child, std::size_t place);  // later ones move down

// From the object first on, and in the figure's lists, the replacement stands where old stood.
void update_constits_pos(object* replacement, object* first, object* old);

void do_dirty_opened_situation_file();  // situations hold the tool menus, which changed

// The text that takes what is typed; null without one, or without a figure.
inline object* active_text() {
    return build.info ? build.info->active_text : nullptr;
}

}  // namespace tirva
