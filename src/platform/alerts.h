// Messages to the user, and the titles of menu items that change with what they do.
#pragma once
#include "platform/messages.h"

#include <string>

namespace tirva {

int CautionAlert(int alert, const std::string& text);  // ALERT_; 1 OK, 0 No, 2 Cancel
void ShowMessage(const std::string& text);

// While alerts are off, questions count as answered OK. The last message held back is shown when
// they are on again.
void Toggle_CautionAlerts(bool on);

void setUndoRedoMenuItem(const std::string& text);
void update_attribute_menu();
void update_session_menu();

}  // namespace tirva
