// Where a conic crosses lines, circles and other conics.
#pragma once
#include "figure/fwd.h"
#include "figure/object.h"
#include "figure/object_type.h"
#include "figure/valeur.h"

#include <cstdint>

namespace tirva {

// Crossings of a conic with any curve but a locus; see object_type::intersection.
short calcinter_conic(object* conic, object* other, valeur out[2], std::uint32_t number,
                      inter_info* all);

}  // namespace tirva
