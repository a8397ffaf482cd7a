// Macros: constructions the user defines from objects of a figure.
#pragma once
#include "base/types.h"
#include "figure/fwd.h"

#include <functional>
#include <memory>
#include <string>

namespace tirva {

struct infomacro;

std::shared_ptr<construct_class> new_macro();  // without a name and methods

// What the user says to a new macro. Named like one that is there, it is one more method of that.
enum class macro_naming { cancelled, named, replaces };

// Defines a macro from the marked initial and final objects. give_name gets it with its one method
// and gives it name, icon and texts; until then nothing has changed. Null after a message or when
// that is cancelled.
construct_class* define_macro(const std::function<macro_naming(construct_class&)>& give_name);

construct_class* macro_named(const std::string& name);  // of the user's; else null

// A method pushes out those that take the same parents, or a part of them, or more. False when an
// open figure needs one of these.
bool check_if_can_be_added(const construct_class& macro, const construct_method& method);

std::uint32_t place_of_macro_tool(int step);  // MACRO_; 0 when no menu has it

void AddPreDefMacro(int n, bool add_to_menu);  // registers predefmacro[n], once
void insert_macro_in_menu(construct_class* macro);
void remove_macro_in_trash();  // forgets macros put aside that no open figure uses

tool_icon default_macro_icon();           // a letter M; files leave it out
void double_small_icon(tool_icon& icon);  // its 32 x 32 picture from the 16 x 16 one

}  // namespace tirva
