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

}  // namespace tirva
