// Colour and attribute palettes.
#pragma once
#include "base/types.h"

#include <cstdint>

namespace tirva {

void ResetColorMenu();  // the three colour buttons show black again

// A press on a button of the settings bar (menu << 16 | item): shows its palette.
void menu_selectMac(std::uint32_t code);

}  // namespace tirva
