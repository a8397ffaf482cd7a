// The order of the tools in the bar, as the user changes it.
#pragma once
#include "toolbox/menu.h"

#include <cstdint>

namespace tirva {

inline constexpr int NEW_MENU = 0;

bool can_be_moved(std::uint32_t place);  // any tool but the Pointer

// To the top of a menu (below the Pointer), into TRASH_MENU, or into a NEW_MENU at the bar's end.
// Answers the number of that menu; 0 when nothing changes.
int move_tool(std::uint32_t place, int to_menu);

// One unit more or less room before an item of the list, or (0) before the button, whose bar has
// its trash at this x. False when nothing changes. Only tests call it: no dialog offers the room,
// but menus files hold it.
bool decale_menu(menu& spaced, int item, bool more, int trash_x);

// All that these change, to go back to.
struct arrangement {
    std::vector<menu> menus;
    menu trash;
};
arrangement present_arrangement();
void restore_arrangement(const arrangement& former);

}  // namespace tirva
