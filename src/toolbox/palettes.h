// What the settings bar shows, and which attributes its open palettes apply.
#pragma once
#include "figure/settings.h"
#include "platform/commands.h"
#include "toolbox/menu.h"

#include <cstdint>

namespace tirva {

// The buttons of the settings bar, from the top, and what each changes.
enum {
    PALETTE_COLOR,
    PALETTE_FILL,
    PALETTE_TEXT_COLOR,
    PALETTE_TEXT_SIZE,
    PALETTE_THICKNESS,
    PALETTE_DOTTED,
    PALETTE_POINT_SHAPE,
    PALETTE_ANGLE_MARK,
    PALETTE_SEGMENT_MARK,
    PALETTE_LINE_END,
    PALETTE_AXES_KIND
};
inline constexpr unsigned short palette_attributes[] = {
    ATTR_COLOR,        ATTR_FILL,     ATTR_TEXT_COLOR,  ATTR_TEXT_SIZE,
    ATTR_THICKNESS,    ATTR_DOTTED,   ATTR_POINT_SHAPE, ATTR_ANGLE_MARK,
    ATTR_SEGMENT_MARK, ATTR_LINE_END, ATTR_AXES_KIND};

// What a button of the settings bar shows. position: PALETTE_; value: a colour for
// the first three, else an item, from 1.
void change_current_graph_tool(int position, std::uint32_t value);
void ResetColorMenu();  // the three colour buttons show black again

const std::string& settings_name(const menu& m);  // of a button of the settings bar
bool has_colors(const menu& m);                   // one of its first three

// A press on a button of the settings bar (menu << 16 | item): while palettes are open its own
// joins them. Before the choice itself.
void menu_selectMac(std::uint32_t place);

// Shows settings in the bar and the attribute palette.
void change_current_settings(const global_object_settings& slot);

}  // namespace tirva
