#include "toolbox/palettes.h"

#include "base/lists.h"
#include "base/strings.h"
#include "figure/state.h"
#include "figure/tool_state.h"
#include "platform/application.h"
#include "platform/message_target.h"
#include "platform/messages.h"
#include "platform/state.h"
#include "toolbox/menus.h"
#include "toolbox/state.h"

#include <algorithm>

namespace tirva {

namespace {

constexpr int colors = 3;  // the first buttons, which share one palette

bool palette_open() {
    const auto& open = bars.graph_palette_visible;
    return contains(open, true);
}

}  // namespace

void change_current_graph_tool(int position, std::uint32_t value) {
    if (std::size_t(position) >= bars.settings_menus.size()) return;
    menu& m = *bars.settings_menus[std::size_t(position)];
    if (position >= colors) return select_menu(std::uint32_t(m.id) << 16 | value);
    m.color = value;
    app->showTool(std::uint32_t(m.id) << 16 | 1);
}

void ResetColorMenu() {
    for (int i = 0; i < colors; ++i) change_current_graph_tool(i, 0);
}

const std::string& settings_name(const menu& m) {
    static const std::string* const names[] = {
        &menu_draw[4], &menu_draw[5],          &menu_draw[6],          &sizestr,
        &menu_draw[1], &menu_draw[2],          &graphobjectliststr[0], &graphobjectliststr[9],
        &menu_line[1], &graphobjectliststr[1], &axes_format_str};
    return *names[m.id - PEN_MENU];
}

bool has_colors(const menu& m) {
    return m.id >= PEN_MENU && m.id <= TEXT_COLOR_MENU;
}

void menu_selectMac(std::uint32_t place) {
    if (!palette_open()) return;
    auto& open = bars.graph_palette_visible;
    const std::size_t position = (place >> 16) - PEN_MENU;
    if (position < colors) std::fill_n(open.begin(), colors, false);
    open[position] = true;
}

void change_current_settings(const global_object_settings& slot) {
    if (tool.current_graph_tool == ATTR_HIDE_SHOW) return;
    const auto& styles = defaults.predef_dotted_style;
    auto style = std::find_if(styles.begin(), styles.end(), [&](dot s) {
        return s.lg == slot.settings.dot_style.lg && s.cycle == slot.settings.dot_style.cycle;
    });
    change_current_graph_tool(PALETTE_COLOR, slot.settings.Color);
    change_current_graph_tool(PALETTE_FILL, slot.settings.FillColor);
    change_current_graph_tool(PALETTE_TEXT_COLOR, slot.style.color);
    change_current_graph_tool(PALETTE_THICKNESS, slot.settings.thickness + 1u);
    if (style != styles.end())
        change_current_graph_tool(PALETTE_DOTTED, std::uint32_t(style - styles.begin()) + 1);
    change_current_graph_tool(PALETTE_POINT_SHAPE, slot.point_shape + 1u);
    change_current_graph_tool(PALETTE_ANGLE_MARK, (slot.angle_mark & 15u) + 1);
    change_current_graph_tool(PALETTE_SEGMENT_MARK, slot.segment_mark + 1u);
    change_current_graph_tool(PALETTE_LINE_END, slot.line_end + 1u);
    change_current_graph_tool(PALETTE_AXES_KIND, std::uint32_t(slot.math_info.typeunite()) + 1);

    // The open palettes say what the attribute tool applies: one colour, and any of the others.
    for (std::size_t i = 0; i < std::size(palette_attributes); ++i)
        if (bars.graph_palette_visible[i])
            tool.current_graph_tool =
                palette_attributes[i] | (i <= PALETTE_TEXT_COLOR ? 0 : tool.current_graph_tool);
    if (windows.WPalette) windows.WPalette->sendMessage(WM_PAINT, 0, 0);
}

}  // namespace tirva
