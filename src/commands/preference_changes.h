// What the pages of the preferences dialog do to the selected objects.
#pragma once
#include "toolbox/profile.h"

namespace tirva {

// group: one PREF_. The figure is copied for Undo before the first real change, unless
// modifs_applied says that it was already.
void apply_to_selection(unsigned group, const tirva2_profile& profile, bool& modifs_applied);

}  // namespace tirva
