// The words beside the pointer that say what a click would take, and the pointer's shape on the
// handles of a text. An empty text is no hint.
#pragma once
#include "base/types.h"
#include "figure/fwd.h"
#include "tools/filters.h"

#include <string>

namespace tirva {

// What the tool in hand would make of an object.
std::string prepare_string(const filtre& accepted, const object* obj);
// The hint with the object's own name in place of its kind, when it has one.
std::string adapt_to_obj_str(const std::string& text, const object* obj);
std::string within_sentence(std::string text);  // as it goes on there: with a small letter

// The letter of the applied expression that the next number stands for; 0 when all have theirs.
char next_variable();

// Draws the hint beside the pointer into the moving layer, or forgets the one before.
void create_cursor_string(const std::string& text, TMPOINT where, TMCOLOR colour);
void hide_cursor_string();  // and shows the figure without it

// Shows the moving layer in the front window. While a number is typed, what depends on it is drawn
// into it first.
void show_moving_layer();

void setTextResizeCursor(unsigned short part);

}  // namespace tirva
