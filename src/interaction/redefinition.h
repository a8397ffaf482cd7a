// Gives an object another definition, or makes it one with another object, while all that was built
// on it stays.
#pragma once
#include "figure/fwd.h"

namespace tirva {

signed char select_redef(short* method, object** made);

}  // namespace tirva
