// Which menu commands can be chosen now.
#pragma once

namespace tirva {

void my_adjustmenu();
void active_menu_undo();  // the figure changed and can be undone

}  // namespace tirva
