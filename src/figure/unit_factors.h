// How large each unit of measure is.
#pragma once
#include "figure/fwd.h"
#include "figure/settings.h"

namespace tirva {

// Internal units in one of a unit: see make_unit.
double unit_factor(unsigned char unit);
double convert_ratio(const object* number);  // in the unit that a number shows
double angle_factor(const object* obj);  // of the unit in which it takes plain numbers as angles
formula_choices usual_choices();         // the units of the preferences

}  // namespace tirva
