// Gives an object another definition, or makes it one with another object, while all that was built
// on it stays.
#pragma once
#include "figure/fwd.h"

namespace tirva {

signed char select_redef(short* method, object** made);

bool is_parent_of(const object* obj, const object* parent);

// Ends the redefinition under way, if any: the next click chooses an object anew.
void end_redefinition();

}  // namespace tirva
