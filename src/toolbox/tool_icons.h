// The pictures on tools, drawn by this program itself from short descriptions.
#pragma once
#include "base/types.h"

#include <string_view>
#include <vector>

namespace tirva {

// Palette indices at both sizes; an unknown name gives an empty (white) icon.
const tool_icon& icon_named(std::string_view name);

// The same picture drawn anew with size pixels a side, for screens of high density. Empty for icons
// from elsewhere, which macros may have.
const std::vector<TMCOLOR>& icon_drawn(const tool_icon& icon, int size);

// The 28 icons of the settings bar: thickness 3, dots 3, point shapes 5, angle marks 6,
// segment marks 4, line ends 3, axes kinds 4.
const tool_icon& settings_icon(int place);

}  // namespace tirva
