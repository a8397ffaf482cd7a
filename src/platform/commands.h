// Menu commands, tools and attributes by number.
#pragma once

namespace tirva {

// clang-format off
enum {                                               // menu commands
    CMD_NEW = 100, CMD_OPEN, CMD_SAVE, CMD_SAVE_AS, CMD_REVERT, CMD_WHOLE_PAGE, CMD_PAGE_LAYOUT, CMD_PRINT, CMD_QUIT, CMD_CUT,
    CMD_UNDO, CMD_COPY, CMD_PASTE, CMD_CLEAR, CMD_SELECT_ALL, CMD_REPLAY, CMD_REDRAW, CMD_ATTRIBUTES = 118, CMD_TOOL_BAR,
    CMD_PREFERENCES, CMD_POINTER,
    CMD_CLOSE_ALL = 40023, CMD_CLOSE, CMD_UNIT = 40026, CMD_EDIT_CALCULATION, CMD_REFRESH_PANELS = 40029,
    CMD_DEFINE_MACRO = 40100,                        // in no menu: the tool of that name posts it
    CMD_RECORD_SESSION = 40032, CMD_STOP_RECORDING, CMD_NEXT_STEP, CMD_PREVIOUS_STEP, CMD_PRINT_SESSION, CMD_READ_SESSION,
    CMD_DESCRIPTION, CMD_ENLARGE_FIGURE, CMD_REDUCE_FIGURE, CMD_PRESENTATION = 40042, CMD_EXPORT = 40051, CMD_ZOOM_IN = 40058, CMD_ZOOM_OUT
};
enum : unsigned char {                               // tool.current_tool, operation::kind
    TOOL_NONE, TOOL_CONSTRUCTION, TOOL_POINTER, TOOL_TRACE, TOOL_ANIMATION, TOOL_FIX, TOOL_ATTRIBUTE, TOOL_MACRO,
    TOOL_SHOW_AXES, TOOL_MULTI_ANIMATION, TOOL_COLOR_NUMBER  // acts at once; ...; picks a number that drives a colour
};
enum : unsigned { BACK_TO_POINTER };                 // as a place in the bars
enum : unsigned short { MACRO_INITIAL = 1, MACRO_FINAL, MACRO_DEFINE };  // operation::sub_code
enum : short { POINTER_TRANSLATE = 1, POINTER_ROTATE, POINTER_DILATE, POINTER_ROTATE_DILATE };  // tool.current_pointeur
enum : unsigned short {                              // tool.current_graph_tool
    ATTR_THICKNESS = 0x1, ATTR_DOTTED = 0x2, ATTR_COLOR = 0x4, ATTR_POINT_SHAPE = 0x8, ATTR_ANGLE_MARK = 0x10, ATTR_SEGMENT_MARK = 0x20,
    ATTR_AXES_KIND = 0x40, ATTR_FILL = 0x200, ATTR_TEXT_COLOR = 0x400, ATTR_TEXT_SIZE = 0x800, ATTR_LINE_END = 0x4000,
    ATTR_HIDE_SHOW = 0x8000, ATTR_APPEARANCE = 0x4078
};
enum { TEXT_COLOR = 4, TEXT_BIGGER = 52, TEXT_SMALLER };  // text changes, asked for with mask 0
// clang-format on

}  // namespace tirva
