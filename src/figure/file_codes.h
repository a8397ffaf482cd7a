// File kinds, editions and origins.
#pragma once

namespace tirva {

// clang-format off
enum { FILE_FIGURE, FILE_MACRO, FILE_MENUS, FILE_SITUATION, FILE_PREFERENCES, FILE_UNKNOWN };  // what a file turns out to be
enum { SAVE_FIGURE = 0, SAVE_SITUATION = 3, SAVE_OLD_TEXT, SAVE_TI92, SAVE_TI92_PLUS, SAVE_TI89, SAVE_V200, SAVE_TI83, SAVE_OLD_BINARY };
enum { VERSION_CURRENT, VERSION_OLD_TEXT, VERSION_OLD_BINARY };    // reading.file_version
enum { OS_WINDOWS, OS_MAC, OS_DOS, OS_TI92, OS_TI83 };             // reading.file_OS
// clang-format on

}  // namespace tirva
