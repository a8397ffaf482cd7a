// What a click of each kind of tool does.
#pragma once
#include "figure/fwd.h"
#include "platform/event.h"

namespace tirva {

void object_construction_loop(tir_EventRecord& event);    // a construction tool
void object_selection_drag_loop(tir_EventRecord& event);  // pointer, trace, animation, macro steps
void object_graphic_change_loop(tir_EventRecord& event);  // fix, attributes

// The button has been held for longer than this.
bool mouse_down_since_more_than(std::uint32_t ms);

bool can_manage_key_event(const object* obj, bool loci);  // the keyboard acts on it

}  // namespace tirva
