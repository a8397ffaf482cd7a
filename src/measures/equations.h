// Equations of lines, circles, conics and loci.
#pragma once
#include "figure/fwd.h"

namespace tirva {

// Writes the equation of the first parent in the axes of the second. Makes the text when there is
// none.
void calc_equation_to_str(object* equation);

// The format of the other form that the equation can take; 0 when its curve has one only.
int forms_of(const object* equation);

}  // namespace tirva
