#include "platform/alerts.h"

#include "base/strings.h"
#include "platform/application.h"
#include "platform/commands.h"
#include "platform/figure_view.h"
#include "platform/state.h"
#include "platform/system.h"

#include <utility>

namespace tirva {

int CautionAlert(int alert, const std::string& text) {
    if (alerts.shown)
        return alert >= ALERT_OK_NO_CANCEL && alert <= ALERT_OK_CANCEL
                   ? sys->CautionAlert(alert, text)
                   : 0;
    alerts.delayed = alert == ALERT_PLAIN ? text : "";
    return 1;
}

void ShowMessage(const std::string& text) {
    CautionAlert(ALERT_PLAIN, text);
}

void Toggle_CautionAlerts(bool on) {
    alerts.shown = on;
    if (auto text = on ? std::exchange(alerts.delayed, {}) : ""; !text.empty()) ShowMessage(text);
}

void update_attribute_menu() {
    app->modifyMenu(CMD_ATTRIBUTES, windows.AttributeWindow ? Hide_Settings : Show_Settings);
}

int my_trackpopupmenu(const std::vector<popup_item>& items, TMPOINT where) {
    const int chosen = sys->trackPopUp(items, where);
    mouse.mouse_is_down = false;
    return chosen;
}

TMPOINT figure_point(TMPOINT window_point) {
    if (windows.FrontHwnd) windows.FrontHwnd->globalToLocalDDM(window_point);
    return window_point;
}

}  // namespace tirva
