// The arrangement of the tool menus as text.
#pragma once
#include <string>
#include <string_view>

namespace tirva {

[[nodiscard]] std::string mise_a_plat_menu(bool with_macros);  // a menus file
void menu_to_text(std::string& out);

// Replaces the tool menus by those of the text, which begins behind the header line. False, and
// they stay, when it names none. Without menus only its macros are taken, as a figure's are.
[[nodiscard]] bool read_menu_fromStr(std::string_view text, bool with_menus = true);

}  // namespace tirva
