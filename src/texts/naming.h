// Questions about objects with texts, naming, and where name labels stand.
#pragma once
#include "base/types.h"
#include "figure/fwd.h"

#include <string_view>

namespace tirva {

// A text, number, property, equation, table, formula or button.
bool of_text_type(const object* obj);
bool can_be_named(const object* obj);  // may carry a name label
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

// Deletes the texts, numbers and formulas of the figure that show nothing, except the active text.
void delete_empty_text_objects();

TMPOINT getDefaultTextPosition(const object* obj);  // top left corner of a new name label
// Puts the name label beside its object. first: the label stands where its place is to be taken
// from.
void attach_name_to_object(object* obj, bool first);
// Types one character into the name of the active text object; false when it can't be used.
bool name_object_a_la_volee(char32_t c);

// The rectangle of a text or label, with its frame when it has one; figure coordinates.
TMRECT define_text_contentrect(const object* obj);
TMRECT define_text_contentrectV2(object* obj);  // round the letters

}  // namespace tirva
