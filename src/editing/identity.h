// Whether two objects are the same construction.
#pragma once
#include "figure/fwd.h"

namespace tirva {

// The oldest other object of the figure that is the same construction, or null. Hidden steps of
// macros are the same as nothing.
object* accepter(object* made);

// The tests of construction methods: not 0 when the new object is the existing one.
int identstd(object* made, object* existing);  // same class, method, parents and alternative
int ident_classe_meth_const(object* made, object* existing);    // whatever the alternative
int ident_2constits_out_order(object* made, object* existing);  // two parents in either order
int ident_polygon(object* made, object* existing);  // begun at any vertex, the same way round
int ident_pt_coord(object* made, object* existing);
int ident_paral_perp_prop(object* made, object* existing);
int ident_spring(object* made, object* existing);
// A segment or side counts as its two ends.
int ident_spec_medi_mil(object* made, object* existing);
int ident_mesure_length(object* made, object* existing);
// An image may be a point that was there before: an end of the vector or mirror, or the centre.
int ident_trans(object* made, object* existing);
int ident_symdr(object* made, object* existing);
int ident_centre(object* made, object* existing);

}  // namespace tirva
