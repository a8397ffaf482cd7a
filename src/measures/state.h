// The calculator, the formula in hand and the names of units.
#pragma once
#include "figure/object.h"

#include <array>
#include <string>
#include <vector>

namespace tirva {

struct DialogItems;

struct CalcState {
    MessageTarget* wcalculette = nullptr;  // the calculator's panel
    DialogItems* items = nullptr;          // and its controls
    bool calculate_is_active = false;
    bool formule_valide = false;          // the result shown can be placed in the figure
    bool inverse = false;                 // the function buttons write the inverse functions
    object* change_calcul = nullptr;      // the calculation being changed
    object* tirvaObjet = nullptr;         // the calculation that is being compiled
    std::string formule_str;              // formula that the next calculation takes over
    std::vector<unsigned char> exe_form;  // compiled
    unsigned char unite_formule = 0;      // and its unit
    object obj_tamp;                      // the calculator's own calculation, in no figure
    std::array<bool, 26> variables_formule_courante{};
    short nb_variables_formule_courante = 0;
    std::array<std::string, 25> unites, unites_abrv;  // unit names, at family * 5 + place
};
inline CalcState calc;

}  // namespace tirva
