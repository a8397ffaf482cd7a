#include "commands/palettes.h"

#include "base/lists.h"
#include "commands/menus.h"
#include "commands/state.h"
#include "platform/application.h"
#include "platform/state.h"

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

}  // namespace tirva
