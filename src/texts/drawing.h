// How texts and name labels are drawn and hit.
#pragma once
#include "base/types.h"
#include "figure/fwd.h"

#include <string>

namespace tirva {

struct insert_object;

void DrawTMTexte(DisplayDevice* device, object* obj);
void DrawTMLabel(DisplayDevice* device, object* obj);  // name label of an object that isn't a text
// Of a text or name. They are left out while it is the active one.
bool has_frame_or_ground(const object* obj);

// 1 when the point is on the text, a handle of its frame included; else 0. Leaves hit.which_part.
int dist_text(object* obj, TMPOINT where);
int dist_name(object* obj, TMPOINT where);  // the same for a name label; 0 for texts

// Brings an object's text up to date and draws it at its place. FormatNameRect measures it.
void DrawRichText(DisplayDevice* device, object* obj);

// An object's text with the names of the objects it includes in place of their marks.
std::string build_object_name(object* obj);

}  // namespace tirva
