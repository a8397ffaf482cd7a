// One step back and forth: the figure and its copy change places.
#pragma once
#include <cstdint>

namespace tirva {

// Copies the current figure before it changes: all of it (0), or its first `count` objects.
void MaJ_UNDO(std::uint32_t count);
void Undo1();

// Keeps the figure as it is for a construction or movement that begins. Until something is built or
// has moved, Undo still takes back the step before.
void begin_undo();
void record_begun();  // the first movement; nothing later
// To the end of the block all that is recorded is one step: back to what begin_undo kept.
struct one_undo_step {
    one_undo_step();
    ~one_undo_step();
    one_undo_step(const one_undo_step&) = delete;
};

}  // namespace tirva
