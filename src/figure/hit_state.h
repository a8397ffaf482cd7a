// What the last hit test found.
#pragma once

namespace tirva {

struct HitState {
    unsigned short which_part = 0;  // PART_ code
    double pgrille = 0;             // number of the graduation mark, from the origin
};
inline HitState hit;

}  // namespace tirva
