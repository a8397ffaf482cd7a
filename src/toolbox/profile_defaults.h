// From preferences to what new objects look like and the options of the kernel, and back.
#pragma once
#include "toolbox/profile.h"

namespace tirva {

struct object_settings;

void apply_profile(const tirva2_profile& profile);  // nothing stays of the former defaults
void apply_to_defaults(unsigned groups, const tirva2_profile& profile);  // groups: PREF_
tirva2_profile profile_of_defaults();

// A family's look as an object holds it.
void set_stroke(object_settings& settings, const family_profile& family);
unsigned char line_end_of(const family_profile& family);  // none when the margin is endless
double margin_of(const family_profile& family);           // cut lines never end on their points
unsigned char which_predef_dotted_style(const object_settings& settings);

}  // namespace tirva
