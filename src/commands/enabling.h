// Which menu commands can be chosen now.
#pragma once

namespace tirva {

void my_adjustmenu();  // greys and enables all commands of the menu bar

void update_session_menu();

}  // namespace tirva
