// One step back and forth: the figure and its copy change places.
#pragma once
#include <cstdint>

namespace tirva {

// Copies the current figure before it changes: all of it, or its first `count` objects.
void MaJ_UNDO(std::uint32_t count);
void Undo1();

}  // namespace tirva
