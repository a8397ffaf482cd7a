// The menu of the object under the pointer.
#pragma once
#include "figure/fwd.h"

namespace tirva {

void do_contextual_menu();
bool canbefilled(const object* obj, int type = 0);  // type: without an object

}  // namespace tirva
