// Messages to the user, pop-up menus, and the titles of menu items that change with what they do.
#pragma once
#include "base/types.h"
#include "platform/messages.h"
#include "platform/system.h"

#include <string>
#include <vector>

namespace tirva {

int CautionAlert(int alert, const std::string& text);  // ALERT_; an ANSWER_
void ShowMessage(const std::string& text);

// While alerts are off, questions count as answered OK. The last message held back is shown when
// they are on again. Only tests turn them off: the calculator reads a formula without alerts.
void Toggle_CautionAlerts(bool on);

void update_attribute_menu();

// The item the user chooses, 0 for none.
int my_trackpopupmenu(const std::vector<popup_item>& items, TMPOINT where);  // window point

TMPOINT figure_point(TMPOINT window_point);  // of the view in front

}  // namespace tirva
