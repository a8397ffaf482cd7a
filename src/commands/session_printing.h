// A work session on paper: its steps in a grid, each reduced to fit and with its line below.
#pragma once

namespace tirva {

enum { SESSION_GRID = 1183, SESSION_FRAMES = 1186 };  // items of its dialog

// Asks for the first step and for the grid, and prints from that step on.
void print_session();

}  // namespace tirva
