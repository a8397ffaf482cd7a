// Event kinds, modifiers and keys.
#pragma once
#include <cstdint>

namespace tirva {

// clang-format off
enum : unsigned short { EV_MOVE = 0, EV_PRESS = 1, EV_RELEASE = 2, EV_KEY = 4 };  // move: the pointer, or a timer tick
enum : unsigned short { MOD_SHIFT = 3, MOD_COMMAND = 4, MOD_OPTION = 8 };         // Shift, Ctrl, Alt
enum : std::uint32_t {
    KEY_ENTER = 3, KEY_BACKSPACE = 8, KEY_TAB = 9, KEY_RETURN = 13, KEY_ESCAPE = 27, KEY_DELETE = 21248,
    KEY_LEFT = 0xF700, KEY_UP, KEY_RIGHT, KEY_DOWN, KEY_LAST = 0xF8FF  // keys without a character; F1 and on follow
};
// clang-format on

}  // namespace tirva
