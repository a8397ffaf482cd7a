// Moving the view over the figure.
#pragma once
#include "base/types.h"

namespace tirva {

// The view follows the pointer (a window point); the first call takes hold. With `set` the figure's
// origin is put there at once.
void translate(TMPOINT where, bool set);

}  // namespace tirva
