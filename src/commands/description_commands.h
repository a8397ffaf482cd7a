// What the user does in the description of the figure in front: choosing a line, and its menu.
#pragma once
#include "base/types.h"
#include "editing/description.h"

namespace tirva {

// The object of a line becomes the selection, with the pointer in hand. Nothing happens while a
// construction or a movement is under way.
void select_described_object(const description_line& line);

// Fonts, sizes, what is listed, and Copy.
void rightButtonMenuForTextWindow(description_options& options, TMPOINT where);  // window point
// Asks, once each, for the passwords of the macros that have steps in the figure. The first one
// that is refused ends it, with false.
bool ask_macro_passwords();

}  // namespace tirva
