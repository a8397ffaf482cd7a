// Finds the method of a construction that takes the objects picked so far. Each pick is offered to
// every method; the marks in their type lists remember which places are filled.
#pragma once
#include "base/types.h"
#include "figure/fwd.h"

#include <cstdint>
#include <vector>

namespace tirva {

struct MatchingState {
    bool point_dynamic_creation = false;        // a click on empty space may make a point
    bool only_closest_intersection_pt = false;  // of two curves make only the crossing nearest to
    TMPOINT closest_intersection_pt;            // this place
    bool new_object_select = false;             // a kept object was offered again
    std::vector<std::uint32_t> button_clicks;   // identities of what came to the button or went
};
inline MatchingState matching;

// Two curves chosen next give one point: the crossing nearest to the place.
void want_crossing_near(RPoint place);

// Marks the place in a method's types that an object of this type fills, and answers it. When there
// is none the answer is -1 and the method is ruled out.
int marque_deja_montre(construct_method& method, unsigned short type);

// Offers one more object to all methods. Answers a method whose places are all filled, the first
// (first) or the last of them, or -1. record: the figure remembers which objects filled the places.
// Clear the marks (deselect_class_constits) before the first object and after the last.
short search_method(construct_class* construction, object* obj, unsigned short part, bool first,
                    bool record);

// Selection handlers: 1 when the parents are complete, with the method; made gets a point made on
// the fly.
signed char default_select(short* method, object** made);
signed char default_select_macro(short* method, object** made);  // Alt keeps the pick for later
signed char select_pt_sur(short* method, object** made);
signed char select_default_without_mask(short* method, object** made);
signed char select_pt_dyn(short* method, object** made);

// A point of the kind that pointer.create_point says; null when it can't be built.
object* create_dynamic_point();
// Settles which object a pick means, or makes a point; false when the pick is to be abandoned.
bool manage_pt_creation_ambig(object** made);
// Macros: offers the objects that earlier picks left in the methods' places, or with clear forgets
// them.
signed char select_default_object(construct_class* construction, short* method, bool clear,
                                  bool skip_same);

// Takes back what the last click has chosen: erased from the layers, deleted when it was made for
// this construction.
void supp_constits(bool erase, bool remove);

}  // namespace tirva
