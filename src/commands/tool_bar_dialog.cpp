#include "commands/tool_bar_dialog.h"

#include "base/strings.h"
#include "commands/enabling.h"
#include "figure/store.h"
#include "files/save_as.h"
#include "interaction/choice.h"
#include "macros/definition.h"
#include "platform/application.h"
#include "platform/commands.h"
#include "platform/host_interface.h"
#include "platform/message_target.h"
#include "platform/messages.h"
#include "platform/passwords.h"
#include "platform/state.h"
#include "toolbox/arrangement.h"
#include "toolbox/state.h"

#include <utility>

namespace tirva {

namespace {

struct before_the_mode {
    arrangement tools;
    bool side_bar;
};

void set_mode(bool on) {
    bars.special_menu_config = on;
    for (int menu = MENU_FILE; menu <= MENU_OPTIONS; ++menu) app->enableMenu(menu, !on);
    my_adjustmenu();
    app->toolsChanged();
}

void exitReorganizeIcons(const before_the_mode& before) {
    // Out of sight before Save As opens.
    std::exchange(windows.tools_dialog, nullptr)->sendMessage(WM_CLOSE, 0, 0);
    set_mode(false);
    app->showAttributeBar(before.side_bar);
    choix_menu(BACK_TO_POINTER);
}

void keep_arrangement(const DialogItems& items, const before_the_mode& before) {
    bars.menu_password = as_password(items.getDlgItemText(PASSWORD_ITEM));
    do_dirty_opened_situation_file();
    remove_macro_in_trash();
    exitReorganizeIcons(before);
    if (items.getDlgItemInt(SAVE_TOOLS_ITEM)) SaveAs(nullptr, SAVE_MODE_MENUS);
}

void iconOrganizerCommand(const DialogItems& items, std::intptr_t item,
                          const before_the_mode& before) {
    if (item == IDOK) keep_arrangement(items, before);
    if (item == IDCANCEL || item == RESET_TOOLS_ITEM) restore_arrangement(before.tools);
    if (item == IDCANCEL) exitReorganizeIcons(before);
}

void activateToolsDialog() {
    choix_menu(BACK_TO_POINTER);
    const before_the_mode before{present_arrangement(), windows.AttributeWindow != nullptr};
    windows.tools_dialog =
        app->openDialog(TOOLS_DIALOG, [before](DialogItems& items, unsigned message, auto item) {
            if (message == WM_INITDIALOG) items.setDlgItemText(PASSWORD_ITEM, bars.menu_password);
            if (message == WM_COMMAND) iconOrganizerCommand(items, item, before);
            return true;
        });
    if (!windows.tools_dialog) return;
    app->showAttributeBar(false);
    set_mode(true);
    app->displayHelp(arrange_tools_help);
}

}  // namespace

void enterReorganizeIcons() {
    if (bars.menu_password.empty() ||
        ask_password(bars.menu_password, TOOLS_PASSWORD_DIALOG, TOOLS_PASSWORD_OK))
        activateToolsDialog();
}

void cancel_arranging() {
    if (windows.tools_dialog) windows.tools_dialog->sendMessage(WM_CLOSE, 0, 0);
}

}  // namespace tirva
