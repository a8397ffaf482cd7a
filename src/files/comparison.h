// Whether a figure came back from its file as it was.
#pragma once
#include "figure/fwd.h"

#include <string>
#include <vector>

namespace tirva {

// Those that have a record of their own in our files, in that order.
std::vector<object*> recorded_objects(const tirva_win_info& figure);

// The first object that the other figure lacks, has built otherwise or has elsewhere; empty when
// the two hold the same objects. Hidden steps count by what is built on them, and looks not at all.
// Loci are sampled for the view: a figure that nobody sees may have what is built on them a little
// elsewhere, which `with_loci` counts.
std::string first_difference(const tirva_win_info& was, const tirva_win_info& is, bool with_loci);

// The same for what was written in another format, which may round and restyle.
std::string first_difference(const std::vector<const object*>& exported, const tirva_win_info& is);

}  // namespace tirva
