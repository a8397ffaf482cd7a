// Computing an object from its parents.
#pragma once
#include "figure/fwd.h"

namespace tirva {

// Undefined when a parent is, else as its method computes it; its name label follows. To compute a
// figure, walk its list from the head.
void const_obj(object* obj);

}  // namespace tirva
