// Which menu commands can be chosen now, and pop-up menus.
#pragma once
#include "platform/system.h"

#include <vector>

namespace tirva {

void my_adjustmenu();     // greys and enables all commands of the menu bar
void active_menu_undo();  // the figure changed and can be undone

// The item the user chooses, 0 for none.
int my_trackpopupmenu(const std::vector<popup_item>& items, TMPOINT where);  // window point

}  // namespace tirva
