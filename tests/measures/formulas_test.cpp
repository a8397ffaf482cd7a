// Formulas: what they are worth, their units, and that none can stop the program.
#include "measures/formulas.h"

#include "base/screen.h"
#include "base/strings.h"
#include "conics/loci.h"
#include "macros/execution.h"
#include "measures/state.h"
#include "measures/units.h"
#include "support/figure_fixture.h"

#include <cmath>
#include <limits>
#include <numbers>

namespace tirva {
namespace {

constexpr double infinity = std::numeric_limits<double>::infinity();

struct Formulas : FigureTest {
    // A calculation of numbers, as a file or the calculator makes it.
    object* calculation(const std::string& formula, std::initializer_list<object*> numbers = {}) {
        object* made = make(classe_calculate, numbers);
        fault = compile(formula, made);
        made->exe_form = calc.exe_form;
        made->settings.unite = fault ? 0 : calc.unite_formule;
        const_obj(made);
        return made;
    }
    short compile(const std::string& formula, object* made) {
        copy_formule_in_compilable_formule(formula, made);
        Conform(calc.formule_str);
        const short answer = Calculette(calc.formule_str, &place);
        if (!answer) traiter_unite();
        return answer;
    }
    object* number(const std::string& text, unsigned char unit = 0) {
        object* made = make(classe_nombre, {});
        made->text()->text = text;
        made->settings.unite = unit;
        const_obj(made);
        return made;
    }

