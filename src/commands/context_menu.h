// Which objects can take which attributes.
#pragma once
#include "figure/fwd.h"

namespace tirva {

bool canbefilled(const object* obj, int type = 0);  // type: without an object

}  // namespace tirva
