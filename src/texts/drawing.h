// How texts and name labels are drawn and hit.
#pragma once
#include "base/types.h"
#include "figure/fwd.h"

namespace tirva {

struct insert_object;

void DrawTMTexte(DisplayDevice* device, object* obj);
void DrawTMLabel(DisplayDevice* device, object* obj);  // name label of an object that isn't a text

// 1 when the point is on the text, a handle of its frame included; else 0. Leaves hit.which_part.
int dist_text(object* obj, TMPOINT where);
int dist_name(object* obj, TMPOINT where);  // the same for a name label; 0 for texts

}  // namespace tirva
