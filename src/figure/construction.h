// Construction classes (tools that build, and macros) and their methods.
#pragma once
#include "base/types.h"
#include "figure/fwd.h"

#include <memory>
#include <string>
#include <vector>

namespace tirva {

// clang-format off
struct construct_method {
    std::vector<unsigned short> types{};             // of the parents, PARENT_
    void (*compute)(object*) = nullptr;
    signed char (*drag)(signed char mode, object*&, tir_EventRecord&) = nullptr;  // see interaction/movers.h
    void (*animate)(object*, int nb_steps, double step) = nullptr;
    int (*identical)(object* made, object* existing) = nullptr;
    std::vector<const std::string*> help_texts{};    // one for each code of types, a place may be null
    std::shared_ptr<macro_def> definition{};         // macros only
    const std::string* help_text(std::size_t code) const { return code < help_texts.size() ? help_texts[code] : nullptr; }
};
enum : unsigned char { PASSWORD_NOT_ASKED, PASSWORD_REFUSED, PASSWORD_GIVEN };
struct construct_class {                             // a tool that builds, or a macro
    bool on_the_fly = false;                         // a click on empty space may make a point
    object_type* type = nullptr;
    std::string short_name{}, code{};                // words in files; macro: short_name names its first result
    std::string name{}, name_us{};                   // menu text; English menu text, which files use (macro: the same)
    tool_icon icon = {};
    unsigned short nb_values = 0;                    // NB_VARIABLE: take build.nb_needed_val
    signed char (*select)(short* method, object** made) = nullptr;  // 1 when the parents are complete
    void (*preview)(TMPOINT* pointer) = nullptr;     // a fil_ function
    std::vector<std::shared_ptr<construct_method>> methods{};
    std::string help_text{}, help_page{}, password{};  // password: macros only
    unsigned char password_state = PASSWORD_NOT_ASKED;
    std::string read_name{};                         // macro renamed while read: its name in that file
    int read_id = 0;                                 // and the number of that reading, reading.index_fichier_lu
};
// clang-format on

}  // namespace tirva
