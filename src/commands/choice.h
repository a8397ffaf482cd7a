// Choosing tools and attributes by their place in the bars: menu << 16 | item, items from 1.
#pragma once
#include "base/types.h"
#include "figure/fwd.h"

#include <cstdint>
#include <optional>

namespace tirva {

// Takes a tool, or applies a setting to what is selected and to what will be built. 0: back to the
// pointer. A tool chosen anew ends what is under way.
void choix_menu(std::uint32_t place);
void choix_menuBase(std::uint32_t place, TMCOLOR color);  // color: chosen in a colour menu

// Gives up what the tool in hand has under way: parents chosen, a drag, an open text. The pointer
// is in hand then.
void reset_const();

// The bars show the tool of this class as the one in hand; nothing else changes.
void select_corresponding_menu(construct_class* construction);

// The tool that shows or hides the axes says which of both it does to the current figure.
void restore_HS_axe_string();

std::optional<unsigned char> popup_unit_menu(object* number);  // the unit the user chooses for it

}  // namespace tirva
