// Constructions suspended while another object is built for them.
#pragma once
#include "figure/fwd.h"

namespace tirva {

// Another class is built from now on, with no constituents yet.
void push_construction(construct_class* construction);
// The construction suspended last goes on as it was; false when there is none.
bool pop_construction();

// Another class is built until the end of the block.
struct suspended_construction {
    explicit suspended_construction(construct_class* construction) {
        push_construction(construction);
    }
    ~suspended_construction() { pop_construction(); }
    suspended_construction(const suspended_construction&) = delete;
};

// Ends the redefinition under way, if any: the next click chooses an object anew.
void end_redefinition();

}  // namespace tirva
