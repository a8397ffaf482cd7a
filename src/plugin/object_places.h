// For tests: where a user would click to mean an object.
#pragma once
#include <string>

namespace tirva {

class FigureView;

// "x y line": a point of the window where the nth object is hit and, as far as can be, nothing
// else; and its line in the list that asks which object is meant, 0 without a question. "unseen"
// when it lies elsewhere, an empty text when there are fewer.
std::string place_of_object(FigureView& view, int n);

}  // namespace tirva
