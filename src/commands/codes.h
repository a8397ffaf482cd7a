// Tools and attributes by number.
#pragma once

namespace tirva {

// clang-format off
enum : unsigned char {                               // tool.current_tool, operation::kind
    TOOL_NONE, TOOL_CONSTRUCTION, TOOL_POINTER, TOOL_TRACE, TOOL_ANIMATION, TOOL_FIX, TOOL_ATTRIBUTE, TOOL_MACRO,
    TOOL_SHOW_AXES, TOOL_MULTI_ANIMATION, TOOL_COLOR_NUMBER  // acts at once; ...; picks a number that drives a colour
};
enum : short { POINTER_TRANSLATE = 1, POINTER_ROTATE, POINTER_DILATE, POINTER_ROTATE_DILATE };  // tool.current_pointeur
enum : unsigned short {                              // tool.current_graph_tool
    ATTR_THICKNESS = 0x1, ATTR_DOTTED = 0x2, ATTR_COLOR = 0x4, ATTR_POINT_SHAPE = 0x8, ATTR_ANGLE_MARK = 0x10, ATTR_SEGMENT_MARK = 0x20,
    ATTR_AXES_KIND = 0x40, ATTR_FILL = 0x200, ATTR_TEXT_COLOR = 0x400, ATTR_TEXT_SIZE = 0x800, ATTR_LINE_END = 0x4000,
    ATTR_HIDE_SHOW = 0x8000, ATTR_APPEARANCE = 0x4078
};
enum { TEXT_COLOR = 4, TEXT_FONT = 51, TEXT_BIGGER, TEXT_SMALLER, TEXT_UNIT };  // text changes, asked for with mask 0
// clang-format on

}  // namespace tirva
