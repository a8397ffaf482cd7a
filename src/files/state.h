// What the last save and file dialog left.
#pragma once
#include <string>

namespace tirva {

struct infomacro;

struct FilesState {
    int file_format = 0;                 // SAVE_ kind to write
    std::string last_path;               // of the file opened or saved last
    int current_filter_index = 0;        // the kind that Open offers first
    int paste_offset = 0;                // of the last paste since a copy, pixels
    infomacro* Minfo_current = nullptr;  // macro application written last
    int taken_apart_at_saving = 0;       // figures that would open otherwise; tests want none
};
inline FilesState files;

}  // namespace tirva
