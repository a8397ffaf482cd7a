// Questions about objects with texts, naming, and where name labels stand.
#pragma once
#include "base/types.h"
#include "figure/fwd.h"
#include "figure/settings.h"

namespace tirva {

bool is_a_measure(const object* obj);
bool is_user_editable(const object* obj);
bool object_can_use_richtext(const object* obj);
bool text_can_be_changed(const object* obj);  // the active text, while its tool is in hand
object* first_associated_text_to_number(const object* obj);  // the first text that shows the object
object* next_associated_text_to_number(const object* text, const object* obj);  // the one after it
object* text_contenu_ou_obj(object* obj);  // a number: the text that shows it, if any
// The number an object is, or the only one a text shows; else null.
object* OnlyNumber(object* obj);
// The selected object that the active text shows; null when there is none, or several.
object* is_included_nb_selected(bool* several = nullptr);

TMPOINT getDefaultTextPosition(const object* obj);  // top left corner of a new name label

// The rectangle of a text or label, with its frame when it has one; figure coordinates.
TMRECT define_text_contentrect(const object* obj);
TMRECT define_text_contentrectV2(object* obj);  // round the letters

void add_text_to_obj(object* obj);  // gives a new object the text, or texts, of its kind
label_settings newlabelsettings();  // of a new name label

// The text that was made for a measure, else the measure itself.
object* attache_text(object* measure);

}  // namespace tirva
