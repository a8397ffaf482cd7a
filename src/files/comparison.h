// Whether a figure came back from its file as it was.
#pragma once
#include "figure/fwd.h"

#include <string>

namespace tirva {

// The first object that the other figure lacks, has built otherwise or has elsewhere; empty when
// the two hold the same objects. Hidden steps count by what is built on them, and looks not at all.
std::string first_difference(const tirva_win_info& was, const tirva_win_info& is);

}  // namespace tirva
