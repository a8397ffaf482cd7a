// Deleting objects with all that depends on them, and freeing figures.
#pragma once
#include "figure/object.h"

#include <memory>

namespace tirva {

// Deletes all objects of a figure, the current one when null.
void nettoie_val_tobjet(tirva_win_info* figure = nullptr);

// Deletes all objects of the current figure's undo copy.
void dispos_duplicata();

// Frees a figure. deselect: drops its selection first, as a figure that was shown needs.
void dispos_tobjet(std::unique_ptr<tirva_win_info> figure, bool deselect);
void dispos_object(object* obj);

// Deletes an object, or the selection when null, with all that depends on it.
void supp_select_object(object* obj = nullptr);

// Deletes objects that have just been made, with all that depends on them: all of these stand from
// `since` on. However large the figure is, this takes no longer.
void delete_new_objects(const dyn_array_object& objects, object* since);

bool selection_can_be_deleted();  // not all of it is pinned or built in

// Its steps: marking one object, freeing the marked ones and numbering the rest.
void do_supprime(object* obj);
void compact_Tobjet();

// Takes an intersection point out of its set, which is marked for deletion with its last point.
void un_link_pt_inter(object* obj);

// Takes objects out of all that the pointer, the tool and the drag remember.
void forget_in_hand(bool (*gone)(const object*));

}  // namespace tirva
