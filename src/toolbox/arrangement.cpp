#include "toolbox/arrangement.h"

#include "platform/application.h"
#include "toolbox/menus.h"
#include "toolbox/state.h"

namespace tirva {

namespace {

constexpr int WIDEST_GAP = 5;

// The last button keeps the width of another one away from the trash.
bool bar_has_room(int trash_x) {
    const int step = bars.toolIconSize + 8;
    int end = 3;
    for (const auto& m : bars.tools_menus) end += 5 * m->gap + step;
    return end + step <= trash_x;
}

}  // namespace

bool can_be_moved(std::uint32_t place) {
    return find_tool(place) && place != POINTER_TOOL;
}

int move_tool(std::uint32_t place, int to_menu) {
    if (!can_be_moved(place) || int(place >> 16) == to_menu || to_menu > TRASH_MENU) return 0;
    const int id = to_menu == NEW_MENU ? bars.tools_menus.back()->id + 1 : to_menu;
    menu* to = find_menu_index(id);
    if (to_menu == NEW_MENU ? id >= TRASH_MENU : !to) return 0;

    menu_item moved = *find_tool(place);
    moved.separator = 0;
    remove_moved_string_from(*find_menu_index(int(place >> 16)), place & 0xFFFF);
    if (to) {
        to->items.insert(to->items.begin() + (id == FIRST_TOOL_MENU ? 2 : 1), moved);
        if (id != TRASH_MENU) to->items[0] = to->items[1];
    } else {
        add_to_menu(short(id), moved);
    }
    app->toolsChanged();
    return id;
}

bool decale_menu(menu& spaced, int item, bool more, int trash_x) {
    if (spaced.id == TRASH_MENU || item >= int(spaced.items.size())) return false;
    unsigned char& room = item > 0 ? spaced.items[std::size_t(item)].separator : spaced.gap;
    if (more ? room >= WIDEST_GAP || (item <= 0 && !bar_has_room(trash_x)) : !room) return false;
    more ? ++room : --room;
    app->toolsChanged();
    return true;
}

arrangement present_arrangement() {
    arrangement present{{}, *bars.trash_menu};
    for (const auto& m : bars.tools_menus) present.menus.push_back(*m);
    return present;
}

void restore_arrangement(const arrangement& former) {
    dispos_tools_menus();
    for (const menu& m : former.menus) bars.tools_menus.push_back(std::make_unique<menu>(m));
    *bars.trash_menu = former.trash;
    app->toolsChanged();
}

}  // namespace tirva
