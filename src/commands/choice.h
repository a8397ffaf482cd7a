// Choosing tools and menu items by code: menu << 16 | item, from 1.
#pragma once
#include "base/types.h"

#include <cstdint>

namespace tirva {

void choix_menu(std::uint32_t code);  // 0: back to the pointer, ending what is under way
void choix_menuBase(std::uint32_t code, TMCOLOR color);
void reset_const();            // gives up the construction in progress
void restore_HS_axe_string();  // the tool that shows or hides the axes follows the figure

}  // namespace tirva
