// The rectangle that chooses what lies inside.
#pragma once
#include "base/types.h"

namespace tirva {

// Draws it to the pointer (a window point); finish chooses what it holds.
void track_select_rect(TMPOINT where, bool finish);

}  // namespace tirva
