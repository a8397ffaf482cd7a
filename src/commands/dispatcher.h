// Menu commands by number, and what the pointer's moves mean to the windows.
#pragma once
#include "platform/fwd.h"

#include <cstdint>

namespace tirva {

// 1 when the number is known, done or refused. lparam: a file to open, or null.
int CommandProc(TMFigureView* window, unsigned command, const char* lparam = nullptr);

// Before each event of a figure view (EV_MOVE, EV_PRESS or EV_RELEASE): button held, open lists,
// the hand while Ctrl is down.
void update_mouse_modifiers(unsigned short what, TMFigureView* view);

}  // namespace tirva
