// The calculator as its panel and the selection of numbers use it.
#include "tools/calculator.h"

#include "base/strings.h"
#include "measures/state.h"
#include "platform/dialog_items.h"
#include "platform/message_target.h"
#include "platform/messages.h"
#include "support/figure_fixture.h"

#include <map>

namespace tirva {
namespace {

struct Panel : MessageTarget, DialogItems {
    std::map<int, std::string> shown;

    std::intptr_t sendMessage(unsigned message, std::intptr_t, std::intptr_t text) override {
        if (message == EM_REPLACESEL) type(reinterpret_cast<const char*>(text));
        return 0;
    }
    void type(const std::string& text) { setDlgItemText(CALC_FORMULA, shown[CALC_FORMULA] + text); }
    int getDlgItemInt(int) const override { return 0; }
    void setDlgItemInt(int, int) override {}
    std::string getDlgItemText(int item) const override {
        auto found = shown.find(item);
        return found == shown.end() ? "" : found->second;
    }
    void setDlgItemText(int item, const std::string& text) override {
        shown[item] = text;
        if (item == CALC_FORMULA) CalculateProc(*this, WM_COMMAND, CALC_FORMULA_CHANGED);
    }
    void addString(int, const std::string&) override {}
    void enableWindow(int, bool) override {}
    void tirvaShowWindow(int, bool) override {}
};

struct Calculator : FigureTest {
    Panel panel;

    Calculator() {
        lang.strings_table[309] = "something is missing";
        build.default_const = &classe_calculate;
        calc.wcalculette = &panel;
        CalculateProc(panel, WM_INITDIALOG, 0);
    }
    ~Calculator() override { build.default_const = nullptr; }

