// The attributes of objects: the defaults of a new one, and the changes that the user asks for.
#pragma once
#include "figure/object.h"

namespace tirva {

void set_default_settings(object* obj);

// Applies the attributes of the palette to objects and the parts chosen of them. mask: ATTR_;
// tool: TOOL_FIX, or one of TEXT_ with mask 0.
void change_object_settings(const dyn_array_object& objects, unsigned short mask, int tool);
void apply_settings_to_selected_object(bool only_shown);  // and empties the selection

}  // namespace tirva
