// All that the kernel remembers between calls, in one list.
#pragma once

namespace tirva {

// Everything as it is before start-up. Tests begin with it.
void reset_all_state();

}  // namespace tirva
