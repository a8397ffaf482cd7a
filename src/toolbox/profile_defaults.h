// From preferences to what new objects look like and the options of the kernel, and back.
#pragma once
#include "toolbox/profile.h"

namespace tirva {

struct object_settings;

void apply_profile(const tirva2_profile& profile);  // nothing stays of the former defaults
void apply_to_defaults(unsigned groups, const profile_choice& choice);  // groups: PREF_
tirva2_profile profile_of_defaults();

// A family's look as an object holds it.
void set_stroke(object_settings& settings, const family_profile& family, const profile_choice&);
void set_line_end(unsigned char& end, const family_profile& family, const profile_choice&);
double margin_of(const family_profile& family);  // cut lines never end on their points
unsigned char which_predef_dotted_style(const object_settings& settings);

}  // namespace tirva
