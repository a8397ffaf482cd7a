// The menu that asks which of several objects under the pointer is meant.
#pragma once

namespace tirva {

// Leaves the chosen one of pointer.lequel in it; empties it when none is chosen.
void lev_ambig();

}  // namespace tirva
