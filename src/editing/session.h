// Work sessions: each step of the user's work as a file.
#pragma once
#include "editing/session_steps.h"
#include "figure/fwd.h"
#include "figure/macro_state.h"

namespace tirva {

// After each step, STEP_. Nothing unless a session is recorded.
inline void save_file_step_session(tirva_win_info* figure, int operation) {
    if (session.record_step) session.record_step(figure, operation);
}

}  // namespace tirva
