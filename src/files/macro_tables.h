// A macro as source text: static tables, as a program would hold a macro of its own. Never read
// back.
#pragma once
#include "figure/fwd.h"

#include <string>

namespace tirva {

std::string macro_compiled_to_string(const construct_class& macro);

}  // namespace tirva
