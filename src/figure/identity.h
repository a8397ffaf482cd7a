// Whether two objects are the same construction. The tests compare a new object with an existing
// one.
#pragma once
#include "figure/fwd.h"

namespace tirva {

object* accepter(object* made);  // the first existing object that is the same construction, or null

int identstd(object* made, object* existing);  // same class, method, parents and alternative
int ident_classe_meth_const(object* made, object* existing);    // the alternative may differ
int ident_2constits_out_order(object* made, object* existing);  // two parents in either order
int ident_polygon(object* made, object* existing);  // parents may begin elsewhere, same way round
int ident_trans(object* made, object* existing);    // the image may be an end of the vector,
int ident_symdr(object* made, object* existing);    // of the mirror,
int ident_centre(
    object* made,
    object* existing);  // the centre; also: ident_sym, ident_rot, ident_dil, ident_simil
int ident_pt_coord(object* made, object* existing);
int ident_paral_perp_prop(object* made, object* existing);
int ident_spec_medi_mil(object* made, object* existing);  // a segment or side counts as its ends
int ident_mesure_length(object* made, object* existing);
int ident_spring(object* made, object* existing);

}  // namespace tirva
