#include "interaction/attribute_palette.h"

#include "base/palette.h"
#include "interaction/choice.h"
#include "platform/application.h"
#include "platform/messages.h"
#include "platform/state.h"
#include "platform/system.h"
#include "toolbox/color_chooser.h"
#include "toolbox/menus.h"
#include "toolbox/palettes.h"
#include "toolbox/state.h"

#include <utility>

namespace tirva {

namespace {

bool is_in_palette(const menu& m) {
    return bars.graph_palette_visible[std::size_t(m.id - PEN_MENU)];
}

// The three colour buttons share the honeycomb.
const menu* color_menu() {
    for (const auto& m : bars.settings_menus)
        if (has_colors(*m) && is_in_palette(*m)) return m.get();
    return nullptr;
}

template <class Visit>
void for_each_button(Visit visit) {
    for (const auto& m : bars.settings_menus)
        for (int item = 1; item < int(m->items.size()); ++item) visit(m->id << 16 | item, *m, item);
}

void show_settings(DialogItems& items) {
    const menu* colors = color_menu();
    for (int item : {+PALETTE_COLOR_NAME_ITEM, +HONEYCOMB_ITEM, +ANY_COLOR_ITEM})
        items.tirvaShowWindow(item, colors);
    if (colors) {
        items.setDlgItemText(PALETTE_COLOR_NAME_ITEM, settings_name(*colors));
        items.setDlgItemInt(HONEYCOMB_ITEM, honeycomb_cell(colors->color));
    }
    for_each_button([&](int button, const menu& m, int item) {
        items.tirvaShowWindow(button, is_in_palette(m));
        items.setDlgItemInt(button, item == shown_item(m));
    });
}

void change_color(DialogItems& items, std::intptr_t item) {
    const menu& m = *color_menu();
    TMCOLOR color = m.color;
    if (item == HONEYCOMB_ITEM)
        color = INDHEXCOLORTOTMCOLOR(items.getDlgItemInt(HONEYCOMB_ITEM));
    else if (!DoHexagonalPaletteDialog(color))
        return;
    choix_menuBase(std::uint32_t(m.id) << 16 | 1, color);
}

// Unless another tool closed it, its own is given up.
void palette_closes() {
    bars.graph_palette_visible.fill(false);
    if (std::exchange(windows.WPalette, nullptr) && windows.ToolbarWindow)
        sys->postMessage(windows.ToolbarWindow->weak(), WM_USER, USER_CHOOSE_TOOL, BACK_TO_POINTER);
}

bool PaletteWndProc(DialogItems& items, unsigned message, std::intptr_t item) {
    if (message == WM_INITDIALOG)
        for_each_button([&](int button, const menu& m, int i) {
            items.setIcon(button, {.icon = &icon_of(m.items[std::size_t(i)])});
        });
    if (message == WM_INITDIALOG || message == WM_PAINT) show_settings(items);
    if (message != WM_COMMAND) return true;
    if (item == IDCANCEL)
        palette_closes();
    else if (item == HONEYCOMB_ITEM || item == ANY_COLOR_ITEM)
        change_color(items, item);
    else
        choix_menu(std::uint32_t(item));
    return true;
}

}  // namespace

void draw_palette_for_a_tool(unsigned short attributes) {
    for (std::size_t i = 0; i < std::size(palette_attributes); ++i)
        bars.graph_palette_visible[i] = attributes & palette_attributes[i];
    windows.WPalette = app->openDialog(ATTRIBUTE_PALETTE, PaletteWndProc);
}

void close_palettes() {
    bars.graph_palette_visible.fill(false);
    if (MessageTarget* palette = std::exchange(windows.WPalette, nullptr))
        palette->sendMessage(WM_CLOSE, 0, 0);
}

}  // namespace tirva
