// The drag engine: which objects move, and each step of their movement.
#pragma once
#include "figure/fwd.h"
#include "interaction/event.h"

#include <vector>

namespace tirva {

bool deplace(tir_EventRecord& event, object* obj);   // takes hold of it; true when a drag began
bool dragging(tir_EventRecord& event, object* obj);  // one step, or the end; true when it moved
// An object's answer to a key, all at once; false when it doesn't take the key. Unlike a drag it
// records no undo step.
bool apply_key(tir_EventRecord& key, object* obj);

// Finds and marks all that moves with the object. force: whatever the object itself says.
// False when nothing would move; dispose_liste_deplace takes the marks back in any case.
bool former_liste_deplace(tir_EventRecord& event, object* obj, bool force, bool with_selection);
void ajoute_obj_liste_deplace(object* obj);  // movers: this one moves
void dispose_liste_deplace();
// No pinned object would have to move, but for these. A pinned text may show what moves.
bool nothing_pinned(const std::vector<object*>& allowed = {});

// A selected point, or the middle of a selection, is what things turn about.
bool center_is_select();

TMPOINT figure_point(TMPOINT window_point);  // of the view in front

// Records the present values in the table that is being filled, and draws them into both layers.
void add_table_row();

void redraw_list();       // computes what moves, draws it and shows it
void redraw_list_only();  // draws and shows

}  // namespace tirva
