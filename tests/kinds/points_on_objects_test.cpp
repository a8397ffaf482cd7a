// Points on objects: where they land, and where they go when their carrier moves.
#include "figure/geometry.h"
#include "kinds/lines.h"
#include "kinds/points.h"
#include "support/figure_fixture.h"

#include <cmath>

namespace tirva {
namespace {

struct PointsOnObjects : FigureTest {
    object *a = point(0, 0), *b = point(100, 0), *c = point(0, 100);

    // Places a point beside a carrier; tells where it lands.
    RPoint land(object* carrier, RPoint p, point_param& param) {
        valeur place{p.x, p.y};
        carrier->type->point_on(carrier, &place, param, PT_FROM_POSITION);
        return at(place);
    }
    RPoint again(object* carrier, point_param& param) {
        valeur place{7, 7};
        carrier->type->point_on(carrier, &place, param, PT_FROM_PARAMETER);
        return at(place);
    }
};

void expect_near(RPoint found, RPoint expected) {
    EXPECT_NEAR(found.x, expected.x, 1e-9);
    EXPECT_NEAR(found.y, expected.y, 1e-9);
}

TEST_F(PointsOnObjects, LandAndFollow) {
    object* left = point(-100, 0);
    struct {
        const char* name;
        object* carrier;
        RPoint put, lands, follows;  // the last when b has moved from (100, 0) to (200, 0)
    } cases[] = {
        {"segment", make(classe_segment, {a, b}), {30, 9}, {30, 0}, {60, 0}},
        {"beyond a segment", make(classe_segment, {a, b}), {130, 9}, {100, 0}, {200, 0}},
        {"triangle", make(classe_triangle, {a, b, c}), {50, -20}, {50, 0}, {100, 0}},
        {"last side", make(classe_triangle, {a, b, c}), {-9, 25}, {0, 25}, {0, 25}},
        {"line", make(classe_droite, {a, b}, 1), {-50, 3}, {-50, 0}, {-100, 0}},
        {"behind a ray", make(classe_demidroite, {a, b}, 1), {-50, 3}, {0, 0}, {0, 0}},
        {"parallel keeps the distance",
         make(classe_parallele, {c, make(classe_droite, {a, b}, 1)}),
         {30, 90},
         {30, 100},
         {30, 100}},
        {"circle", make(classe_cercle, {a, b}, 1), {0, -30}, {0, -100}, {0, -200}},
        {"arc", make(classe_arc, {b, c, left}), {0, 300}, {0, 100}, {0, 0}},
        {"beyond an arc", make(classe_arc, {b, c, left}), {-80, -80}, {-100, 0}, {-100, 0}},
        {"between the ends of a flat arc",
         make(classe_arc, {left, a, b}),
         {50, 9},
         {50, 0},
         {125, 0}},
    };
    std::vector<point_param> params;
    for (auto& [name, carrier, put, lands, follows] : cases) {
        SCOPED_TRACE(name);
        expect_near(land(carrier, put, params.emplace_back()), lands);
        expect_near(again(carrier, params.back()), lands);
    }
    move(b, 200, 0);
    for (std::size_t i = 0; i < params.size(); i++) {
        SCOPED_TRACE(cases[i].name);
        if (cases[i].carrier->type->number != TYPE_ARC || i > 9)
            expect_near(again(cases[i].carrier, params[i]), cases[i].follows);
    }
}

// Its middle lies outside its ends, so the arc leaves both of them outwards.
TEST_F(PointsOnObjects, ArcsByWayOfInfinity) {
    object *middle = point(-50, 0), *arc = make(classe_arc, {a, middle, b});
    point_param beyond_end, beyond_start;
    expect_near(land(arc, {150, 9}, beyond_end), {150, 0});
    expect_near(land(arc, {-70, 9}, beyond_start), {-70, 0});
    move(b, 110, 0);
    expect_near(again(arc, beyond_end), {160, 0});
    expect_near(again(arc, beyond_start), {-70, 0});

    move(middle, -50, 1);  // no longer straight: it stays where it was
    valeur place{160, 0};
    arc->type->point_on(arc, &place, beyond_end, PT_FROM_PARAMETER);
    EXPECT_NEAR(place.h, 160, 1);
    EXPECT_NEAR(place.v, 0, 2);
    expect_near(again(arc, beyond_end), at(place));
}

// One of the two points that carry the line has gone to infinity.
TEST_F(PointsOnObjects, LinesToInfinity) {
    object* line = make(classe_droite, {a, b}, 1);
    point_param before, meanwhile;
    land(line, {50, 0}, before);
    b->flags |= FLAG_INFINITY;
    b->values[0] = {0.5, 0, {}, VAL_DIRECTION};
    const_obj(line);
    valeur place{50, 0};
    line->type->point_on(line, &place, before, PT_FROM_PARAMETER);
    EXPECT_TRUE(is_direction(place));
    expect_near(land(line, {-70, 9}, meanwhile), {-70, 0});
    expect_near(again(line, meanwhile), {-70, 0});

    b->flags &= ~FLAG_INFINITY;
    b->values[0] = {1e6, 0};
    const_obj(line);
    expect_near(again(line, before), {5e5, 0});
    place = {-70, 0};
    line->type->point_on(line, &place, meanwhile, PT_FROM_PARAMETER);
    expect_near(at(place), {-70, 0});
}

TEST_F(PointsOnObjects, SpreadEvenly) {
    struct {
        const char* name;
        object* carrier;
        double count, number;
        RPoint place;
    } cases[] = {
        {"segment, both ends included", make(classe_segment, {a, b}), 5, 1, {25, 0}},
        {"triangle", make(classe_triangle, {a, b, c}), 6, 5, {0, 50}},
        {"line, its middle", make(classe_droite, {a, b}, 1), 10, 5, {0, 0}},
        {"circle", make(classe_cercle, {a, b}, 1), 4, 1, {0, 100}},
        {"arc", make(classe_arc, {b, c, point(-100, 0)}), 5, 2, {0, 100}},
    };
    for (auto& [name, carrier, count, number, place] : cases) {
        SCOPED_TRACE(name);
        valeur p{count, number};
        point_param param;
        carrier->type->point_on(carrier, &p, param, PT_FROM_RATIO);
        expect_near(at(p), place);
    }
}

TEST_F(PointsOnObjects, AxesAndGrids) {
    object* axes = make(classe_axe, {a, point(100, 0), point(0, -100)},
                        1);  // a mark every 50 pixels... 0.5 units
    point_param free, snaps, second;
    expect_near(land(axes, {70, 4}, free), {70, 0});
    expect_near(land(axes, {52, 1}, snaps), {50, 0});
    expect_near(land(axes, {77, 1}, snaps), {100, 0});
    expect_near(land(axes, {3, -70}, second), {0, -70});
    EXPECT_EQ(second.axis, 1);

    object* grid = make(classe_grid, {axes});
    point_param node;
    expect_near(land(grid, {140, 60}, node), {150, 50});
    expect_near(again(grid, node), {150, 50});
    grid->math_info.typeunite(1);
    const_obj(grid);
    expect_near(land(grid, {48, -28}, node), {50 * std::cos(M_PI / 6), -25});
    expect_near(again(grid, node), {50 * std::cos(M_PI / 6), -25});
}

TEST_F(PointsOnObjects, UndefinedCarriersAreHarmless) {
    object* flat = make(classe_segment, {a, point(0, 0)});
    for (double x : {0., double(NAN), double(INFINITY)}) {
        point_param param;
        land(flat, {x, 5}, param);
        point_param on_polygon;
        land(make(classe_triangle, {a, b, c}), {x, 5}, on_polygon);
        EXPECT_GE(on_polygon.t, 0);
        EXPECT_LE(on_polygon.t, 3);
    }
}

}  // namespace
}  // namespace tirva
