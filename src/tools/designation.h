// What a click at the pointer would mean: candidates, hint, pointer shape, preview.
#pragma once
#include "base/types.h"

namespace tirva {

// Figure coordinates.
void curseur_select(TMPOINT where);

// A point that is a constituent already lies there: a click would add nothing.
bool is_on_chosen_point(TMPOINT where);

bool put_pt_it_in_rect(TMPOINT& where, const TMRECT& area);  // true when it had to be moved

}  // namespace tirva
