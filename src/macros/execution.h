// Applying macros to the constituents of the current figure.
#pragma once
#include "figure/object.h"

namespace tirva {

// Applies a method of the class in construction. Answers the object that stands for the result,
// null when a step fails.
object* executer_macro(int method, bool interactive);

// What the first place numbers of a macro's steps stand for: the objects it was given, each after
// the points that come along with it.
dyn_array_object places_given(const infomacro& application);

// Whether a step needs a point that an object would have been drawn through, and that it lacks.
bool lacks_a_point(const infomacro& application);

// Whether the steps that found an object of the figure would find the same one now.
bool finds_the_same(const infomacro& application);

// Plots an expression: the constituents are axes, a formula and numbers. Null when the same plot
// exists.
object* executer_macro_expression();
// The hidden calculation of such a plot; null for any other object.
object* calculation_of_plot(const object* locus);

}  // namespace tirva
