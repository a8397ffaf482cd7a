// Applying macros to the constituents of the current figure.
#pragma once
#include "figure/fwd.h"

namespace tirva {

// Applies a method of the class in construction. Answers the object that stands for the result,
// null when a step fails.
object* executer_macro(int method, bool interactive);

// Plots an expression: the constituents are axes, a formula and numbers. Null when the same plot
// exists.
object* executer_macro_expression();

}  // namespace tirva
