// The menu of the right button: what an object is built from, and how it is shown.
#pragma once
#include "base/types.h"

namespace tirva {

// About what the pointer designates; over nothing, about the figure's background. Only the pointer
// tool has it.
void do_contextual_menu(TMPOINT where);  // window point

}  // namespace tirva
