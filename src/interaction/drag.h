// The drag engine: taking hold of an object, and each step of its movement.
#pragma once
#include "figure/fwd.h"
#include "platform/event.h"

namespace tirva {

bool deplace(tir_EventRecord& event, object* obj);   // takes hold of it; true when a drag began
bool dragging(tir_EventRecord& event, object* obj);  // one step, or the end; true when it moved
// An object's answer to a key, all at once; false when it doesn't take the key. Unlike a drag it
// records no undo step.
bool apply_key(tir_EventRecord& key, object* obj);

// Records the present values in the table that is being filled, and draws them into both layers.
void add_table_row();

}  // namespace tirva
