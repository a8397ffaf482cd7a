// An object takes the place of another: all that was built on that one follows, and it goes.
#pragma once
#include "figure/fwd.h"

namespace tirva {

// Whether all that was built on the old object can be built on this one.
bool can_take_the_place(object* replacement, object* old);

// Name, look and image go over to the replacement, which then looks as the object did.
void take_looks(object* replacement, object* old);

void replace_everywhere(object* old, object* replacement);

// The points that defined the old object alone give way to those of the new one. Identification
// also makes one of objects that have become the same construction.
void replace(object* old, object* replacement, bool identification);

}  // namespace tirva
