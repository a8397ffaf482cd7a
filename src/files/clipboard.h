// Cut, copy and paste of the current figure's objects, and what other programs get of them.
#pragma once
#include "base/types.h"

#include <optional>

namespace tirva {

// Puts the selection and a picture of the view in front on the clipboard; of an area of it, when
// one is given. False when the clipboard didn't take them.
bool copy(const std::optional<TMRECT>& area);
void cut(const std::optional<TMRECT>& area);
void paste();

}  // namespace tirva
