// The palette of an attribute tool: the honeycomb and a row of buttons for each attribute that it
// applies. A button's number is its place in the settings bar, menu << 16 | item.
#pragma once

namespace tirva {

enum { PALETTE_COLOR_NAME_ITEM = 1190 };

void draw_palette_for_a_tool(unsigned short attributes);  // ATTR_ bits
void close_palettes();                                    // another tool is on its way

}  // namespace tirva
