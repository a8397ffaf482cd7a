// Which text takes what the user types, and what becomes of it afterwards.
#pragma once
#include "figure/fwd.h"

namespace tirva {

// Null: commits what is in the open editing box, closes it, and leaves no text active.
// An object: back to the pointer; during a construction once the object is built.
void change_active_text(object* obj);

// Deletes the texts, numbers and formulas of the figure that show nothing, except the active text.
void delete_empty_text_objects();

// Types one character into the name of the active text object; false when it can't be used.
bool name_object_a_la_volee(char32_t c);

}  // namespace tirva
