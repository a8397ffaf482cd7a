// The tool Define Macro, and the dialog in which a macro gets its name, its texts and its icon.
#pragma once

namespace tirva {

// clang-format off
enum {                                               // items of the dialog
    MACRO_TO_FILE = 1021, MACRO_RESULT_NAME = 1023, MACRO_HELP, MACRO_NAME = 1040, MACRO_PASSWORD = 1103,
    ICON_EDITOR_16 = 1035, ICON_EDITOR_32, ICON_SHOWN_16 = 1201, ICON_SHOWN_32,
    ICON_ERASE = 1045, ICON_DOUBLE = 1199,
    ICON_SAMPLES = 1043, ICON_LIST, ICON_LIST_DONE = 1046, ICON_LIST_ESCAPED,  // a button, the list it unfolds, and how that is left
    ICON_PEN = 1198, ICON_PALETTE = 1197             // likewise
};
// clang-format on

// Defines a macro from what is marked in the current figure, and saves it if the user wants that.
void run_macro_definition();

}  // namespace tirva
