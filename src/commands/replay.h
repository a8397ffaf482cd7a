// The construction of a figure, shown again step by step.
#pragma once
#include "figure/fwd.h"

#include <string>

namespace tirva {

// clang-format off
enum {                                               // items of the replay panel
    REPLAY_ANIMATE = 1, REPLAY_CLOSE = 3, REPLAY_SAVE_AS, REPLAY_BACK = 1062, REPLAY_FORWARD, REPLAY_LAST, REPLAY_FIRST,
    REPLAY_LINE = 1102, REPLAY_MACRO_STEPS = 1188
};
// clang-format on

// Opens the panel for the figure in front, and waits until it is closed.
void replay_construction();

// The line that describes a step: "M:Midpoint A, point _".
std::string build_string_for_obj(object* obj);

}  // namespace tirva
