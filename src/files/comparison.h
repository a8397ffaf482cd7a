// Whether a figure came back from its file as it was.
#pragma once
#include "figure/fwd.h"

#include <string>

namespace tirva {

// The first object that the other figure lacks, has built otherwise or has elsewhere; empty when
// the two hold the same objects. Hidden steps count by what is built on them, and looks not at all.
// Loci are sampled for the view: a figure that nobody sees may have what is built on them a little
// elsewhere, which `with_loci` counts.
std::string first_difference(const tirva_win_info& was, const tirva_win_info& is, bool with_loci);

}  // namespace tirva
