// Macros: constructions the user defines from objects of a figure.
#pragma once
#include "base/types.h"
#include "figure/fwd.h"

#include <memory>

namespace tirva {

struct infomacro;

std::shared_ptr<construct_class> new_macro();  // without a name and methods

// Asks for a new macro's name, icon and texts; false when the user gives up.
bool give_name_to_macro(construct_class& macro);

// Defines a macro from the marked initial and final objects; null after a message or when its name
// was not given.
construct_class* define_macro(bool (*give_name)(construct_class&) = give_name_to_macro);

void AddPreDefMacro(int n, bool add_to_menu);  // registers predefmacro[n], once
void insert_macro_in_menu(construct_class* macro);
void remove_macro_in_trash();  // forgets macros put aside that no open figure uses

void double_small_icon(tool_icon& icon);  // its 32 x 32 picture from the 16 x 16 one

}  // namespace tirva
