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

// Bound to a curve, the point goes along it to the nearest place with the value. Where there is
// none it comes near. The digits in between don't count.
TEST_F(NumberEntry, CoordinatesTakeTheirPointAlongItsCurve) {
    const double cm = screen.PixelPerCm;
    const auto at_cm = [&](double x, double y) { return point(x * cm, -y * cm); };
    object* corner = at_cm(-5, -1);
    object* const curves[] = {make(classe_droite, {at_cm(0, 0), at_cm(1, 2)}, 1),
                              make(classe_triangle, {corner, at_cm(3, -1), at_cm(1, 2)}),
                              make(classe_cercle, {at_cm(0, 0), at_cm(5, 0)}, 1), figure->axes};
    enum { LINE, TRIANGLE, CIRCLE, AXES };
    const short methods[] = {0, 2, 3, 0};
    enum { X, Y, RADIUS, ANGLE };
    const struct {
        int curve;
        RPoint from;
        int coordinate;
        std::vector<const char*> typed;
        RPoint to;
    } cases[] = {
        {LINE, {1, 2}, X, {"3"}, {3, 6}},
        {LINE, {1, 2}, Y, {"-1"}, {-0.5, -1}},
        {LINE, {1, 2}, RADIUS, {"0", "0,", "0,5"}, {std::sqrt(0.05), std::sqrt(0.2)}},
        {TRIANGLE, {-4.5, -1}, Y, {"1"}, {-1, 1}},
        {TRIANGLE, {-4.5, -1}, Y, {"2", "1"}, {-1, 1}},
        {TRIANGLE, {-1, 1}, Y, {"-1"}, {-1, -1}},  // the whole side has it
        {CIRCLE, {3, -4}, X, {"5", "4"}, {4, -3}},
        {CIRCLE, {3, 4}, ANGLE, {"9", "90"}, {0, 5}},
        {CIRCLE, {3, 4}, X, {"3", "30"}, {30 / std::sqrt(916) * 5, 4 / std::sqrt(916) * 5}},
        {AXES, {3, 0}, X, {"-2"}, {-2, 0}},
        {AXES, {3, 0}, Y, {"1"}, {3, 0}},
    };
    for (const auto& c : cases) {
        build.val_default[0] = {c.from.x * cm, -c.from.y * cm};
        object* p = make(classe_ptsur, {curves[c.curve]}, methods[c.curve]);
        object* coordinate = make(classe_equation, {p, figure->axes});
        coordinate->math_info.format(c.coordinate % 2);
        coordinate->math_info.typeunite(c.coordinate < RADIUS ? 0 : 1);
        compute();
        for (const char* digits : c.typed) type_number(coordinate, digits), compute();
        const std::string typed = std::to_string(c.curve) + " " + c.typed.back();
        EXPECT_NEAR(p->values[0].h / cm, c.to.x, 1e-9) << typed;
        EXPECT_NEAR(-p->values[0].v / cm, c.to.y, 1e-9) << typed;
    }
}

// Not to the base of the triangle, which is nearer to where the steps began. A radius of 0 keeps
// the angle.
TEST_F(NumberEntry, StepsOfACoordinateGoOnFromWhereItsPointIs) {
    const double cm = screen.PixelPerCm;
    object* triangle =
        make(classe_triangle, {point(0, 0), point(8 * cm, 0), point(7 * cm, -3.5 * cm)});
    build.val_default[0] = {2 * cm, -cm};
    object *on_side = make(classe_ptsur, {triangle}, 2), *free = point(-0.6 * cm, -0.8 * cm);
    object *x = make(classe_equation, {on_side, figure->axes}),
           *radius = make(classe_equation, {free, figure->axes});
    radius->math_info.typeunite(1);
    compute();
    const auto step = [&](object* coordinate, std::vector<std::uint32_t> keys) {
        for (std::uint32_t key : keys) {
            manage_key_entry(coordinate, key);
            figure->active_text = coordinate;
            compute();
        }
    };
    x->text()->text = "2", radius->text()->text = "1";
    step(x, {KEY_UP, KEY_UP, KEY_UP, KEY_UP});
    EXPECT_NEAR(on_side->values[0].h, 6 * cm, 1e-9);
    EXPECT_NEAR(on_side->values[0].v, -3 * cm, 1e-9);
    step(radius, {KEY_DOWN, KEY_UP});
    EXPECT_NEAR(free->values[0].h, -0.6 * cm, 1e-9);
    EXPECT_NEAR(free->values[0].v, -0.8 * cm, 1e-9);
}

}  // namespace

}  // namespace tirva
