// Running macros, the construction replay and work sessions.
#pragma once
#include "platform/fwd.h"

namespace tirva {

struct MacrosState {
    bool execute_macro = false;    // a macro runs
    bool en_replay_const = false;  // the replay is open
    bool show_macrosteps = false;  // it shows hidden steps
};
inline MacrosState macros;

struct SessionState {
    bool session_recording_started = false, session_reading_started = false;
    TMFigureView* win_read_session = nullptr;  // the view in which one is read
};
inline SessionState session;

}  // namespace tirva
