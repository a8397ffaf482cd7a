// Which objects move with the one that is grabbed, and what they turn about.
#pragma once
#include "figure/fwd.h"

#include <vector>

namespace tirva {

// Finds and marks all that moves with the object. force: whatever the object itself says.
// False when nothing would move; dispose_liste_deplace takes the marks back in any case.
bool former_liste_deplace(tir_EventRecord& event, object* obj, bool force, bool with_selection);
void ajoute_obj_liste_deplace(object* obj);  // movers: this one moves
void dispose_liste_deplace();

// No pinned object would have to move, but for these. A pinned text may show what moves.
bool nothing_pinned(const std::vector<object*>& allowed = {});

// A selected point, or the middle of a selection, is what things turn about.
bool center_is_select();

bool submit(object* obj);  // marks it as moving; always true

// What carries the vertices of a regular polygon, found from the polygon or a vertex; its parents
// are the centre and the first vertex. Null for other objects.
object* carrier_of_polyreg(object* obj);

}  // namespace tirva