    short fault = 0, place = 0;
};

TEST_F(Formulas, values) {
    const struct {
        const char* formula;
        double value;  // undefined: there is none
    } cases[] = {
        {"1+2*3", 7},
        {"-2^2", -4},
        {"2^3^2", 512},
        {"2^-1", 0.5},
        {"1/2(4)", 2},
        {"2 pi", 2 * std::numbers::pi},
        {"3\1+3\\2", 18},
        {"8÷2×(1−3)·2π", -16 * std::numbers::pi},
        {"6\u00A0*\u202F2", 12},
        {"-3²+2¹⁰(1+1)³2", 16375},
        {"(1+2", 3},
        {"1,5+,5", 2},
        {"min(3;2,5;4)+max(1;2)", 4.5},
        {"2e3+2E-1", 2000.2},
        {"sin(30)", 0.5},
        {"arcsin(0,5)*6/pi", 1},
        {"1/cos(90)", infinity},
        {"tan(90)", infinity},
        {"1/cos(810)+1/sin(36000)", infinity},
        {"int(-2,5)+round(2,5)", 0},
        {"log10(1000)+log(10)+ln(exp(1))", 5},
        {"sign(-3)*abs(-2)", -2},
        // What rounding leaves of 0, and adds to 1.
        {"1/(0,1+0,2-0,3)", infinity},
        {"arccos(1,0000000000000002)+arcsin(1,0000000000000002)", std::numbers::pi / 2},
        {"10^14+1-10^14", 1},
        // What it leaves beside whole numbers and halves.
        {"int(0,29*100)", 29},
        {"int(-0,07*100)", -7},
        {"int(0,29*10^14)-29*10^12", 0},
        {"round(0,285*100)", 29},
        {"int(2,99999999)+int(-3,00000001)", -2},
        {"int(10^14-0,5)-10^14", -1},
        {"1/0", infinity},
        {"-1/0", -infinity},
        {"ln(0)", -infinity},
        {"exp(-1000)", 0},
        {"0/0", std::nan("")},
        {"0^0", std::nan("")},
        {"sqrt(-1)^0", std::nan("")},
        {"1^(1/0)", std::nan("")},
        {"sqrt(-1)", std::nan("")},
        {"1/0-1/0", std::nan("")},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.formula);
        object* made = calculation(c.formula);
        ASSERT_EQ(fault, FORMULA_GOOD);
        EXPECT_EQ(!(made->display_flags & DISPLAY_UNDEFINED), !std::isnan(c.value));
        const double value = made->values[0].info.rayon;
        EXPECT_TRUE(std::isnan(c.value) || value == c.value || std::abs(value - c.value) < 1e-12)
            << value;
        EXPECT_EQ(bool(made->values[0].infini_inexist_indetermine & VAL_DIRECTION),
                  std::isinf(c.value));
    }
}

TEST_F(Formulas, faults) {
    const struct {
        std::string formula;
        short fault, place;
    } cases[] = {
        {"", FORMULA_EMPTY, 0},
        {"1+", FORMULA_INCOMPLETE, 2},
        {"()", FORMULA_INCOMPLETE, 1},
        {"2#3", FORMULA_UNEXPECTED, 1},
        {"1,2,3", FORMULA_UNEXPECTED, 3},
        {"1)", FORMULA_RIGHT_OPEN, 1},
        {"min(1)", FORMULA_ARGUMENTS, 5},
        {"sin(1;2)", FORMULA_ARGUMENTS, 5},
        {"\xC3\xA9", FORMULA_UNEXPECTED, 0},
        {std::string(100000, '('), FORMULA_LEFT_OPEN, 500},
        {std::string(100000, '-') + "1", FORMULA_LEFT_OPEN, 500},
    };
    object* made = make(classe_calculate, {});
    for (const auto& c : cases) {
        SCOPED_TRACE(c.formula.substr(0, 20));
        EXPECT_EQ(compile(c.formula, made), c.fault);
        EXPECT_EQ(place, c.place);
    }
    std::string nested = "1";
    for (int i = 0; i < 240; ++i) nested = "1+(" + nested + ")";
    EXPECT_EQ(calculation(nested)->values[0].info.rayon, 241);
    std::string powers = "2";
    for (int i = 0; i < 600; ++i) powers += "*(1+0*min(1;2;3)";
    EXPECT_NE(compile(powers, made), FORMULA_GOOD);
}

// A file may hold any formula: its time may not grow with the square of its length.
TEST_F(Formulas, long_ones_from_files) {
    std::string sum = "a";
    for (int i = 1; i < 200000; ++i) sum += "+a";
    EXPECT_EQ(calculation(sum, {number("0,5")})->values[0].info.rayon, 100000);
}

TEST_F(Formulas, units) {
    const unsigned char cm = UNIT_LENGTH << 5 | 1, degree = UNIT_ANGLE << 5 | 1;
    object *length = number("2", cm), *other = number("3", cm), *plain = number("5"),
           *angle = number("30", degree);
    const struct {
        const char* formula;
        std::initializer_list<object*> numbers;
        const char* text;
        unsigned family;
    } cases[] = {
        {"a+b", {length, other}, "5,00", UNIT_LENGTH},
        {"a*b", {length, other}, "6,00", UNIT_AREA},
        {"a^2*b", {length, other}, "12,00", UNIT_VOLUME},
        {"a/b", {other, length}, "1,50", UNIT_NONE},
        {"sqrt(a*b)", {length, other}, "2,45", UNIT_LENGTH},
        {"sqrt(a)", {length}, "1,41", UNIT_ROOT},
        {"(a*b)^(1/2)", {length, other}, "2,45", UNIT_LENGTH},
        {"2*a", {length}, "4,00", UNIT_LENGTH},
        // Units that don't fit: the numbers as they are shown.
        {"a+b", {length, plain}, "7,00", UNIT_NONE},
        {"a+1", {length}, "3,00", UNIT_NONE},
        {"1/a", {length}, "0,50", UNIT_NONE},
        {"round(a/4)", {length}, "1,00", UNIT_NONE},
        {"a+sin(b)", {length, angle}, "2,50", UNIT_NONE},
        {"arcsin(0,5)+1", {}, "31,00", UNIT_NONE},
        {"sin(a)", {angle}, "0,50", UNIT_NONE},
        {"2a", {angle}, "60,00", UNIT_ANGLE},
        {"arctan(1)", {}, "45,00", UNIT_ANGLE},
        // In an argument plain numbers are angles, on either side of one.
        {"sin(a+60)", {angle}, "1,00", UNIT_NONE},
        {"sin(60+a)", {angle}, "1,00", UNIT_NONE},
        {"cos(arctan(1)-45)", {}, "1,00", UNIT_NONE},
        {"cos(max(a;60))", {angle}, "0,50", UNIT_NONE},
        {"cos(a*(b+4))", {angle, length}, "-1,00", UNIT_NONE},
        {"1+sin(a*cos(60+b-b))", {angle, angle}, "1,26", UNIT_NONE},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.formula);
        const object* made = calculation(c.formula, c.numbers);
        EXPECT_EQ(made->settings.unite >> 5, c.family);
        EXPECT_EQ(made->text()->text.substr(0, made->text()->text.find(' ')), c.text);
    }
}

// A number takes another unit: its formulas follow, now that they are compiled.
TEST_F(Formulas, unit_of_a_parent_changes) {
    object* side = number("3");
    object* area = calculation("a*a", {side});
    EXPECT_EQ(area->text()->text, "9,00");
    convert_number(side, UNIT_LENGTH << 5 | 1);
    compute();
    EXPECT_EQ(area->settings.unite >> 5, UNIT_AREA);
    EXPECT_EQ(area->text()->text.substr(0, 4), "9,00");
    // A unit that the user gives the result keeps the digits.
    convert_number(area, UNIT_LENGTH << 5 | 1);
    compute();
    EXPECT_EQ(area->text()->text.substr(0, 4), "9,00");
}

