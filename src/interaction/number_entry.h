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

// Gives a free number these digits, or moves the point of a coordinate to them if it can be moved.
// What depends on it is left to compute.
void type_number(object* obj, const std::string& digits);

// The point of a coordinate moves to where the coordinate has this value.
void move_point_par_coord(object* coordinate, double value);

}  // namespace tirva
