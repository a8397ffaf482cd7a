// Which text takes what the user types, and what becomes of it afterwards.
#pragma once
#include "figure/fwd.h"

namespace tirva {

// Closes the editing box and makes another text the active one, or none. Its box opens when the
// tool in hand types such texts; one that is open on it stays. Never changes the tool.
void change_active_text(object* obj);
// The same for one that was active before, unless it went meanwhile: empty texts do.
void resume_active_text(object* was);

// A number that was taken out of a text. When no other one shows it and something needs it, it
// stands by itself again; else it goes with the empty texts.
void release_number(object* number, const object* text);

// Deletes the texts, numbers and formulas of the figure that show nothing, except the active text.
void delete_empty_text_objects();

// Types one character into the name of the active text object; false when it can't be used.
bool name_object_a_la_volee(char32_t c);

}  // namespace tirva
