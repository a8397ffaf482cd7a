// The tool in hand.
#pragma once
#include "base/types.h"
#include "figure/fwd.h"
#include "platform/commands.h"

#include <cstdint>

namespace tirva {

enum { DRIVES_COLOR = 20, DRIVES_FILL = 23 };  // red; green and blue follow

struct ToolState {
    unsigned char current_tool = 0;             // TOOL_
    short current_pointeur = 0;                 // POINTER_
    unsigned short current_graph_tool = 0;      // ATTR_
    std::uint32_t last_choice = 128 << 16 | 1;  // menu << 16 | item
    TMCOLOR curColor = 0;                       // that a text change applies
    bool debut_changement_settings = false;     // the next change records undo first
    bool reset_tools = true;                    // a closing palette brings the tool back
    object* param_color_object = nullptr;       // whose colour a picked number will drive
    int param_color_elmt = 0;                   // DRIVES_
};
inline ToolState tool;

inline bool is_animation_tool() {
    return tool.current_tool == TOOL_ANIMATION || tool.current_tool == TOOL_MULTI_ANIMATION;
}

}  // namespace tirva
