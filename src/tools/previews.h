// What the construction in progress would make, drawn under the pointer into the moving layer.
#pragma once
#include "base/types.h"
#include "figure/settings.h"
#include "figure/valeur.h"

namespace tirva {

// The arc from the first point through the second to the third (mode 1), or the circle through them
// (mode 2).
void arc_en_cours(const valeur& p1, const valeur& p2, const valeur& p3, int mode,
                  const global_object_settings& look);

// Turns a vector to the nearest multiple of 15 degrees and answers its length. whole_cm: also a
// whole number of centimetres, at least one.
double constr(RPoint& vector, bool whole_cm);

}  // namespace tirva
