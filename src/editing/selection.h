// The selected objects of a figure and their highlight, whose dashes march.
#pragma once
#include "figure/fwd.h"
#include "figure/object.h"

namespace tirva {

// Selects an object, or the part of it that was hit, alone. toggle: beside what is selected, or no
// longer. A button is pressed instead.
void select_object(object* obj, unsigned short part, bool toggle);
void deselect_object();    // all of them
void select_all_object();  // but origin and axes

// Another list acts as the selection, and no longer.
void change_select_object(dyn_array_object* list);
void reset_sel_object();
bool current_selection_list_active();  // the figure's own one

// Highlights go into the moving layer, which loses them when it is shown. advance: the dashes march
// one step. box: texts get a frame whatever part of them was hit.
int hiliteObjectsT(const dyn_array_object& list, bool advance, bool box);  // answers how many
bool hiliteObject(object* obj, unsigned short part, bool advance, bool box);
bool hiliteSelectionRectangle();  // the rectangle that chooses, if one is shown
bool hiliteAdvanceCounter();      // true when it is time for the next step

}  // namespace tirva
