// What new objects look like, and attribute changes of existing ones.
#pragma once
#include "figure/object.h"

namespace tirva {

struct tirva2_profile;

// Reads the user's preferences again and applies them.
void update_settings();
// Preferences into the defaults and options of the kernel.
void apply_profile(const tirva2_profile& profile);

// Defaults of a kind; the attribute palette's own for a kind without any.
global_object_settings& search_default_object_settings(int type,
                                                       const construct_class* construction);
void set_default_settings(object* obj);
// Shows settings in the attribute palette.
void change_current_settings(const global_object_settings& slot);

// Settings whose colours and styles stand for "the kind's own".
void do_default_settings(object_settings& settings);
bool is_default_settings(const object_settings& settings);
// The settings look like the defaults of the object's kind.
bool egal_default_settings(const object_settings& settings, const object* obj);

// Applies the attributes of the palette to objects and the parts chosen of them. mask: ATTR_;
// tool: TOOL_FIX, or one of TEXT_ with mask 0.
void change_object_settings(const dyn_array_object& objects, unsigned short mask, int tool);
void apply_settings_to_selected_object(bool only_shown);  // and empties the selection

}  // namespace tirva
