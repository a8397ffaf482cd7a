// What a click at the pointer would mean: candidates, hint, pointer shape, preview.
#pragma once
#include "base/types.h"

namespace tirva {

// Figure coordinates.
void curseur_select(TMPOINT where);

// A point that is a constituent already lies there: a click would add nothing.
bool is_on_chosen_point(TMPOINT where);

// The pointer's last movement, in centimetres per second. False when no time went by.
bool is_mouse_speed_less_than(double speed);

// A long click or drag may borrow the pointer from the tool in hand.
bool on_fly_switch_to_pointer();

}  // namespace tirva
