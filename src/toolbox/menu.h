// Tool bars: buttons, their lists and the tools that build nothing.
#pragma once
#include "base/types.h"
#include "figure/fwd.h"

#include <string>
#include <vector>

namespace tirva {

// clang-format off
struct operation {                                   // a tool that builds nothing
    unsigned char kind = 0;                          // TOOL_
    unsigned short sub_code = 0;                     // POINTER_, ATTR_ or MACRO_
    std::string name{}, name_us{}, help_text{}, help_page{};
    tool_icon icon = {};
};
struct menu_item {
    construct_class* construction = nullptr;         // a tool is one of these two and is never found by its text
    tirva::operation* operation = nullptr;
    const tool_icon* icon = nullptr;                 // settings menus, which hold no tools
    unsigned char separator = 0;                     // space before it in the list, 0 to 5
};
struct menu {                                        // a button of a bar
    short id = 0;                                    // 128 to 138 tools, 999 trash, 1001 to 1011 settings
    unsigned char gap = 0;                           // before the button, 0 to 5
    std::vector<menu_item> items;                    // [0] what the button shows, [1] on the list
    TMCOLOR color = 0;                               // what a colour button shows
};
// clang-format on

}  // namespace tirva
