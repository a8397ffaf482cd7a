// What a click at the pointer would mean: candidates, hint, pointer shape, preview.
#pragma once
#include "base/types.h"

namespace tirva {

// Figure coordinates.
void curseur_select(TMPOINT where);

// A point that is a constituent already lies there: a click would add nothing.
bool is_on_chosen_point(TMPOINT where);

}  // namespace tirva
