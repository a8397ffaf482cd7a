// The bars that offer tools, and the preferences in force.
#pragma once
#include "toolbox/menu.h"
#include "toolbox/profile.h"

#include <array>
#include <memory>
#include <string>
#include <vector>

namespace tirva {

struct BarsState {
    // The two bars, in button order.
    std::vector<std::unique_ptr<menu>> tools_menus, settings_menus;
    std::unique_ptr<menu> trash_menu;  // tools put aside
    int toolIconSize = 32;             // 16 or 32
    bool special_menu_config = false;  // tools are being rearranged
    std::array<bool, 11> graph_palette_visible{};
    std::array<operation, 19> Toperation;       // the tools that build nothing, the pointer first
    std::string menu_password;                  // protects the arrangement of the tools
    tirva2_profile nv_profiledesc;              // the preferences in force
    chosen_fields chosen_preferences;           // those that the user changes in their dialog
    int curr_sel_grobj = 0, curr_sel_text = 0;  // the families that their dialog shows
};
inline BarsState bars;

}  // namespace tirva
