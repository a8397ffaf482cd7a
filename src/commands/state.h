// The tool in hand, the bars that offer tools, and the preferences in force.
#pragma once
#include "commands/menu.h"
#include "commands/profile.h"
#include "figure/fwd.h"

#include <array>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace tirva {

struct ToolState {
    unsigned char current_tool = 0;             // TOOL_
    short current_pointeur = 0;                 // POINTER_
    unsigned short current_graph_tool = 0;      // ATTR_
    std::uint32_t last_choice = 128 << 16 | 1;  // menu << 16 | item
    car_info curFont;                           // what text changes apply
    TMCOLOR curColor = 0;
    unsigned char curUnit = 0;
    bool debut_changement_settings = false;  // the next change records undo first
    bool reset_tools = true;                 // a closing palette brings the tool back
    object* param_color_object = nullptr;    // whose colour a picked number will drive
    int param_color_elmt = 0;                // 20 to 22 colour, 23 to 25 fill
};
inline ToolState tool;

struct BarsState {
    // The two bars, in button order.
    std::vector<std::unique_ptr<menu>> tools_menus, settings_menus;
    std::unique_ptr<menu> trash_menu;  // tools put aside
    int toolIconSize = 32;             // 16 or 32
    int special_menu_config = 0;       // tools are being rearranged
    std::array<bool, 11> graph_palette_visible{};
    std::array<operation, 19> Toperation;  // the tools that build nothing, the pointer first
    std::string menu_password;             // protects the arrangement of the tools
    tirva2_profile nv_profiledesc;         // the preferences in force
};
inline BarsState bars;

}  // namespace tirva
