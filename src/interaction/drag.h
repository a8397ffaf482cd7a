// The drag engine: which objects move, and each step of their movement.
#pragma once
#include "figure/fwd.h"
#include "interaction/event.h"

namespace tirva {

bool deplace(tir_EventRecord& event,
             object* obj);  // takes hold of the object; true when a drag began
bool dragging(tir_EventRecord& event,
              object* obj);  // one step, or the end; true when something moved

// Finds and marks all that moves with the object. force: whatever the object itself says.
// False when nothing would move.
bool former_liste_deplace(tir_EventRecord& event, object* obj, bool force, bool with_selection);
void dispose_liste_deplace();

void redraw_list();       // computes what moves, draws it and shows it
void redraw_list_only();  // draws and shows

}  // namespace tirva
