// Choosing tools and attributes by their place in the bars: menu << 16 | item, items from 1.
#pragma once
#include "base/types.h"
#include "figure/fwd.h"
#include "platform/commands.h"

#include <cstdint>
#include <optional>

namespace tirva {

// Takes a tool, or applies a setting to what is selected and to what will be built. A tool chosen
// anew ends what is under way.
void choix_menu(std::uint32_t place);
void choix_menuBase(std::uint32_t place, TMCOLOR color);  // color: chosen in a colour menu
void take_tool_of(construct_class* construction);         // also one that the bar doesn't offer

bool building();      // the tool in hand is in the middle of a construction
bool user_is_busy();  // or of a gesture, a text, an animation, a calculation, a change of the bars

// Gives up what the tool in hand has under way: parents chosen, a drag, an open text. The pointer
// is in hand then.
void reset_const();

std::optional<unsigned char> popup_unit_menu(object* number);  // the unit the user chooses for it

}  // namespace tirva
