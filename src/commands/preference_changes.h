// What the pages of the preferences dialog do to the selected objects.
#pragma once
#include "toolbox/profile.h"

namespace tirva {

// group: one PREF_. The figure is copied for Undo before the first real change, unless
// modifs_applied says that it was already.
void apply_to_selection(unsigned group, const profile_choice& choice, bool& modifs_applied);

// The same for the axes that every open figure begins with and their origin, as long as nobody has
// shown or used them: they are no objects of the user's yet. groups: PREF_
void apply_to_unused_axes(unsigned groups, const profile_choice& choice);

}  // namespace tirva
