// For tests: whether the records of a figure, and all that the tools remember of it, hold together.
#pragma once
#include "figure/fwd.h"

#include <string>

namespace tirva {

// What is wrong, or an empty text. Asked between two events.
std::string find_fault(const tirva_win_info& figure);

}  // namespace tirva
