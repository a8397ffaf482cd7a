// What new texts, labels and buttons start with, and numbers shown inside texts.
#pragma once
#include "figure/settings.h"
#include "figure/fwd.h"

namespace tirva {

void add_text_to_obj(object* obj);  // gives a new object the text, or texts, of its kind
label_settings newlabelsettings();  // of a new name label
void initial_state(object* obj);    // the two answers of a property

}  // namespace tirva
