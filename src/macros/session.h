// Work sessions: each step of the user's work as a file.
#pragma once
#include "figure/fwd.h"
#include "macros/codes.h"

namespace tirva {

void save_file_step_session(const tirva_win_info* figure,
                            int step);  // STEP_; nothing unless one is recorded

}  // namespace tirva
