// Numbers, equations, axes and tables changed from the keyboard.
#pragma once
#include "figure/fwd.h"

#include <climits>
#include <cstdint>
#include <string>

namespace tirva {

bool accept_char_entry(const object* obj, std::uint32_t key);  // character or KEY_
void manage_key_entry(object* obj, std::uint32_t key);
int caret_in(const object* number);  // the byte of its text where the next digit goes

// Writes a number into an object's text: thousands apart, then the unit. `text` has the user's
// decimal separator. The caret, where the next keys go, counts digits to the left of it, from 1; 0
// and less lie to its right.
inline constexpr int CARET_AT_END = INT_MIN;
void format_number(object* obj, std::string text, int caret = CARET_AT_END);

// The point of a coordinate moves to where the coordinate has this value.
void move_point_par_coord(object* coordinate, double value);

}  // namespace tirva
