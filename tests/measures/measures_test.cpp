// Measures, coordinates, points placed by a number, properties.
#include "base/screen.h"
#include "base/strings.h"
#include "base/vectors.h"
#include "editing/deletion.h"
#include "editing/pointer_state.h"
#include "figure/object_type.h"
#include "measures/state.h"
#include "measures/units.h"
#include "support/figure_fixture.h"
#include "texts/state.h"
#include "tools/included_numbers.h"

namespace tirva {
namespace {

constexpr double cm = 38;

struct Measures : FigureTest {
    Measures() {
        lang.strings_table[305] = "undefined";
        lang.strings_table[306] = "doesn't exist";
        calc.unites_abrv[6] = "cm";
        calc.unites_abrv[11] = "cm²";
        calc.unites_abrv[21] = "°";
    }
    // Centimetres, y upwards.
    object* at_cm(double x, double y) { return point(x * cm, -y * cm); }
    object* far(double dx, double dy) {
        object* p = point(dx, -dy);
        p->values[0].infini_inexist_indetermine = VAL_DIRECTION;
        p->flags |= FLAG_INFINITY;
        return p;
    }
    object* number(const std::string& text) {
        object* made = make(classe_nombre, {});
        made->text()->text = text;
        const_obj(made);
        return made;
    }
};

TEST_F(Measures, Values) {
    defaults.manage_infinity = true;
    object *o = at_cm(0, 0), *a = at_cm(4, 0), *b = at_cm(4, 3), *c = at_cm(0, 3);
    object *segment = make(classe_segment, {o, b}), *line = make(classe_droite, {a, b}, 1),
           *circle = make(classe_cercle, {o, a}, 1), *axes = ind2ptr(2),
           *rectangle = make(classe_polygone, {o, a, b, c}),
           *bow = make(classe_polygone, {o, a, c, b}),
           *other = make(classe_polygone, {o, a, at_cm(0, 2), at_cm(4, 2)}),
           *ellipse = make(classe_conic,
                           {at_cm(5, 0), at_cm(-5, 0), at_cm(0, 3), at_cm(0, -3), at_cm(3, 2.4)}),
           *mark = make(classe_angle, {a, o, b}), *upright = make(classe_droite, {o, far(0, 1)}, 1);
    ASSERT_EQ(axes->type->number, TYPE_AXES);
    // Its ends meet but for rounding.
    object* dot = make(classe_segment, {o, at_cm(1e-14, 2e-14)});
    object* along = make(classe_length, {o, b}, 1);
    along->parents.push_back(rectangle);
    const_obj(along);
    object* algebraic = make(classe_aire, {other});
    algebraic->math_info.word = 1;
    const_obj(algebraic);
    const struct {
        const char* name;
        object* made;
        const char* text;
    } cases[] = {
        {"length of a segment", make(classe_length, {segment}), "5,00 cm"},
        {"of an arc", make(classe_length, {make(classe_arc, {a, at_cm(0, 4), at_cm(-4, 0)})}),
         "12,57 cm"},
        {"of a flat arc", make(classe_length, {make(classe_arc, {o, at_cm(2, 0), a})}), "4,00 cm"},
        {"of a circle", make(classe_length, {circle}), "25,13 cm"},
        {"of a polygon", make(classe_length, {rectangle}), "14,00 cm"},
        {"of an ellipse", make(classe_length, {ellipse}), "25,53 cm"},
        {"distance", make(classe_length, {o, b}, 1), "5,00 cm"},
        {"along a polygon", along, "7,00 cm"},
        {"to a line", make(classe_length, {o, line}, 1), "4,00 cm"},
        {"to the second axis", make(classe_length, dyn_array_object{{b}, {axes, PART_AXIS_Y}}, 1),
         "4,00 cm"},
        {"to a circle", make(classe_length, {b, circle}, 1), "1,00 cm"},
        {"area of a circle", make(classe_aire, {circle}), "50,27 cm²"},
        {"of an ellipse", make(classe_aire, {ellipse}), "47,12 cm²"},
        {"of a polygon", make(classe_aire, {rectangle}), "12,00 cm²"},
        {"of a bow", make(classe_aire, {bow}), "6,00 cm²"},
        {"algebraic", algebraic, "0,00 cm²"},
        {"slope", make(classe_pente, {segment}), "0,75"},
        {"of an upright line", make(classe_pente, {upright}), "∞"},
        {"angle", make(classe_angleMes, {a, o, b}), "36,9 °"},
        {"of a mark", make(classe_angleMes, {mark}, 1), "36,9 °"},
        {"with an arm to infinity",
         make(classe_angleMes, {make(classe_angle, {o, a, far(1, 1)})}, 1), "135,0 °"},
        {"without an arm", make(classe_angleMes, {a, o, at_cm(0, 0)}), "undefined"},
        {"slope without length", make(classe_pente, {dot}), "undefined"},
        {"x", make(classe_equation, {b, axes}), "4,00"},
    };
    for (const auto& c : cases) EXPECT_EQ(c.made->text()->text, c.text) << c.name;
}

// What lies halfway is rounded the same whichever way its last bits went.
TEST_F(Measures, Halves) {
    for (const auto& [value, digits] :
         {std::pair{0.875, "0,88"}, {-0.125, "-0,12"}, {2e6, "2000000,00"}})
        for (double towards : {-1e9, 1e9})
            EXPECT_EQ(value_text(std::nextafter(value, towards), 2), digits);
    EXPECT_EQ(value_text(0.1249999, 2), "0,12");
    EXPECT_EQ(value_text(0.1250001, 2), "0,13");
}

// A formula may divide by them.
TEST_F(Measures, WhatRoundingLeavesOfNothing) {
    object *a = at_cm(0.1, 0.3), *b = at_cm(0.7, 2.1), *c = at_cm(2.3, 6.9);
    object *triangle = make(classe_triangle, {a, b, c}), *line = make(classe_droite, {a, c}, 1),
           *level = make(classe_segment, {at_cm(1, 0.3), at_cm(5, 0.1 + 0.2)});
    const struct {
        construct_class& measure;
        dyn_array_object of;
        short method;
    } cases[] = {{classe_angleMes, {{b}, {a}, {c}}, 0},
                 {classe_aire, {{triangle}}, 0},
                 {classe_length, {{b}, {line}}, 1},
                 {classe_pente, {{level}}, 0}};
    for (const auto& c : cases)
        EXPECT_EQ(make(c.measure, c.of, c.method)->values[0].info.rayon, 0) << c.measure.short_name;
}

TEST_F(Measures, An_area_is_computed_once_for_all_that_ask) {
    object *a = at_cm(0, 0),
           *polygon = make(classe_polygone, {a, at_cm(4, 0), at_cm(4, 3), at_cm(0, 3)}),
           *area = make(classe_aire, {polygon});
    const auto known = polygon->area;
    build.default_const = &classe_aire;
    build.info->constituents = {{polygon}};
    object* other = construct_object({.always_new = true});
    EXPECT_EQ(polygon->area, known);
    EXPECT_NEAR(other->values[0].info.rayon, 12 * cm * cm, 1e-6);
    move(a, -4 * cm, 0);
    EXPECT_NEAR(area->values[0].info.rayon, 18 * cm * cm, 1e-6);
    EXPECT_NEAR(other->values[0].info.rayon, 18 * cm * cm, 1e-6);
}

TEST_F(Measures, Units) {
    object* length = make(classe_length, {at_cm(0, 0), at_cm(3, 4)}, 1);
    calc.unites_abrv[5] = "mm";
    convert_number(length, UNIT_LENGTH << 5);
    EXPECT_EQ(length->text()->text, "50,00 mm");
    object* typed = number("1 234,5");
    EXPECT_EQ(typed->values[0].info.rayon, 1234.5);
    convert_number(typed, UNIT_LENGTH << 5 | 1);
    EXPECT_EQ(typed->text()->text, "1 234,50 cm");
    EXPECT_EQ(typed->values[0].info.rayon, 1234.5 * cm);

    // What is saved of a typed number are its digits: none may be missing.
    object* five = number("5");
    five->settings.nbre_decimales = 0;
    calc.unites_abrv[7] = "m";
    calc.unites_abrv[20] = "rad";
    const unsigned char length_unit = UNIT_LENGTH << 5, angle_unit = UNIT_ANGLE << 5;
    const struct {
        int unit;
        const char* text;
    } units[] = {{length_unit | 1, "5 cm"},
                 {length_unit | 2, "0,05 m"},
                 {length_unit, "50 mm"},
                 {angle_unit | 1, "50 °"},
                 {angle_unit, "0,872665 rad"}};
    for (const auto& u : units) {
        convert_number(five, static_cast<unsigned char>(u.unit));
        EXPECT_EQ(five->text()->text, u.text);
    }
    object* far = number("1234567,8");
    far->settings.nbre_decimales = 1;
    convert_number(far, length_unit | 3);
    convert_number(far, length_unit);
    EXPECT_EQ(far->text()->text, "1,2345678E+12 mm");
    far->display_flags &= ~DISPLAY_KEEPS_VALUE;
    const_obj(far);
    EXPECT_EQ(far->values[0].info.rayon, 1234567.8 * 1e5 * cm);
}

TEST_F(Measures, Coordinates) {
    defaults.manage_infinity = true;
    object *origin = at_cm(1, 1), *axes = make(classe_axe, {origin, at_cm(3, 1), at_cm(1, 2)}, 1);
    object* p = at_cm(5, 4);
    const auto coordinate = [&](object* of, int which, int kind) {
        object* made = make(classe_equation, {of, axes});
        made->math_info.format(which);
        made->math_info.typeunite(kind);
        const_obj(made);
        std::string text = made->text()->text;
        supp_select_object(made);
        return text;
    };
    EXPECT_EQ(coordinate(p, 0, 0), "2,00");
    EXPECT_EQ(coordinate(p, 1, 0), "3,00");
    EXPECT_EQ(coordinate(p, 0, 1), "2,50");
    EXPECT_EQ(coordinate(p, 1, 1), "36,87 °");
    EXPECT_EQ(coordinate(at_cm(-2, 1 - 1e-15), 1, 1), "180,00 °");
    EXPECT_EQ(coordinate(origin, 0, 1), "0,00");
    object* turn = make(classe_equation, {p, axes});
    turn->math_info.format(1);
    turn->math_info.typeunite(1);
    const_obj(turn);
    convert_number(turn, UNIT_ANGLE << 5 | 2);
    const_obj(turn);
    EXPECT_EQ(turn->text()->text, "40,97");
    EXPECT_EQ(coordinate(origin, 1, 1), "undefined");
    EXPECT_EQ(coordinate(far(-1, 0), 0, 0), "-∞");
    EXPECT_EQ(coordinate(far(-1, 0), 1, 0), "0,00");
}

TEST_F(Measures, Points_placed_by_a_number) {
    object *o = at_cm(0, 0), *a = at_cm(4, 0), *b = at_cm(4, 3), *c = at_cm(0, 3);
    object *vector = make(classe_vecteur, {o, b}), *circle = make(classe_cercle, {o, a}, 1),
           *polygon = make(classe_polygone, {o, a, b, c}), *one = at_cm(1, 1),
           *none = make(classe_polygone, {one, at_cm(1, 1), at_cm(1, 1)}),
           *dot = make(classe_cercle, {one, at_cm(1, 1)}, 1);
    build.nb_needed_val = 2;
    const auto placed = [&](dyn_array_object parents, short method) {
        return make(classe_compas3, std::move(parents), method);
    };
    const struct {
        const char* name;
        object* made;
        double x, y;
    } cases[] = {
        {"along a vector", placed({{vector}, {number("10")}}, 0), 8, 6},
        {"along an axis", placed({{ind2ptr(2), PART_AXIS_X}, {number("2")}}, 0), 2, 0},
        {"on a circle", placed({{circle}, {a}, {number("6,28318530718")}}, 1), 0, 4},
        {"on a circle without radius", placed({{dot}, {one}, {number("3")}}, 1), 1, 1},
        {"round a polygon", placed({{polygon}, {number("5")}}, 3), 4, 1},
        {"backwards", placed({{polygon}, {number("-4")}}, 3), 1, 3},
        {"more than once", placed({{polygon}, {number("1401")}}, 3), 1, 0},
    };
    for (const auto& c : cases) {
        EXPECT_NEAR(c.made->values[0].h / cm, c.x, 1e-9) << c.name;
        EXPECT_NEAR(c.made->values[0].v / cm, -c.y, 1e-9) << c.name;
    }
    EXPECT_TRUE(placed({{none}, {number("3")}}, 3)->flags & FLAG_UNDEFINED);
    defaults.manage_infinity = true;
    build.val_default[1] = {0, 1};
    object* ray = make(classe_demidroite, {far(1, 0)});
    EXPECT_TRUE(placed({{ray}, {number("3")}}, 0)->flags & FLAG_INFINITY);
}

TEST_F(Measures, Distances_stand_halfway) {
    object *p = at_cm(4, 4), *line = make(classe_droite, {at_cm(-3, 0), at_cm(-1, 0)}, 1),
           *circle = make(classe_cercle, {at_cm(0, 4), at_cm(0, 6)}, 1);
    const struct {
        const char* name;
        dyn_array_object parents;
        double x, y;
    } cases[] = {{"point", {{p}, {at_cm(0, 2)}}, 2, 3},
                 {"line, chosen first", {{line}, {p}}, 4, 2},
                 {"circle", {{p}, {circle}}, 3, 4},
                 {"second axis", {{p}, {ind2ptr(2), PART_AXIS_Y}}, 2, 4}};
    for (const auto& c : cases) {
        build.info->constituents = c.parents;
        adjust_measure_position(&classe_length, 1);
        EXPECT_EQ(std::pair(textedit.text_left, textedit.text_top),
                  std::pair(int(c.x * cm), int(-c.y * cm)))
            << c.name;
    }
    build.info->constituents.clear();
}

TEST_F(Measures, Properties) {
    object *o = at_cm(0, 0), *a = at_cm(4, 0), *b = at_cm(4, 3), *c = at_cm(0, 3);
    object *segment = make(classe_segment, {o, a}), *ray = make(classe_demidroite, {a, b}, 1),
           *polygon = make(classe_polygone, {o, a, b, c}), *circle = make(classe_cercle, {o, b}, 1),
           *arc = make(classe_arc, {at_cm(1, 0), at_cm(0, 1), at_cm(-1, 0)}),
           *across = make(classe_segment, {a, b}),
           *outwards = make(classe_arc, {o, at_cm(5, 0), at_cm(2, 0)});
    const struct {
        const char* name;
        construct_class& property;
        dyn_array_object parents;
        bool holds;
    } cases[] = {
        {"collinear", classe_alignement, {{o}, {at_cm(2, 0)}, {a}}, true},
        {"in one place", classe_alignement, {{o}, {at_cm(0, 0)}, {at_cm(0, 0)}}, true},
        {"not collinear", classe_alignement, {{o}, {at_cm(2, 0.01)}, {a}}, false},
        {"parallel to a side", classe_parallelism, {{segment}, {polygon, 2}}, true},
        {"not to that one", classe_parallelism, {{segment}, {polygon, 1}}, false},
        {"perpendicular", classe_perpendism, {{segment}, {across}}, true},
        {"to the second axis", classe_perpendism, {{segment}, {ind2ptr(2), PART_AXIS_Y}}, true},
        {"equidistant", classe_equidistant, {{o}, {at_cm(4, 3)}, {at_cm(-5, 0)}}, true},
        {"equidistant far away",
         classe_equidistant,
         {{at_cm(1e6, 0)}, {at_cm(1e6 + 5, 0)}, {at_cm(1e6 - 5 - 2e-10, 0)}},
         true},
        {"beside the origin of a ray", classe_membership, {{at_cm(4 + 1e-11, 1e-5)}, {ray}}, true},
        {"end of a segment", classe_membership, {{at_cm(4, 0)}, {segment}}, true},
        {"but for rounding", classe_membership, {{at_cm(4 + 1e-14, 0)}, {segment}}, true},
        {"beyond it", classe_membership, {{at_cm(5, 0)}, {segment}}, false},
        {"origin of a ray", classe_membership, {{at_cm(4, 0)}, {ray}}, true},
        {"behind it", classe_membership, {{at_cm(4, -1)}, {ray}}, false},
        {"on a polygon", classe_membership, {{at_cm(0, 2)}, {polygon}}, true},
        {"inside it", classe_membership, {{at_cm(1, 1)}, {polygon}}, false},
        {"on a circle", classe_membership, {{at_cm(-5, 0)}, {circle}}, true},
        {"on an arc", classe_membership, {{at_cm(0.6, 0.8)}, {arc}}, true},
        {"on a flat arc by way of infinity", classe_membership, {{at_cm(7, 0)}, {outwards}}, true},
        {"between its ends", classe_membership, {{at_cm(1, 0)}, {outwards}}, false},
        {"beyond the arc", classe_membership, {{at_cm(0.6, -0.8)}, {arc}}, false},
    };
    for (const auto& c : cases)
        EXPECT_EQ(make(c.property, c.parents)->text_shown, c.holds ? 0 : 1) << c.name;

    // What has no direction is neither parallel nor perpendicular.
    object* dot = make(classe_segment, {o, at_cm(1e-14, 0)});
    for (construct_class* relation : {&classe_parallelism, &classe_perpendism})
        for (const dyn_array_object& pair :
             {dyn_array_object{{dot}, {segment}}, {{segment}, {dot}}})
            EXPECT_TRUE(make(*relation, pair)->flags & FLAG_UNDEFINED);
    // Nor is a line that has gone to infinity, with what it was before.
    object* gone = make(classe_mediatrice, {o, b});
    gone->flags |= FLAG_INFINITY;
    EXPECT_TRUE(make(classe_parallelism, {segment, gone})->flags & FLAG_UNDEFINED);

    // A point made on a curve lies on it, however its place was rounded.
    build.val_default[0] = {500, 0};
    object *made = make(classe_ptsur, {circle}, 3),
           *property = make(classe_membership, {made, circle});
    made->values[0].h += 1e-7;
    const_obj(property);
    EXPECT_EQ(property->text_shown, 0);
}

}  // namespace
}  // namespace tirva
