// How large each unit of measure is.
#pragma once
#include "figure/fwd.h"

namespace tirva {

// Internal units in one of a unit: see make_unit.
double unit_factor(unsigned char unit);
double convert_ratio(const object* number);  // in the unit that a number shows
double default_angle_unit();                 // in which numbers without unit are angles

}  // namespace tirva