// A result shows the digits of the unit chosen for it, now and after it was computed again.
TEST_F(Formulas, unit_of_a_result_changes) {
    const unsigned char mm = make_unit(UNIT_LENGTH, 0), cm = make_unit(UNIT_LENGTH, 1),
                        mm2 = make_unit(UNIT_AREA, 0), degree = make_unit(UNIT_ANGLE, 1),
                        gradian = make_unit(UNIT_ANGLE, 2);
    object *length = number("2", cm), *other = number("3", cm);
    const struct {
        const char* formula;
        std::vector<unsigned char> units;
        const char* digits;
    } cases[] = {
        {"a+b", {mm}, "50,00"},
        {"a+b+1", {mm}, "6,00"},
        {"a+b+1", {cm, mm}, "60,00"},
        {"a+b", {mm, UNIT_NONE}, "50,00"},
        {"a+b", {mm, 0, cm}, "5,00"},
        {"a+b", {mm, mm2}, "50,00"},
        {"90/1", {degree, gradian}, "100,00"},
    };
    for (const auto& c : cases) {
        object* made = calculation(c.formula, {length, other});
        for (unsigned char unit : c.units) convert_number(made, unit);
        const std::string at_once = made->text()->text;
        EXPECT_EQ(at_once.substr(0, at_once.find(' ')), c.digits) << c.formula;
        compute();
        EXPECT_EQ(made->text()->text, at_once) << c.formula;
    }
}

// Letters keep their numbers while the expression is edited; new ones have none.
TEST_F(Formulas, letters_of_an_edited_expression) {
    lang.strings_table[306] = "none";
    object* expression = make(classe_formule, {});
    expression->text()->text = "a+b*x";
    object* value = make(classe_calculate_2, {number("2"), number("-1"), number("10"), expression});
    const struct {
        const char *expression, *value, *letters;
    } cases[] = {{"a+b*x", "-8,00", ""}, {"b", "-1,00", "abx"},   {"x", "10,00", "abx"},
                 {"a+c", "none", "abx"}, {"x-b", "11,00", "abx"}, {"b*x+a", "-8,00", ""}};
    for (const auto& c : cases) {
        expression->text()->text = c.expression;
        compute();
        EXPECT_EQ(value->text()->text, c.value) << c.expression;
        EXPECT_EQ(choices_to_tell(value).letters, c.letters) << c.expression;
    }
}

// The graph of an expression with a parameter; x comes last among its variables.
TEST_F(Formulas, plot) {
    object* expression = make(classe_formule, {});
    expression->text()->text = "z*x\1/4";
    object* axes = ind2ptr(2);
    const auto plot = [&](std::initializer_list<object*> numbers) {
        build.default_const = &classe_calculate_2;
        build.info->constituents = {{axes}, {expression}};
        for (object* n : numbers) build.info->constituents.push_back({n});
        object* graph = executer_macro_expression();
        build.default_const = nullptr;
        return graph;
    };
    object* factor = number("2");
    object* graph = plot({factor});
    ASSERT_TRUE(graph);
    const auto farthest = [&](auto f) {
        double worst = 0;
        for (const locus_point& p : lieu_a_jour(graph).points)
            if (std::abs(p.h) < 500) worst = std::max(worst, std::abs(p.v / 38 + f(p.h / 38)));
        return worst;
    };
    EXPECT_GT(lieu_a_jour(graph).points.size(), 20u);
    EXPECT_LT(farthest([](double x) { return x * x / 2; }), 1e-9);
    EXPECT_FALSE(plot({factor}));           // it is there
    expression->text()->text = "sin(z*x)";  // typed anew
    compute();
    EXPECT_LT(farthest([](double x) { return std::sin(2 * x * std::numbers::pi / 180); }), 1e-9);
}

TEST_F(Formulas, users_separators) {
    const struct {
        const char *user, *us;
    } cases[] = {{"1,5+a", "1.5+a"},
                 {"min(1,5;2)", "min(1.5,2)"},
                 {"min((1,5);2,5)", "min((1.5),2.5)"},
                 {"max(1;2;3", "max(1,2,3"},
                 {",5", ".5"},
                 {"min(a;min(1;2))", "min(a,min(1,2))"}};
    for (const auto& c : cases) {
        std::string text = c.user;
        for (int i = 0; i < 2; ++i) {  // calculations are written again and again
            Conform(text);
            EXPECT_EQ(text, c.us);
        }
    }
    lang.pt_decimal = '.';
    std::string text = "1.5;2";
    Conform(text);
    EXPECT_EQ(text, "1.5;2");
    lang.pt_decimal = ',';
}

TEST_F(Formulas, variables) {
    cherche_variables_formule_courante("B*sin(x)+2e3+pi a+x\1");
    EXPECT_EQ(calc.nb_variables_formule_courante, 3);
    EXPECT_EQ(nom_variable(1), 'a');
    EXPECT_EQ(nom_variable(2), 'b');
    EXPECT_EQ(nom_variable(3), 'x');
    EXPECT_EQ(nom_variable(4), '\0');

    const struct {
        const char* typed;
        char c;
        bool name;
    } cases[] = {{"s", 'i', true},  {"2*arc", 's', true}, {"xp", 'i', true},
                 {"x", 'y', false}, {"log", '1', true},   {"", 's', false}};
    for (const auto& c : cases)
        EXPECT_EQ(could_be_math_name(c.typed, std::string(c.typed).size(), c.c), c.name) << c.typed;
}

}  // namespace
}  // namespace tirva
