// The menus of the tool bar and of the settings bar, and the tools that build nothing.
// A tool is named by its place: menu << 16 | item, items from 1.
#pragma once
#include "commands/menu.h"

#include <cstdint>
#include <memory>

namespace tirva {

inline constexpr int FIRST_TOOL_MENU = 128, TRASH_MENU = 999;
inline constexpr int PEN_MENU = 1001, FILL_MENU = 1002, TEXT_COLOR_MENU = 1003,
                     TEXT_SIZE_MENU = 1004, THICKNESS_MENU = 1005, AXES_KIND_MENU = 1011;
inline constexpr std::uint32_t POINTER_TOOL = FIRST_TOOL_MENU << 16 | 1;

void init_operations();          // fills bars.Toperation; once, before the classes
void init_operations_strings();  // their names and help, after each change of language
void load_menu();                // fills both bars with the standard tools

// What the bars show. A tool that isn't offered is greyed and can't be chosen.
const std::string& tool_name(const menu_item& tool);
const std::string& tool_help(const menu_item& tool);
const tool_icon& icon_of(const menu_item& item);  // of settings too
const tool_icon& button_icon(const menu& menu);
bool is_offered(const menu_item& tool);

menu* find_menu_index(int id);                          // of either bar or the trash; else null
const menu_item* find_tool(std::uint32_t place);        // null where no tool stands
std::uint32_t search_corresponding_ID(menu_item tool);  // the first place of a tool; 0 for nowhere
void select_menu(std::uint32_t place);  // its button shows this tool, as the one in hand

// Changes of the menus; app->toolsChanged() then draws them.
std::unique_ptr<menu> new_menu(short id, menu_item shown);  // a button, with an empty list
std::unique_ptr<menu> new_trash_menu();
void insert_menu(std::unique_ptr<menu> added);  // at the end of the tool bar
void dispos_tools_menus();
void menu_icone_position();  // places of all buttons, from toolIconSize and the gaps between them

// To the end of the menu of that number, which is made when there is none.
void add_class_to_menu(short id, construct_class* construction, unsigned char separator);
void add_operation_to_menu(short id, operation* operation, unsigned char separator);

// Takes a tool out of a menu. An emptied menu leaves the bar: true, and the menu is gone.
bool remove_moved_string_from(menu& from, std::size_t item);

}  // namespace tirva
