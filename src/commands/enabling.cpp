#include "commands/enabling.h"

#include "base/strings.h"
#include "commands/dispatcher.h"
#include "figure/macro_state.h"
#include "platform/application.h"
#include "platform/commands.h"
#include "platform/host_interface.h"
#include "platform/state.h"
#include "toolbox/menus.h"

#include <utility>

namespace tirva {

void my_adjustmenu() {
    for (auto [first, last] :
         {std::pair(CMD_NEW, CMD_POINTER), std::pair(CMD_CLOSE_ALL, CMD_ZOOM_OUT)})
        for (int command = first; command <= last; ++command)
            app->enableMenu(command, can_be_chosen(command));
    app->enableMenu(TIRVA_LANGUAGES, can_be_chosen(TIRVA_LANGUAGES));
    restore_HS_axe_string();
}

void update_session_menu() {
    app->modifyMenu(CMD_READ_SESSION,
                    session.win_read_session ? arret_liresess : read_session_command);
    app->modifyMenu(CMD_RECORD_SESSION,
                    session.session_recording_started ? arret_enregsess : record_session_command);
}

}  // namespace tirva
