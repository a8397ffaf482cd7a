// What a macro made in one go. A file holds what the macro was given and its results; the steps in
// between are made again when it is read.
#pragma once
#include "figure/object.h"

#include <memory>

namespace tirva {

// The results become objects of their own, and what they still need of the steps hidden ones. For
// what the macro would no longer make again as it is.
void take_apart(const std::shared_ptr<infomacro>& application);
void take_all_apart();

// After parents were changed or objects deleted: takes apart what reading would no longer make as
// it is. There a result that has an older twin is not made, and steps go with the last result that
// needs them, whatever else is built on them.
void take_apart_what_differs();

}  // namespace tirva
