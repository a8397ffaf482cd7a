// The font panel: family, size and faces. Beside an open editing box it stays open, shows the style
// of the selection and changes it at once.
#pragma once
#include "base/types.h"

#include <optional>
#include <string>

namespace tirva {

// clang-format off
enum { FONT_FAMILY = 1301, FONT_SIZE, FONT_BOLD, FONT_ITALIC, FONT_UNDERLINE, FONT_STRIKE, FONT_SUBSCRIPT, FONT_SUPERSCRIPT };
// clang-format on

void show_font_panel();
void update_font_panel();  // the selection has changed
void close_font_panel();

std::string shown_name(std::uint32_t font);  // of its family; 0 is the system's own

// Waits for a choice, without subscript and superscript; none when the user gives up.
struct font_choice {
    car_info style;
    car_info bits{};  // of font, size and face those that the user chose
};
std::optional<font_choice> choose_font(const car_info& start);

}  // namespace tirva
