// Running macros, the construction replay and work sessions.
#pragma once
#include "figure/fwd.h"
#include "platform/fwd.h"

#include <cstdint>
#include <string>

namespace tirva {

struct MacrosState {
    bool execute_macro = false;            // a macro runs
    unsigned char current_pen_color = 40;  // of the icon editors; place in the palette
    bool en_replay_const = false;          // the replay is open
    bool show_macrosteps = false;          // it shows hidden steps
    object* obj_en_replay = nullptr;       // the step it is at
};
inline MacrosState macros;

struct step_files {
    std::string name_file_generic{};  // the path of a step without its number and ".fig"
    int current_photo = 0;            // the step that is written next, or shown
};

// clang-format off
struct SessionState {
    bool session_recording_started = false;
    void (*record_step)(tirva_win_info*, int /*STEP_*/) = nullptr;  // meanwhile; files are written far above those who report
    step_files recorded;
    std::uint32_t start_session_time = 0, last_move_saved = 0;      // ms
    bool move_en_cours = false, scroll_en_cours = false;            // what was reported last moved objects; the view
    bool step_lost = false;                                         // one could not be written

    TMFigureView* win_read_session = nullptr;                       // the page in which one is read, else null
    step_files shown;                                               // without a path when the step has no neighbours
    std::string first_step;                                         // the file that the user chose
    int first_number = 0;                                           // and its number
    std::string operastr;                                           // number, operation and time of the step shown
    bool step_damaged = false;                                      // only a part of it could be read
    bool dessine_fenetre = false;                                   // printed steps lie on a grey ground
};
// clang-format on
inline SessionState session;

}  // namespace tirva
