// Which objects are texts, which can be named, and where a name hangs.
#pragma once
#include "figure/fwd.h"

namespace tirva {

// A text, number, property, equation, table, formula or button.
bool is_text_type(int type);
bool of_text_type(const object* obj);
bool can_be_named(const object* obj);  // may carry a name label

// Puts the name label beside its object. first: the label stands where its place is to be taken
// from.
void attach_name_to_object(object* obj, bool first);

}  // namespace tirva
