// Menu commands by number, and what the pointer's moves mean to the windows.
#pragma once
#include <string>

namespace tirva {

// Runs a command, if it can be chosen now; false when there is none of this number.
bool CommandProc(int command);
bool can_be_chosen(int command);

// As File > Open does with a macro, tool menus or preferences. False when the file holds none.
bool open_tools(const std::string& path);

// Before each event of a figure view (EV_MOVE, EV_PRESS or EV_RELEASE): button held, open lists,
// the hand while Ctrl is down.
void update_mouse_modifiers(unsigned short what);

}  // namespace tirva
