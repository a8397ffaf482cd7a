// The object store: cells, the list in creation order, parents and children, deletion.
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

// Notes that a figure differs from its file, or no longer does, and tells the application.
void _do_dirty(tirva_win_info* figure);
void _undo_dirty(tirva_win_info* figure);

// Figures.
std::unique_ptr<tirva_win_info>
init_Tobjet();                   // an empty one, current from then on, its undo recorded
bool construct_axe_invisible();  // the two hidden objects of a new figure: origin and axes; false
                                 // when it fails
void nettoie_val_tobjet(
    tirva_win_info* figure = nullptr);  // deletes its objects; null: of the current one
void dispos_duplicata();                // deletes those of the undo copy
// Frees a figure. With deselect its selection is dropped first, as a figure that was shown needs.
void dispos_tobjet(std::unique_ptr<tirva_win_info> figure, bool deselect);

// The list.
object* newobject();               // an empty object at the end, not numbered yet
void dispos_object(object* obj);   // frees it; its dependants and the count are the caller's
void link_prec_next(object* obj);  // takes it out of the list
void link_after(object* obj, object* before);  // puts it back; null: at the head
void init_indice();  // numbers all from 1 on; nothing while a file is read
void set_index(object* obj, std::uint32_t index);
object* ind2ptr(std::uint32_t index);  // the object with this number, or null
int number_of_type(int type);
object* last_constructed_object();
object* SeulSystAxes();              // the only axes shown, or null
void init_flag(std::uint32_t bits);  // clears these flags everywhere

// Parents. Each change keeps the children of the parents concerned.
inline bool has_child(const object* obj) {
    return !obj->children.empty();
}
void set_parents(object* child, std::vector<object*> parents);
void set_parent(object* child, std::size_t place, object* parent);  // null leaves the place empty
void add_parent(object* child, object* parent);
void remove_parent(object* child, std::size_t place);  // later ones move down

// Everywhere from the object first on, in lists and slots of the figure too, old becomes
// replacement.
void update_constits_pos(object* replacement, object* first, object* old);

// Arrays.
void enleve_object_array_object(dyn_array_object& array,
                                const object* obj);  // the first entry; also: supp_obj_dans_liste
void change_liste_selection(dyn_array_object& array, const object* old, object* replacement);

// Deletion. Objects are marked first; compact_Tobjet frees the marked ones and numbers the rest.
void supp_select_object(
    object* obj = nullptr);     // the object, or the selection, with all that depends on it
void do_supprime(object* obj);  // marks one
void compact_Tobjet();
bool not_dependant_sticky(object* obj);    // neither it nor a dependant is pinned
void un_link_pt_inter(object* obj);        // takes an intersection point out of its set
void un_associate_pt_bouton(object* obj);  // takes it off the lists of buttons

}  // namespace tirva
