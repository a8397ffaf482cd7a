// One step back and forth: the figure and its copy change places.
#pragma once
#include "figure/figure.h"

#include <cstdint>
#include <memory>

namespace tirva {

struct UndoState {
    std::uint64_t recorded_steps = 0;             // of all figures, taken back or not
    const tirva_win_info* zoomed_last = nullptr;  // its last step was a zoom; only compared
    bool one_step = false;                        // all that is recorded now is taken back at once
};
inline UndoState undo;

// Before the current figure changes: Undo will bring it back as it is now, the menu offers that,
// and the figure counts as modified.
void MaJ_UNDO(figure_change change = WORKED_ON);
void Undo1();         // and Redo by turns, as the menu offers them
void forget_steps();  // Undo begins with the figure as it is

bool offers_redo();          // of the current figure: what was taken back can come again
void setUndoRedoMenuItem();  // names the menu item after that

// Keeps the figure as it is for a construction or movement that begins. Until something is built or
// has moved, Undo still takes back the step before.
void begin_undo();
void record_begun(figure_change change = WORKED_ON);  // the first movement; nothing later
// Before a tool changes looks, pins or traces: one step for all it changes while it is in hand.
void record_change_of_looks();
// Before a zoom. A run of them is one step; amid a construction or movement they are part of that.
void record_zoom(bool amid);
// To the end of the block all that is recorded is one step: back to what begin_undo kept.
struct one_undo_step {
    one_undo_step();
    ~one_undo_step();
    one_undo_step(const one_undo_step&) = delete;
};

// A step that may turn out to be none, as typing does that is rubbed out again.
class tentative_step {
public:
    void record();  // before each change: the first call makes the step
    bool is_recorded() const { return recorded; }
    // The figure is as it was: Undo means the step before again. False when others have followed.
    bool take_back();

private:
    std::unique_ptr<tirva_win_info> former_copy;
    std::uint64_t own_step = 0;
    figure_change was_modified = UNCHANGED;
    bool recorded = false, offered_undo = false;
};

}  // namespace tirva
