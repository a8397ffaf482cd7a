#include "commands/enabling.h"

#include "commands/codes.h"
#include "commands/dispatcher.h"
#include "figure/store.h"
#include "platform/application.h"
#include "platform/state.h"

#include <utility>

namespace tirva {

void my_adjustmenu() {
    for (auto [first, last] : {std::pair(100, 122), std::pair(40020, 40059)})
        for (int command = first; command <= last; ++command)
            app->enableMenu(command, can_be_chosen(command));
}

void active_menu_undo() {
    _do_dirty(build.info);
    app->enableMenu(CMD_UNDO, true);
}

int my_trackpopupmenu(const std::vector<popup_item>& items, TMPOINT where) {
    const int chosen = sys->trackPopUp(items, where);
    mouse.mouse_is_down = false;
    return chosen;
}

}  // namespace tirva
