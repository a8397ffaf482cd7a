// The menu of the object under the pointer.
#pragma once

namespace tirva {

void do_contextual_menu();

}  // namespace tirva
