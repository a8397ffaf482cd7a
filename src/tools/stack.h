// The user's constructions that are suspended while another object is built for them, over several
// clicks. Where one step needs another object, other_construction of editing/constructor.h will do.
#pragma once
#include "figure/fwd.h"

namespace tirva {

// Another class is built from now on, with no constituents yet.
void push_construction(construct_class* construction);
// The construction suspended last goes on as it was; false when there is none.
bool pop_construction();

// Ends the redefinition under way, if any: the next click chooses an object anew.
void end_redefinition();

}  // namespace tirva
