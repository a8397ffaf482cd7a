// The menu that asks which of several objects under the pointer is meant.
#pragma once
#include "base/types.h"
#include "figure/fwd.h"

#include <string>

namespace tirva {

// Leaves the chosen one of pointer.lequel in it; empties it when none is chosen.
void lev_ambig();

// The words for an object in a menu: its kind and construction, or its part in the construction of
// pointer.parents_of, and the beginning of its text.
std::string chaine_ambig(object* obj);
TMCOLOR readable_colour(const object* obj);  // for those words, on the white ground of a menu

}  // namespace tirva
