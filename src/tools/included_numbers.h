// Where new texts stand and what they start with, numbers shown inside texts, and the objects that
// a button shows and hides.
#pragma once
#include "figure/fwd.h"

namespace tirva {

// Puts textedit.text_left and text_top where the measure of the present constituents will stand.
void adjust_measure_position(construct_class* construction, short method);
void avoid_other_texts();  // the next text stands below those that begin where it would
// The frame of the next text begins at the pointer.
void frame_at_pointer(int width, int height);

// The results of a macro stand together in a file: such a text can't show what was made later.
bool parts_a_macro(const object* shown, const object* text);
// Puts a number into the text in the editing box, at the caret.
void introduce_number_in_text_window(object* number);
// A number dropped on a text goes where its caret is; remove takes it out. False when the two don't
// meet.
bool introduce_number_in_text(object* number, object* text, bool remove);
// Takes the numbers out that a text's selection holds; backspace: without a selection the one
// before the caret.
void remove_selected_number(object* text, bool backspace);

// Adds an object to those of a button, or takes it away when it is one of them: then false.
bool ajoute_object_to_bouton(object* obj, object* button);
// The button being filled is pressed again if it was, and its objects are hidden.
void restitue_etat_bouton_selectione();

}  // namespace tirva
