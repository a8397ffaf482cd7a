// Menu commands by number, and what the pointer's moves mean to the windows.
#pragma once
#include "platform/fwd.h"

#include <string>

namespace tirva {

// Runs a command; false when there is none of this number. Saving, Save As and Revert (102 to 104)
// are the document's.
bool CommandProc(int command);

void open_file(const std::string& path);  // a figure, a macro, tool menus or preferences

void do_dirty_opened_situation_file();  // situations hold the tool menus, which changed

// Before each event of a figure view (EV_MOVE, EV_PRESS or EV_RELEASE): button held, open lists,
// the hand while Ctrl is down.
void update_mouse_modifiers(unsigned short what, TMFigureView* view);

}  // namespace tirva
