// The menus of the tool bar and of the settings bar, and the tools that build nothing.
// A tool is named by its place: menu << 16 | item, items from 1.
#pragma once
#include "toolbox/menu.h"

#include <cstdint>
#include <memory>
#include <string_view>

namespace tirva {

inline constexpr int FIRST_TOOL_MENU = 128, TRASH_MENU = 999;
enum {
    PEN_MENU = 1001,
    FILL_MENU,
    TEXT_COLOR_MENU,
    TEXT_SIZE_MENU,
    THICKNESS_MENU,
    DOTTED_MENU,
    POINT_SHAPE_MENU,
    ANGLE_MARK_MENU,
    SEGMENT_MARK_MENU,
    LINE_END_MENU,
    AXES_KIND_MENU
};
inline constexpr std::uint32_t POINTER_TOOL = FIRST_TOOL_MENU << 16 | 1;

// Fills bars.Toperation; before the classes, and after a change of language.
void init_operations();
void load_menu();  // fills both bars with the standard tools

// What the bars show.
const std::string& tool_name(const menu_item& tool);
const tool_icon& icon_of(const menu_item& item);  // of settings too
const tool_icon& button_icon(const menu& menu);
int shown_item(const menu& menu);            // the one that its button shows; the trash has none
void show_tool_help(const menu_item& tool);  // its name and help, in the help line

menu* find_menu_index(int id);                    // of either bar or the trash; else null
const menu_item* find_tool(std::uint32_t place);  // null where no tool stands
// The first place of a tool; 0 for nowhere.
std::uint32_t search_corresponding_ID(const menu_item& tool);
std::uint32_t place_of_tool(std::string_view name);  // as the menus call it; 0 for nowhere
void select_menu(std::uint32_t place);  // its button shows this tool, as the one in hand

// Changes of the menus; app->toolsChanged() then draws them.
std::unique_ptr<menu> new_trash_menu();
void dispos_tools_menus();
// To the end of the menu of that number, which is made when there is none.
void add_to_menu(short id, const menu_item& added);
// Takes a tool out of a menu. An emptied menu leaves the bar: true, and the menu is gone.
bool remove_moved_string_from(menu& from, std::size_t item);
void remove_class_from_menus(const construct_class* construction);  // before it goes

void supprime_construction(const construct_class* construction);

// The bars and the help line show the tool of this class as the one in hand; nothing else changes.
void select_corresponding_menu(construct_class* construction);

// The tool that shows or hides the axes says which of both it does to the current figure.
void restore_HS_axe_string();

}  // namespace tirva
