// Keys in the figure, and the commands that act like keys.
#pragma once
#include "figure/fwd.h"
#include "platform/event.h"

namespace tirva {

void HandleKeyDown(tir_EventRecord& event);  // names, texts, numbers, objects that take keys
object* number_in_hand();                    // the number that the next digits change, or null
void do_command_key(unsigned key);           // Escape: the pointer is in hand again
bool do_clear_command();  // Backspace; false when it means nothing to the tool in hand

}  // namespace tirva
