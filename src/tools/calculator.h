// The calculator: a formula of numbers of the figure, its result, and how it gets into the figure.
// The numbers it refers to are the constituents of the current figure; the part of each is the
// place of its letter in the alphabet, from 1. The panel belongs to the application: it answers for
// its controls and reports what happens to them.
#pragma once
#include "figure/object.h"

#include <cstdint>
#include <string>

namespace tirva {

struct DialogItems;

enum {  // controls of the panel, and what its buttons report
    CALC_FORMULA = 1001,
    CALC_RESULT = 1003,
    CALC_EVALUATE = 1,
    CALC_INVERSE = 1004,
    CALC_SIN,
    CALC_COS,
    CALC_TAN,
    CALC_ROOT,
    CALC_SQUARE,
    CALC_LN,
    CALC_LOG,
    CALC_ABS,
    CALC_PI,
    CALC_OPEN,
    CALC_CLOSE,
    CALC_PLUS,
    CALC_MINUS,
    CALC_TIMES,
    CALC_OVER,
    CALC_QUIT = 1059,
    CALC_CLEAR = 1060,
    CALC_FORMULA_CHANGED = 0x400 << 16 | CALC_FORMULA
};

// Opens the calculator or brings it to the front; with a calculation: to change that one.
void show_calculate(object* calculation);
// Takes WM_INITDIALOG when the panel opens and WM_COMMAND with one of the codes above; that of
// the formula stands for a press anywhere else. They take the calculator's tool.
void CalculateProc(DialogItems& panel, unsigned message, std::intptr_t wparam);
// WM_LBUTTONDOWN in the result field takes the result: true when the next click places it.
bool ResultWndProc(unsigned message);
// What a click on a number or a button writes between two pieces of the formula, with a sign where
// a letter that stands for a number would be read as part of a word.
std::string set_apart(const std::string& before, std::string added, const std::string& after);
// Escape closes one without a formula, while it is in hand or nothing else is.
[[nodiscard]] bool leave_empty_calculator();
void leave_calculator();   // another tool is in hand: its letters name nothing any more
void forget_calculator();  // its panel is gone

// Evaluates the formula and shows its result or what is wrong with it. A calculation that is being
// changed takes the formula over.
void valide_formule();
// Readies the formula shown for construct_object, which makes a calculation of it. False when it
// can't be calculated.
[[nodiscard]] bool take_formula();
// Loads a calculation: its formula, and its parents as the numbers referred to.
void insert_formule_in_calculette(object* calculation);
// Lets go of the numbers whose letters have left the formula.
void check_constits_in_formule();
void supp_current_formula();  // empties the calculator
void take_back_number();      // the letter of a number that stands last in the formula
void supp_current_result();

// The formula that is being typed, while a command puts all tools down.
class kept_formula {
public:
    kept_formula();
    ~kept_formula();
    kept_formula(const kept_formula&) = delete;

private:
    const tirva_win_info* figure = nullptr;  // null without a formula
    std::string formula;
    dyn_array_object numbers;
    object* changed = nullptr;
};

}  // namespace tirva
