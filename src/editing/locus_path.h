// From the point that drives a locus to the object it traces.
#pragma once
#include "figure/fwd.h"

namespace tirva {

// Makes the constituents the driving point, what depends on it on the way, and the traced object,
// in list order. Answers their number: 0, and no constituents, when the object doesn't depend on
// the point.
int const_liste_obj_lieu(object* point, object* traced);

}  // namespace tirva
