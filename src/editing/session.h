// Work sessions: each step of the user's work as a file.
#pragma once
#include "editing/session_steps.h"
#include "figure/fwd.h"

namespace tirva {

// After each step, STEP_. Nothing unless a session is recorded, which no command starts yet.
inline void save_file_step_session(const tirva_win_info*, int) {}

}  // namespace tirva
