// Which open figures use a macro.
#pragma once
#include "figure/fwd.h"

#include <string>

namespace tirva {

// Figures count with their undo copies, which may come back.
bool macro_is_used_in_a_windows(const construct_class* macro);
// True when none uses it.
bool check_if_macro_method_can_be_replaced(const construct_method* method);

// The first results of a macro, wherever they are, take its new name for them.
void change_name_object_all_windows(const construct_class* macro, const std::string& name);

// After the method at a place was removed: what later methods made follows them.
void change_methode_number(const construct_class* macro, int removed);

}  // namespace tirva
