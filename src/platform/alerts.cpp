#include "platform/alerts.h"

#include "base/strings.h"
#include "commands/codes.h"
#include "macros/state.h"
#include "platform/application.h"
#include "platform/state.h"
#include "platform/system.h"

#include <utility>

namespace tirva {

int CautionAlert(int alert, const std::string& text) {
    if (alerts.shown)
        return alert >= ALERT_OK_NO_CANCEL && alert <= ALERT_OK ? sys->CautionAlert(alert, text)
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

void setUndoRedoMenuItem(const std::string& text) {
    app->modifyMenu(CMD_UNDO, text);
}

void update_attribute_menu() {
    app->modifyMenu(CMD_ATTRIBUTES, windows.AttributeWindow ? Hide_Settings : Show_Settings);
}

void update_session_menu() {
    app->modifyMenu(CMD_READ_SESSION,
                    session.session_reading_started ? arret_liresess : main_menu[30]);
    app->modifyMenu(CMD_RECORD_SESSION,
                    session.session_recording_started ? arret_enregsess : main_menu[29]);
}

}  // namespace tirva
