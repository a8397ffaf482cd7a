// Formulas: compiling, units, evaluation. Compiling goes in steps, from the text to calc.exe_form:
//     copy_formule_in_compilable_formule(text, calculation);
//     Conform(calc.formule_str);
//     if (!Calculette(calc.formule_str, &place)) traiter_unite();
// The calculation needs its parents first: letter a stands for the first of them, b for the second.
#pragma once
#include "figure/fwd.h"
#include "figure/settings.h"

#include <string>
#include <string_view>

namespace tirva {

enum : short {  // answers of Calculette
    FORMULA_EMPTY = -1,
    FORMULA_GOOD,
    FORMULA_UNEXPECTED,  // character
    FORMULA_INCOMPLETE,  // an operand is missing
    FORMULA_LEFT_OPEN,   // a parenthesis was not closed, or too many are open
    FORMULA_RIGHT_OPEN,  // a parenthesis closes that was not opened
    FORMULA_ARGUMENTS    // more or fewer than the function takes
};

// The signs that a keyboard or another program writes for those of formulas, such as ÷ for /.
std::string with_plain_signs(std::string_view formula);
// Writes the formula into calc.formule_str: without blanks, its letters renamed after the parents
// they stand for. What follows is about this calculation.
void copy_formule_in_compilable_formule(const std::string& formula, object* calculation);
// From the user's decimal and argument separators to "." and ",". A second time it changes nothing.
void Conform(std::string& formula);
// Compiles into calc.exe_form, which a fault leaves empty. Answers FORMULA_; error: byte of a
// fault.
short Calculette(const std::string& formula, short* error);
// What would keep an expression from being calculated once its letters have numbers. FORMULA_.
short fault_in(const std::string& expression);
// Finds the unit of the result, calc.unite_formule, from the units of the parents.
void traiter_unite();
// Takes all these steps and gives the calculation its formula and code. Answers FORMULA_.
short compile_formula(object* calculation, const std::string& formula);
// Evaluates a calculation. False when there is no such value, as for the root of -1.
[[nodiscard]] bool rpparse(object* calculation, double& result);
// Its result was given another unit. In one that the formula doesn't lead to it shows the digits
// that it had, and goes on to show as many for each one that the formula gives.
void keep_digits(object* calculation, unsigned char former);
// Whether it was. Such a unit stays when the formula changes.
bool has_chosen_unit(const object* calculation);
// An applied expression is compiled anew when it is computed.
void take_choices(object* calculation, formula_choices choices);
// What a file or macro must tell of a formula: letters in their usual order go without saying.
formula_choices choices_to_tell(const object* calculation);
// Tells the author of a calculation why it has no value.
const std::string& why_no_value(const object* calculation);

// Finds the letters used by a formula: calc.variables_formule_courante.
void cherche_variables_formule_courante(const std::string& formula);
// Letter of the n-th variable, from 1: in alphabetical order, x last. 0 when there are fewer.
char nom_variable(short n);
// The letters of an expression in the order in which its numbers were chosen.
std::string letters_in_order(const std::string& expression, std::size_t numbers);
// True when a letter that stands for a number, written behind the rest or with more behind it,
// would be read as part of a number or name: 2 and e, a and tan(.
bool run_together(std::string_view before, std::string_view added);
// True when the letters before a place and one more could begin the name of a function.
bool could_be_math_name(std::string_view formula, std::size_t end, char c);

}  // namespace tirva
