// A drag with the pointer that is in hand.
#pragma once
#include "interaction/drag.h"
#include "platform/codes.h"
#include "platform/event.h"

#include <vector>

namespace tirva {

// Presses at the first place, moves through the others and lets go. False when nothing starts.
inline bool pull(object* obj, const std::vector<TMPOINT>& places, unsigned short modifiers = 0) {
    tir_EventRecord event{EV_PRESS, modifiers, 0, places.front()};
    if (!deplace(event, obj)) return false;
    event.what = EV_MOVE;
    for (TMPOINT place : places) {
        event.where = place;
        dragging(event, obj);
    }
    event.what = EV_RELEASE;
    dragging(event, obj);
    return true;
}

}  // namespace tirva
