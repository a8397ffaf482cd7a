// One step back and forth: the figure and its copy change places.
#pragma once
#include <cstdint>

namespace tirva {

// Copies the current figure before it changes: all of it (0), or what there was before the
// construction that has just ended: its first `count` objects, or what begin_undo kept.
void MaJ_UNDO(std::uint32_t count);
// Keeps the figure as it is for the construction that begins. Until that has ended, Undo still
// takes back the step before.
void begin_undo();
void Undo1();

}  // namespace tirva
