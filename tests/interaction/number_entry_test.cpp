// Typing and stepping numbers.
#include "interaction/number_entry.h"

#include "base/screen.h"
#include "figure/geometry.h"
#include "measures/state.h"
#include "measures/units.h"
#include "platform/codes.h"
#include "support/figure_fixture.h"
#include "support/square_letters.h"

#include <numbers>

namespace tirva {

namespace {

struct NumberEntry : FigureTest {
    SquareLetters letters;
    NumberEntry() {
        lang.pt_decimal = ',';
        lang.sep_milliers = ' ';
        calc.unites_abrv[6] = "cm";
    }
    object* number(const std::string& text) {
        object* made = make(classe_nombre, {});
        made->text()->text = text;
        const_obj(made);
        return made;
    }
    std::string type(object* number, const std::vector<std::uint32_t>& keys) {
        figure->active_text = nullptr;
        for (std::uint32_t key : keys) {
            if (accept_char_entry(number, key)) manage_key_entry(number, key);
            figure->active_text = number;
        }
        const_obj(number);
        return number->text()->text;
    }
};

TEST_F(NumberEntry, KeysChangeAFreeNumber) {
    const struct {
        const char* text;
        std::vector<std::uint32_t> keys;
        const char* becomes;
        double value;
    } cases[] = {
        {"3", {'5'}, "35", 35},
        {"3", {',', '5', ',', '2'}, "3,52", 3.52},
        {"12 345", {'6', '7'}, "1 234 567", 1234567},
        {"3,5", {8, 8, 8, '7'}, "7", 7},
        {"3", {8, '-', '4'}, "-4", -4},
        {"1 234 567 890", {'1'}, "1 234 567 890", 1234567890},
        {"1,5E+12", {'3', '+', KEY_UP}, "1,5E+12", 1.5e12},
        {"1,5E+12", {8}, "150 000 000 000", 1.5e11},
        {"3", {'a', 'x'}, "3", 3},
        {"3", {'+', '+'}, "3,00", 3},
        {"3,14", {'-'}, "3,1", 3.1},
        {"12", {'+', 8}, "12,", 12},
        {"12,5", {KEY_LEFT, KEY_LEFT, '+', '6'}, "12,506", 12.506},
        {"9,95", {KEY_UP}, "9,96", 9.96},
        {"9", {KEY_UP, KEY_UP}, "11", 11},
        {"0", {KEY_DOWN}, "-1", -1},
        {"12,5", {KEY_LEFT, KEY_LEFT, KEY_UP, '7'}, "17,5", 17.5},
        {"4", {KEY_LEFT, KEY_LEFT, '-', KEY_RIGHT, KEY_RIGHT}, "-4,0", -4},
    };
    for (const auto& c : cases) {
        object* n = number(c.text);
        EXPECT_EQ(type(n, c.keys), c.becomes) << c.text;
        EXPECT_NEAR(value_of(n).info.rayon, c.value, 1e-9) << c.text;
    }
}

// A file may ask for 127.
TEST_F(NumberEntry, NoValueShowsMoreThanFifteenDecimals) {
    object* length = make(classe_length, {point(0, 0), point(1, 0)}, 1);
    length->settings.nbre_decimales = 127;
    const auto shown = [&] {
        return length->text()->text.substr(0, length->text()->text.find(' '));
    };
    compute();
    EXPECT_EQ(shown().size(), std::string("0,").size() + 15);
    type(length, {'-'});
    EXPECT_EQ(shown().size(), std::string("0,").size() + 14);
}

TEST_F(NumberEntry, WritesNumbersAsTheUserReadsThem) {
    object* n = number("0");
    n->settings.unite = UNIT_LENGTH << 5 | 1;
    const struct {
        const char *text, *shown;
    } cases[] = {
        {"1234567,5", "1 234 567,5 cm"}, {"-0012", "-12 cm"}, {"", "0 cm"}, {"123", "123 cm"},
        {"1,5e+20", "1,5E+20 cm"},       {"-inf", "-∞"}};
    for (const auto& c : cases) {
        format_number(n, c.text);
        EXPECT_EQ(n->text()->text, c.shown);
    }
}

// A typed coordinate moves its point; the others stay.
TEST_F(NumberEntry, CoordinatesMoveTheirPoint) {
    const double cm = screen.PixelPerCm;
    object* p = point(3 * cm, -4 * cm);
    object *x = make(classe_equation, {p, figure->axes}),
           *y = make(classe_equation, {p, figure->axes});
    y->math_info.format(1);
    compute();
    move_point_par_coord(x, 5);
    move_point_par_coord(y, 1);
    EXPECT_NEAR(p->values[0].h, 5 * cm, 1e-9);
    EXPECT_NEAR(p->values[0].v, -cm, 1e-9);

    for (object* polar : {x, y}) polar->math_info.typeunite(3);  // radius and angle in radians
    compute();
    move_point_par_coord(x, 2);
    EXPECT_NEAR(norm(at(p->values[0])), 2 * cm, 1e-9);
    EXPECT_NEAR(p->values[0].v / p->values[0].h, -1 / 5., 1e-9);
    compute();
    move_point_par_coord(y, std::numbers::pi / 2);
    EXPECT_NEAR(p->values[0].h, 0, 1e-9);
    EXPECT_NEAR(p->values[0].v, -2 * cm, 1e-9);

    move(p, 0, 0);  // which has no direction yet
    move_point_par_coord(x, 2);
    EXPECT_NEAR(p->values[0].h, std::numbers::sqrt2 * cm, 1e-9);
    EXPECT_NEAR(p->values[0].v, -std::numbers::sqrt2 * cm, 1e-9);
}

}  // namespace

}  // namespace tirva
