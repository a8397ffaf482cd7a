// Computing an object from its parents.
#pragma once
#include "figure/fwd.h"

#include <cstdint>

namespace tirva {

// Undefined when a parent is, else as its method computes it; its name label follows. To compute a
// figure, walk its list from the head.
void const_obj(object* obj);

// What that takes at most, in looks at a value of a parent or a part of a formula: a few as a rule,
// but a measure goes round its polygon, and an area holds each side against all others.
std::int64_t work_of(const object* obj);

}  // namespace tirva
