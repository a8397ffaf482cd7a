#include "tools/calculator.h"

#include "base/lists.h"
#include "base/strings.h"
#include "base/utf8.h"
#include "editing/changes.h"
#include "editing/redraw.h"
#include "editing/undo.h"
#include "figure/codes.h"
#include "figure/compute.h"
#include "figure/default_settings.h"
#include "figure/registry.h"
#include "figure/store.h"
#include "figure/tool_state.h"
#include "figure/types.h"
#include "figure/unit_factors.h"
#include "interaction/choice.h"
#include "measures/const_measures.h"
#include "measures/formulas.h"
#include "measures/state.h"
#include "platform/application.h"
#include "platform/commands.h"
#include "platform/dialog_items.h"
#include "platform/figure_view.h"
#include "platform/messages.h"
#include "platform/state.h"
#include "tools/placement.h"

#include <algorithm>
#include <bitset>
#include <cctype>
#include <ranges>
#include <utility>

namespace tirva {
namespace {

// What the buttons write into the formula, and after the inverse button.
struct calculator_key {
    int button;
    const char *text, *inverse;
};
constexpr calculator_key keys[] = {
    {CALC_SIN, "sin(", "arcsin("}, {CALC_COS, "cos(", "arccos("}, {CALC_TAN, "tan(", "arctan("},
    {CALC_ROOT, "sqrt(", "^2"},    {CALC_SQUARE, "^2", "sqrt("},  {CALC_LN, "ln(", "exp("},
    {CALC_LOG, "log(", "10^("},    {CALC_ABS, "abs(", "abs("},    {CALC_PI, "pi", "pi"},
    {CALC_OPEN, "(", "("},         {CALC_CLOSE, ")", ")"},        {CALC_PLUS, "+", "+"},
    {CALC_MINUS, "-", "-"},        {CALC_TIMES, "*", "*"},        {CALC_OVER, "/", "/"}};

// The constituents are the calculator's only while its tool is in hand.
bool in_hand() {
    return build.info && build.default_const == &classe_calculate;
}

bool stands_for_number(char letter) {
    return std::ranges::any_of(build.info->constituents, [=](const picked& p) {
        return p.part == small_letter(letter) - 'a' + 1;
    });
}

std::string formula_shown() {
    return calc.items ? calc.items->getDlgItemText(CALC_FORMULA) : "";
}

void show_result(const std::string& text, bool valid) {
    calc.formule_valide = valid;
    if (calc.items) calc.items->setDlgItemText(CALC_RESULT, text);
}

const std::string& message_of(short fault) {
    switch (fault) {
        case FORMULA_UNEXPECTED:
            return UnExpCharstr;
        case FORMULA_LEFT_OPEN:
            return TooManyLeftstr;
        case FORMULA_RIGHT_OPEN:
            return TooManyRightstr;
        default:
            return UnExpectedstr;
    }
}

// Compiles the formula into the calculator's own calculation.
short compile_shown() {
    object& own = calc.obj_tamp;
    const std::string formula = formula_shown();
    cherche_variables_formule_courante(formula);
    for (int letter = 1; letter <= 26; ++letter)
        if (calc.variables_formule_courante[letter - 1] &&
            std::ranges::none_of(build.info->constituents,
                                 [&](const picked& p) { return p.part == letter; }))
            return FORMULA_INCOMPLETE;
    own.type = &nombre_type;
    own.construction = &classe_calculate;
    own.made_with = calc.change_calcul ? calc.change_calcul->made_with : usual_choices();
    own.parents.clear();
    for (const picked& number : build.info->constituents) own.parents.push_back(number.obj);
    copy_formule_in_compilable_formule(formula, &own);
    own.formule_str = calc.formule_str;
    Conform(calc.formule_str);
    short place = 0, fault = Calculette(calc.formule_str, &place);
    if (fault == FORMULA_ARGUMENTS && calc.formule_str[std::size_t(place)] == ',')
        fault = FORMULA_UNEXPECTED;  // one too many, or a decimal comma
    if (fault == FORMULA_GOOD) {
        traiter_unite();
        own.settings = search_default_object_settings(TYPE_NUMBER, &classe_calculate).settings;
        own.settings.unite = calc.unite_formule;
    }
    own.exe_form = std::exchange(calc.exe_form, {});
    calc.formule_str.clear();
    return fault;
}

// Those whose letter went to another number since, and maybe those whose letter left the formula.
bool let_go_of_numbers(bool unused) {
    cherche_variables_formule_courante(formula_shown());
    dyn_array_object &numbers = build.info->constituents, kept;
    std::bitset<27> letters;
    for (const picked& number : numbers | std::views::reverse) {
        const bool stays = number.part >= 1 && number.part <= 26 && !letters[number.part] &&
                           (!unused || calc.variables_formule_courante[number.part - 1]);
        if (stays)
            letters.set(number.part), kept.push_back(number);
        else
            number.obj->flags &= ~FLAG_CHOSEN;
    }
    std::ranges::reverse(kept);
    std::swap(numbers, kept);
    return numbers.size() != kept.size();
}

bool evaluate_shown() {
    if (!in_hand() || !calc.items) return false;
    let_go_of_numbers(true);
    object& own = calc.obj_tamp;
    const short fault = compile_shown();
    if (fault == FORMULA_EMPTY) {
        supp_current_result();
    } else if (fault != FORMULA_GOOD) {
        show_result(message_of(fault), false);
    } else {
        own.values.assign(1, {});
        own.texts.assign(1, {});
        const_formule(&own);
        const bool exists = !(own.display_flags & DISPLAY_UNDEFINED);
        show_result(exists ? own.text()->text : why_no_value(&own), exists);
    }
    own.parents.clear();  // it may outlive them
    return calc.formule_valide;
}

void change_calculation() {
    object* changed = calc.change_calcul;
    const object& own = calc.obj_tamp;
    const auto needs_it = [&](const picked& number) { return depends_on(number.obj, changed); };
    if (std::ranges::any_of(build.info->constituents, needs_it))
        return show_result(UnknownCalcErrstr, false);
    std::vector<object*> parents;
    for (const picked& number : build.info->constituents) parents.push_back(number.obj);
    if (parents == changed->parents && own.exe_form == changed->exe_form &&
        own.formule_str == changed->formule_str)
        return;  // Undo still brings the old one back
    MaJ_UNDO();
    set_parents(changed, std::move(parents));
    changed->formule_str = own.formule_str;
    changed->exe_form = own.exe_form;
    if (!has_chosen_unit(changed) &&
        family_of(changed->settings.unite) != family_of(own.settings.unite))
        changed->settings.unite = own.settings.unite;
    parents_changed();
}

void close_calculator() {
    supp_current_formula();
    MessageTarget* panel = calc.wcalculette;
    forget_calculator();
    if (panel) panel->sendMessage(WM_CLOSE, 0, 0);
    if (in_hand()) choix_menu(BACK_TO_POINTER);
}

// The frame that follows the pointer showed a result that is no longer there.
void give_up_placing() {
    if (!in_hand() || !std::exchange(choice.text_en_cours, false)) return;
    filtre_select(build.default_const);
    show_anew();
}

}  // namespace

void show_calculate(object* calculation) {
    // The tool opens the calculator, too.
    if (calculation && !in_hand()) take_tool_of(&classe_calculate);
    calc.wcalculette = app->showCalculator();
    calc.calculate_is_active = true;
    if (calc.wcalculette) calc.wcalculette->sendMessage(WM_ACTIVATE, 1, 0);
    if (!calculation) return;
    calc.change_calcul = calculation;
    insert_formule_in_calculette(calculation);
}

std::string set_apart(const std::string& before, std::string added, const std::string& after) {
    const auto letters =
        before.end() - std::find_if_not(before.rbegin(), before.rend(), [](char c) {
                           return small_letter(c) >= 'a' && small_letter(c) <= 'z';
                       }).base();
    const bool clicked = added.size() == 1 && stands_for_number(added[0]);
    const bool behind_numbers =
        letters && std::all_of(before.end() - letters, before.end(), stands_for_number);
    if (clicked && run_together(added, after)) added += '*';
    if ((clicked || behind_numbers) && run_together(before, added)) added.insert(0, 1, '*');
    return added;
}

bool leave_empty_calculator() {
    if (!build.info) return false;
    const bool idle = tool.current_tool == TOOL_POINTER && build.info->selection->empty();
    if (!calc.wcalculette || !formula_shown().empty() || !(in_hand() || idle)) return false;
    close_calculator();
    return true;
}

void leave_calculator() {
    calc.change_calcul = nullptr;
    if (!std::exchange(calc.calculate_is_active, false) || !calc.items) return;
    calc.items->setDlgItemText(CALC_FORMULA, "");
    supp_current_result();
    if (calc.wcalculette) calc.wcalculette->sendMessage(WM_ACTIVATE, 0, 0);
}

void forget_calculator() {
    calc.items = nullptr;
    calc.wcalculette = nullptr;
    calc.inverse = false;
    leave_calculator();
}

void CalculateProc(DialogItems& panel, unsigned message, std::intptr_t wparam) {
    if (message == WM_INITDIALOG) {
        calc.items = &panel;
        return supp_current_formula();
    }
    if (message != WM_COMMAND) return;
    if (build.info && !in_hand() && wparam != CALC_QUIT && wparam != CALC_FORMULA_CHANGED)
        take_tool_of(&classe_calculate);
    switch (wparam) {
        case CALC_EVALUATE:
            return valide_formule();
        case CALC_INVERSE:
            calc.inverse = !calc.inverse;
            return panel.setDlgItemInt(CALC_INVERSE, calc.inverse);
        case CALC_QUIT:
            return close_calculator();
        case CALC_CLEAR:
            return supp_current_formula();
        case CALC_FORMULA_CHANGED:
            supp_current_result();
            return check_constits_in_formule();
    }
    for (const calculator_key& key : keys)
        if (key.button == wparam && calc.wcalculette)
            calc.wcalculette->sendMessage(
                EM_REPLACESEL, 0,
                reinterpret_cast<std::intptr_t>(calc.inverse ? key.inverse : key.text));
}

bool ResultWndProc(unsigned message) {
    if (message != WM_LBUTTONDOWN || !calc.formule_valide || !in_hand() || calc.change_calcul)
        return false;
    await_placement(0, 150, 20);
    filtre_select(build.default_const);
    return true;
}

void valide_formule() {
    if (!calc.change_calcul) return void(evaluate_shown());
    const dyn_array_object numbers = build.info->constituents;
    if (evaluate_shown()) change_calculation();
    build.info->constituents = numbers;
}

bool take_formula() {
    if (!evaluate_shown()) return false;
    calc.formule_str = calc.obj_tamp.formule_str;
    calc.exe_form = calc.obj_tamp.exe_form;
    calc.unite_formule = calc.obj_tamp.settings.unite;
    return true;
}

void insert_formule_in_calculette(object* calculation) {
    if (!in_hand()) return;
    init_flag(FLAG_CHOSEN);
    dyn_array_object& numbers = build.info->constituents;
    numbers.clear();
    for (object* parent : calculation->parents)  // which may be clicked again
        numbers.push_back({parent, static_cast<unsigned short>(numbers.size() + 1)});
    if (calc.items) calc.items->setDlgItemText(CALC_FORMULA, calculation->formule_str);
    supp_current_result();
}

void check_constits_in_formule() {
    if (!in_hand() || !calc.items) return;
    // The letters of a calculation that is being changed may come back.
    if (let_go_of_numbers(!calc.change_calcul)) show_anew();
}

void supp_current_formula() {
    if (calc.items) calc.items->setDlgItemText(CALC_FORMULA, "");
    check_constits_in_formule();
    supp_current_result();
    if (windows.FrontHwnd) windows.FrontHwnd->sendMessage(WM_SETFOCUS, 0, 0);
}

void take_back_number() {
    std::string formula = formula_shown();
    const auto letter = [&](std::size_t i) {
        return i < formula.size() && std::isalpha(static_cast<unsigned char>(formula[i]));
    };
    for (std::size_t i = formula.size(); i-- > 0;)
        if (stands_for_number(formula[i]) && !letter(i - 1) && !letter(i + 1)) {  // no function
            formula.erase(i, 1);
            break;
        }
    if (calc.items) calc.items->setDlgItemText(CALC_FORMULA, formula);
    check_constits_in_formule();
    supp_current_result();
}

void supp_current_result() {
    give_up_placing();
    show_result("", false);
}

kept_formula::kept_formula() {
    formula = in_hand() ? formula_shown() : "";
    if (formula.empty()) return;
    figure = build.info;
    numbers = build.info->constituents;
    changed = calc.change_calcul;
}

kept_formula::~kept_formula() {
    if (!figure || build.info != figure || in_hand()) return;
    take_tool_of(&classe_calculate);
    if (!in_hand() || !calc.items) return;
    build.info->constituents = numbers;
    calc.change_calcul = changed;
    calc.items->setDlgItemText(CALC_FORMULA, formula);
}

}  // namespace tirva
