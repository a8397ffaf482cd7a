// The selected objects as the preferences dialog sees them.
#pragma once
#include "figure/fwd.h"

#include <cstddef>
#include <optional>

namespace tirva {

// The pages that can change something of them.
struct selection_profile {
    bool apply_style_to_sel = false, apply_locus_to_sel = false, apply_equation_syst_to_sel = false,
         apply_precision_unit_to_sel = false;
};
// Fills bars.nv_profiledesc: where the selected objects agree their common value, else the default.
selection_profile default_pref();

// Place of the defaults that the object follows, SETT_; those of buttons are no preferences.
std::optional<std::size_t> slot_of(const object& obj);

}  // namespace tirva
