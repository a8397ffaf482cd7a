#include "toolbox/palettes.h"

#include "base/lists.h"
#include "figure/state.h"
#include "figure/tool_state.h"
#include "platform/application.h"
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

void draw_palette_for_a_tool(unsigned short attributes) {
    for (std::size_t i = 0; i < std::size(palette_attributes); ++i)
        bars.graph_palette_visible[i] = attributes & palette_attributes[i];
    if (!windows.AttributeWindow) app->showAttributeBar(true);
}

void close_palettes() {
    bars.graph_palette_visible.fill(false);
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
}

}  // namespace tirva
