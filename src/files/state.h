// What is being read, and what the last save and file dialog left.
#pragma once
#include "base/types.h"
#include "figure/fwd.h"

#include <string>

namespace tirva {

struct infomacro;

struct ReadingState {
    bool en_lecture = false;             // a record is being read
    int file_version = 0;                // VERSION_
    int file_OS = 0;                     // OS_
    bool file_OS_MAC = false;            // this program wrote the file
    double file_version_nb = 0;          // edition number
    int index_fichier_lu = 0;            // number of this reading
    double DocumentPixelPerCm = 0;       // resolution the file states, 0 for none
    TMPOINT saved_origin, saved_size;    // where the file wants the view
    bool move_origin = false;            // and that it is still to go there
    object* obj_dep_macro = nullptr;     // results of the last macro application: next unclaimed one
    object* obj_complete_beginning = nullptr;  // and the first
    bool reconstruit_pt_sur_grid = true;       // off while records are read
};
inline ReadingState reading;

struct open_file_name { std::string path, title, filter; };
struct FilesState {
    std::string file_octets;        // bytes read or to be written
    int file_format = 0;            // SAVE_ kind to write
    bool file_format_rtfd = false;  // texts as packages
    open_file_name OpenFileName;    // answer of the last file dialog
    bool on_revert = false, session_ending = false;  // what makes a figure close
    infomacro* Minfo_current = nullptr;              // macro application written last
};
inline FilesState files;

}  // namespace tirva
