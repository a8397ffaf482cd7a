// Crossings of straight and round objects, by number.
#include "conics/state.h"
#include "figure/geometry.h"
#include "figure/object_type.h"
#include "support/figure_fixture.h"

#include <algorithm>
#include <cmath>

namespace tirva {
namespace {

using Crossings = FigureTest;

TEST_F(Crossings, AskedOneByOne) {
    object *a = point(0, 0), *b = point(100, 0), *c = point(0, 100), *d = point(100, 100);
    object *ab = make(classe_droite, {a, b}, 1), *cd = make(classe_droite, {c, d}, 1),
           *ad = make(classe_droite, {a, d}, 1), *bc = make(classe_segment, {b, c});
    object *triangle = make(classe_triangle, {a, b, c}), *circle = make(classe_cercle, {a, b}, 1);
    object* ray = make(classe_demidroite, {b, point(150, 0)}, 1);
    object* arc = make(classe_arc, {b, c, point(-100, 0)});
    object *second = make(classe_cercle, {b, a}, 1),
           *around = make(classe_cercle, {a, point(9, 0)}, 1);
    const double h = std::sqrt(7500), s = std::sqrt(5000);
    struct {
        const char* name;
        object *first, *second;
        std::uint32_t number;
        short answer;
        RPoint place;
    } cases[] = {
        {"line and segment", ad, bc, 0, INTER_FOUND, {50, 50}},
        {"segment and line: ask the line", bc, ad, 0, INTER_ASK_OTHER, {}},
        {"parallel lines", ab, cd, 0, INTER_FOUND, {100, 0}},
        {"one and the same line", ab, ab, 0, INTER_UNDEFINED, {}},
        {"parallel segment", cd, make(classe_segment, {a, b}), 0, INTER_UNDEFINED, {}},
        {"line and a side", ad, triangle, 1, INTER_FOUND, {50, 50}},
        {"line and a fourth side", ad, triangle, 3, INTER_END_OF_ROW, {}},
        {"line at a corner", make(classe_droite, {c, b}, 1), triangle, 0, INTER_FOUND, {100, 0}},
        {"behind a ray", ray, make(classe_droite, {a, c}, 1), 0, INTER_UNDEFINED, {}},
        {"circle and line, first", circle, ad, 0, INTER_FOUND, {-s, -s}},
        {"circle and line, second", circle, ad, 0x10000, INTER_FOUND, {s, s}},
        {"circle and line, third", circle, ad, 0x20000, INTER_END_OF_ROW, {}},
        {"arc and line, off the arc", arc, ad, 0, INTER_UNDEFINED, {}},
        {"arc and line, on it", arc, ad, 0x10000, INTER_FOUND, {s, s}},
        {"circle and arc: ask the arc", circle, arc, 0, INTER_ASK_OTHER, {}},
        {"circles", second, circle, 0x10000, INTER_FOUND, {50, -h}},
        {"circles inside each other", circle, around, 0, INTER_UNDEFINED, {}},
    };
    for (const auto& [name, first, other, number, answer, place] : cases) {
        SCOPED_TRACE(name);
        valeur out[2];
        EXPECT_EQ(first->type->intersection(first, other, out, number, nullptr), answer);
        if (answer != INTER_FOUND) continue;
        EXPECT_NEAR(out[0].h, place.x, 1e-9);
        EXPECT_NEAR(std::abs(out[0].v), std::abs(place.y), 1e-9);
    }
}

// What begins on a curve meets it there, whatever rounding does.
TEST_F(Crossings, AtTheEnds) {
    object *centre = point(300, 200), *far = point(913, 37), *aside = point(411, 700);
    object* circle = make(classe_cercle, {centre, point(400, 211)}, 1);
    build.val_default[0] = {0, 0};
    object* start = make(classe_ptsur, {circle}, 3);
    object* others[] = {make(classe_segment, {start, far}),
                        make(classe_demidroite, {start, far}, 1),
                        make(classe_arc, {start, far, aside})};
    int missing[3] = {};
    for (int turn = 0; turn < 100; turn++) {
        move(start, 300 + 100 * std::cos(turn), 200 + 100 * std::sin(turn));
        for (int i = 0; i < 3; i++) {
            object *first = i == 2 ? others[i] : circle, *second = i == 2 ? circle : others[i];
            inter_info all;
            first->type->intersection(first, second, nullptr, INTER_ALL, &all);
            missing[i] += std::ranges::none_of(all.val, [&](const valeur& crossing) {
                return norm(at(crossing) - at(start->values[0])) < 1e-6;
            });
        }
    }
    EXPECT_EQ(missing[0], 0);
    EXPECT_EQ(missing[1], 0);
    EXPECT_EQ(missing[2], 0);
}

TEST_F(Crossings, CollectedAndNear) {
    object *a = point(0, 0), *b = point(100, 0), *c = point(0, 100);
    object* triangle = make(classe_triangle, {a, b, c});
    object* circle = make(classe_cercle, {point(50, 0), point(50, 20)}, 1);
    inter_info all;
    circle->type->intersection(circle, triangle, nullptr, INTER_ALL, &all);
    ASSERT_EQ(all.num.size(), 2u);  // both with the first side
    EXPECT_EQ(all.num[0], 0u);
    EXPECT_EQ(all.num[1], 0x10000u);

    build.point_pres = {70 + 15.9, 0};
    EXPECT_EQ(circle->type->intersection(circle, triangle, nullptr, INTER_NEAR, nullptr),
              INTER_FOUND);
    EXPECT_DOUBLE_EQ(build.point_pres.h, 70);
    build.point_pres = {70 + 16, 0};
    EXPECT_NE(circle->type->intersection(circle, triangle, nullptr, INTER_NEAR, nullptr),
              INTER_FOUND);

    object* square = make(classe_polygone, {a, b, point(100, 100), c});
    square->type->intersection(square, triangle, nullptr, INTER_ALL, &all);
    EXPECT_EQ(all.num.size(), 12u);  // every pair of sides, missing crossings as undefined values
}

}  // namespace
}  // namespace tirva
