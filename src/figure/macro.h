// What a macro does: its steps and what they refer to.
#pragma once
#include "figure/fwd.h"
#include "figure/settings.h"
#include "figure/valeur.h"

#include <array>
#include <optional>
#include <string>
#include <vector>

namespace tirva {

// clang-format off
struct macro_object {                                // one step
    bool final = false;
    short method = 0;
    construct_class* construction = nullptr;
    tirva::math_info math_info{};
    std::array<std::uint32_t, 3> param_color = {}, param_fillcolor = {};  // places, 0 none
    std::vector<std::uint32_t> parents{}, included{};  // places
    unsigned short nb_values = 0;                    // locus: samples
    double value = 0;                                // vertex of a regular polygon; size of a mark on the far side of its angle
    std::string formule_str{}, text{};               // as files write them, whatever the user's language
    std::optional<formula_choices> made_with{};      // none in the program's own macros: those of the preferences
};
struct macro_def {                                   // places, from 1: each initial object after its supplementary ones, then the steps
    std::vector<short> nb_suppl{};                   // for each initial object, how many of its parents come along
    short first_final = 0;                           // the step that is returned and named, from 0
    std::vector<macro_object> objects{};
    std::vector<object_settings> settings{};         // of the initial objects, then of the results
    unsigned char file_version = 0;                  // VERSION_
};
// clang-format on

}  // namespace tirva
