// The dialog in which the user chooses a colour: one of the honeycomb, or any other.
#pragma once
#include "base/types.h"

namespace tirva {

enum { HONEYCOMB_ITEM = 1198, ANY_COLOR_ITEM = 1162, COLOR_CODE_ITEM = 1103 };

int honeycomb_cell(TMCOLOR color);  // -1 for a colour that the honeycomb lacks

// Begins with this colour, and changes it after OK only.
bool DoHexagonalPaletteDialog(TMCOLOR& color);

}  // namespace tirva
