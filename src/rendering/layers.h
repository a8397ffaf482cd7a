// The colours of objects, and the two layers of a figure view.
#pragma once
#include "base/types.h"
#include "figure/fwd.h"

namespace tirva {

// The colour an object is drawn in. Numbers may drive it.
TMCOLOR get_color_of(const object* obj);
TMCOLOR get_fillcolor_of(const object* obj);
void set_color_of(object* obj, TMCOLOR colour);  // fixed from now on
void set_fillcolor_of(object* obj, TMCOLOR colour);
// Three nulls change nothing.
void set_paramcolor_of(object* obj, object* red, object* green, object* blue);
void set_paramfillcolor_of(object* obj, object* red, object* green, object* blue);

// True when the object belongs to the layer, LAYER_. Ask for every object, in list order.
bool draw_it(const object* obj, int layer);

// Shows the static layer in the front window.
void transfert_screens();
// Shows the moving layer in the front window, if it was drawn into, and clears it to the static
// one.
void inverse_pointeur();

bool traced_object();  // an object leaves traces

}  // namespace tirva