    object* number(const std::string& text) {
        object* made = make(classe_nombre, {});
        made->text()->text = text;
        const_obj(made);
        build.default_const = &classe_calculate;
        return made;
    }
    void pick(object* number, int letter) {
        build.info->constituents.push_back({number, static_cast<unsigned short>(letter)});
        panel.type(std::string(1, char('a' + letter - 1)));
    }
    void press(int button) { CalculateProc(panel, WM_COMMAND, button); }
    std::string result() { return panel.shown[CALC_RESULT]; }
};

TEST_F(Calculator, SaysWhatIsWrong) {
    lang.strings_table[308] = "unexpected character";
    const struct {
        char point;
        const char *formula, *says;
    } cases[] = {
        {'.', "2,5", "unexpected character"},        {'.', "sin(1,5)", "unexpected character"},
        {'.', "2*sqrt(1,5", "unexpected character"}, {',', "sin(1;5)", "unexpected character"},
        {'.', "max(1)", "something is missing"},     {',', "min(1,5)+", "something is missing"},
    };
    for (const auto& c : cases) {
        lang.pt_decimal = c.point;
        press(CALC_CLEAR);
        panel.type(c.formula);
        press(CALC_EVALUATE);
        EXPECT_EQ(result(), c.says) << c.formula;
    }
}

TEST_F(Calculator, Buttons_and_results) {
    press(CALC_SIN);
    panel.type("30");
    press(CALC_EVALUATE);
    EXPECT_EQ(result(), "0,50");
    press(CALC_CLOSE);
    EXPECT_EQ(result(), "");  // of another formula
    press(CALC_INVERSE);
    press(CALC_SQUARE);
    press(CALC_EVALUATE);
    EXPECT_EQ(panel.shown[CALC_FORMULA], "sin(30)sqrt(");
    EXPECT_EQ(result(), "something is missing");
    EXPECT_FALSE(take_formula());
    press(CALC_CLEAR);
    EXPECT_EQ(panel.shown[CALC_FORMULA], "");
}

TEST_F(Calculator, Says_why_there_is_no_result) {
    lang.strings_table[306] = "doesn't exist";
    lang.strings_table[312] = "division";
    lang.strings_table[313] = "root";
    lang.strings_table[316] = "power";
    lang.strings_table[317] = "zeros";
    const struct {
        const char *formula, *fault;
    } cases[] = {{"1+0/0", "division"}, {"2*sqrt(1-2)+0/0", "root"}, {"(-2)^0,5", "power"},
                 {"0^0", "zeros"},      {"ln(-1)", "doesn't exist"}, {"1/0", "∞"}};
    for (const auto& c : cases) {
        panel.setDlgItemText(CALC_FORMULA, c.formula);
        press(CALC_EVALUATE);
        EXPECT_EQ(result(), c.fault) << c.formula;
    }
}

TEST_F(Calculator, Numbers_that_leave_the_formula) {
    object *two = number("2"), *three = number("3"), *four = number("4");
    pick(two, 1);
    pick(three, 2);
    panel.type("-");
    pick(four, 3);
    panel.setDlgItemText(CALC_FORMULA, "c-b");
    ASSERT_EQ(build.info->constituents.size(), 2u);
    press(CALC_EVALUATE);
    EXPECT_EQ(result(), "1,00");

    // In the figure the letters count the parents.
    ASSERT_TRUE(take_formula());
    object* made = construct_object({.always_new = true});
    EXPECT_EQ(made->formule_str, "b-a");
    EXPECT_EQ(made->text()->text, "1,00");
}

// A letter that stands for a number is never part of a word: neither where a click or button writes
// it, nor where the letters are changed into those of the parents.
TEST_F(Calculator, Letters_of_numbers_stay_apart) {
    object* numbers[] = {number("10"), number("10"), number("10"), number("10"), number("10")};
    pick(numbers[0], 1);
    pick(numbers[1], 5);
    const struct {
        std::string before, added, after, written;
    } cases[] = {
        {"2", "e", "+1", "*e"},       {"2", "a", "", "a"},        {"a+", "e", "", "e"},
        {"2*a", "tan(", "", "*tan("}, {"", "a", "sin(30)", "a*"}, {"b", "tan(", "", "tan("},
        {"arc", "tan(", "", "tan("},  {"2", "pi", "", "pi"},
    };
    for (const auto& c : cases)
        EXPECT_EQ(set_apart(c.before, c.added, c.after), c.written) << c.before << c.added;

    panel.setDlgItemText(CALC_FORMULA, "");
    for (int i = 0; i < 5; ++i) pick(numbers[i], i + 2);
    panel.setDlgItemText(CALC_FORMULA, "b-c+d-e+2f+b tan(45)");
    ASSERT_TRUE(take_formula());
    const object* made = construct_object({.always_new = true});
    EXPECT_EQ(made->formule_str, "a-b+c-d+2*e+a*tan(45)");
    EXPECT_EQ(made->text()->text, "30,00");
}

// A letter that left the formula and is typed again stands for the same number.
TEST_F(Calculator, Keeps_the_letters_of_a_calculation_that_changes) {
    object *two = number("2"), *minus_one = number("-1");
    pick(two, 1);
    panel.type("+");
    pick(minus_one, 2);
    ASSERT_TRUE(take_formula());
    object* changed = construct_object({.always_new = true});
    supp_current_formula();
    show_calculate(changed);
    calc.wcalculette = &panel;
    for (const auto& [formula, value] :
         {std::pair{"b", "-1,00"}, {"b-a", "-3,00"}, {"", "-3,00"}, {"b*b+a", "3,00"}}) {
        panel.setDlgItemText(CALC_FORMULA, formula);
        press(CALC_EVALUATE);
        EXPECT_EQ(changed->text()->text, value) << formula;
    }
    calc.change_calcul = nullptr;
}

TEST_F(Calculator, Changes_a_calculation) {
    object *two = number("2"), *three = number("3");
    pick(two, 1);
    panel.type("+1");
    ASSERT_TRUE(take_formula());
    object* changed = construct_object({.always_new = true});
    object* later = number("10");
    supp_current_formula();

    // Its own results are no numbers for it.
    pick(changed, 1);
    ASSERT_TRUE(take_formula());
    object* dependent = construct_object({.always_new = true});
    show_calculate(changed);
    calc.wcalculette = &panel;
    EXPECT_EQ(panel.shown[CALC_FORMULA], "a+1");
    pick(dependent, 2);
    press(CALC_EVALUATE);
    EXPECT_EQ(changed->parents, std::vector{two});

    panel.setDlgItemText(CALC_FORMULA, "");
    pick(later, 1);
    panel.type("*");
    pick(three, 2);
    press(CALC_EVALUATE);
    EXPECT_EQ(changed->text()->text, "30,00");
    EXPECT_EQ(dependent->text()->text, "30,00");
    calc.change_calcul = nullptr;
}

}  // namespace
}  // namespace tirva
