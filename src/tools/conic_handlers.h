// Choosing the five points of a conic, and the two curves of a crossing.
#pragma once
#include "base/types.h"
#include "figure/fwd.h"

namespace tirva {

// Chooses the five points.
signed char select_conic(short* method, object** made);

// Shows the circle through the first points and the pointer, then the conic itself.
void fil_conic(TMPOINT* pointer);

// Chooses two curves and makes their crossings, or the one under the pointer.
signed char select_intersection(short* method, object** made);

}  // namespace tirva
