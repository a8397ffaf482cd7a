// Which crossing is which after two curves have moved. For loci see crossing_numbers.h.
#pragma once
#include "figure/fwd.h"

#include <array>
#include <cstdint>

namespace tirva {

// Crossings are counted in a direction, so that the number of one may change when the curves move.
// This is what the numbers 0 to 3 in a row of the set have become since it was asked last. Vanished
// crossings have the numbers that no other has, the last ones first, and get theirs back in turn.
// So the way back leads to where it began, in small steps and large, and the numbers in a file are
// enough to go on from.
std::array<std::uint32_t, 4> follow_curves(object* set);

}  // namespace tirva
