// Equations of lines, circles, conics and loci.
#pragma once
#include "figure/fwd.h"

namespace tirva {

// Writes the equation of the first parent in the axes of the second. Makes the text when there is
// none.
void calc_equation_to_str(object* equation);

}  // namespace tirva
