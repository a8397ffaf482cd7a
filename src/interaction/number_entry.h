// Numbers, equations, axes and tables changed from the keyboard.
#pragma once
#include "figure/fwd.h"
#include "texts/draft.h"

#include <cstdint>
#include <string>
#include <utility>

namespace tirva {

bool accept_char_entry(const object* obj, std::uint32_t key);  // character or KEY_
void manage_key_entry(object* obj, std::uint32_t key);
// The bytes of its text that the next digit replaces, or the place where it goes.
std::pair<int, int> selection_in(const object* number);

// The same rules hold in the box of a number.
Draft regrouped(const Draft& number);  // thousands apart; the selection stays with its digits
// The selected digits, or the one before the caret, go up (1) or down (-1).
Draft stepped(const Draft& number, int direction);

// Gives a free number these digits, or moves the point of a coordinate to them if it can be moved.
// What depends on it is left to compute.
void type_number(object* obj, const std::string& digits);

// The point of a coordinate moves to where the coordinate has this value.
void move_point_par_coord(object* coordinate, double value);

}  // namespace tirva
