// Work sessions: each step of the user's work as a figure file, and those files shown in turn.
#pragma once
#include "platform/fwd.h"

#include <string>

namespace tirva {

void start_session_recording();  // or stops the one that runs
void stop_session_recording();   // and the reading

// Asks for a step and shows it in a page of its own; stops the reading when there is one. True when
// a step was opened.
bool start_session_reading(const std::string& title);
bool prev_next_file_session(char direction);  // 'n' next, 'p' previous; false at the ends

// Shows the step of that number in the session's page. False, and nothing changes, when there is no
// such figure. Never says a word.
[[nodiscard]] bool show_session_step(int number);

void end_session_reading();                     // silently; its page is closed
void session_page_closed(const TMFigureView*);  // any page: the reading ends with its own

}  // namespace tirva
