// One object takes the place of another, and what was built on it stays where it can.
#include "interaction/replacement.h"

#include "base/vectors.h"
#include "editing/intersection_sets.h"
#include "figure/geometry.h"
#include "figure/labels.h"
#include "files/figure_files.h"
#include "files/reading_back.h"
#include "kinds/line_crossings.h"
#include "support/figure_fixture.h"
#include "texts/naming.h"

namespace tirva {
namespace {

struct Replacement : FigureTest {
    object* on(object* carrier, double x, double y) {
        build.val_default[0] = {x, y};
        const bool straight = is_type(carrier, TYPE_LINE, TYPE_RAY);
        return make(classe_ptsur, {carrier}, straight ? 0 : is_type(carrier, TYPE_CONIC) ? 5 : 1);
    }
    object* segment(double x1, double y1, double x2, double y2) {
        return make(classe_segment, {point(x1, y1), point(x2, y2)});
    }
    object* crossing(object* a, object* b, std::uint32_t number) {
        valeur found[2];
        cross(a, b, found, number);
        return point_at_crossing(a, b, found[0], number);
    }
    std::size_t count(const construct_class& c) const {
        std::size_t found = 0;
        for (const object* o = figure->first; o; o = o->next) found += o->construction == &c;
        return found;
    }
};

::testing::AssertionResult is_at(const object* point, double x, double y) {
    const valeur& place = value_of(point);
    if (!(point->flags & FLAG_UNDEFINED) && norm1(at(place) - RPoint{x, y}) < 1e-6)
        return ::testing::AssertionSuccess();
    return ::testing::AssertionFailure() << "it is at " << place.h << ", " << place.v;
}

// Each kind counts in its own way: a part of the way between two points, a distance, an angle.
TEST_F(Replacement, PointsStayWhereTheNewCurveRunsThroughThem) {
    object* ground = segment(0, 0, 300, 0);
    const auto upright = [&](double y) {
        return make(classe_perpendiculaire, {point(200, y), ground});
    };
    const auto through = [&](construct_class& c, double from, double to) {
        return make(c, {point(200, from), point(200, to)}, c.methods.size() > 1);
    };
    object* corners[5] = {point(120, 110), point(330, 160), point(410, 410), point(160, 360),
                          point(250, 520)};
    const auto conic = [&](int first) {
        dyn_array_object parents;
        for (int i : {0, 2, 1, 3, 4}) parents.push_back({corners[(first + i) % 5]});
        return make(classe_conic, parents);
    };
    const std::pair<object*, object*> pairs[] = {
        {upright(50), through(classe_droite, 400, 100)},
        {through(classe_droite, 100, 50), upright(20)},
        {through(classe_demidroite, 50, 100), through(classe_demidroite, 20, 500)},
        {conic(0), conic(1)},
        {through(classe_segment, 0, 500), through(classe_segment, 600, 0)}};
    for (const auto& [old, other] : pairs) {
        SCOPED_TRACE(old->construction->short_name);
        object* sits = on(old, 200, 300);
        const RPoint place = at(value_of(sits));
        add_text_to_obj(old);
        attach_name_to_object(old, true);
        const RPoint named = at(old->label_anchor);
        replace(old, other, false);
        EXPECT_TRUE(is_at(sits, place.x, place.y));
        EXPECT_LT(norm1(at(other->label_anchor) - named), 1e-6);
        EXPECT_TRUE(opens_as_this_figure(mise_a_plat_figure()));
    }
}

TEST_F(Replacement, TwoCurvesHaveOneSetOfCrossings) {
    for (const bool identify : {true, false})
        for (const bool turned : {true, false}) {
            SCOPED_TRACE(testing::Message() << identify << turned);
            object *centre = point(200, 200), *edge = point(300, 200), *other = point(220, 260);
            object *first = make(classe_cercle, {centre, edge}, 1),
                   *second = make(classe_cercle, {other, edge}, 1),
                   *third = make(classe_cercle, {point(100, 200), point(180, 200)}, 1);
            object* one = turned ? crossing(third, first, 0) : crossing(first, third, 0);
            object* another = crossing(second, third, 0x10000);
            object* same = crossing(second, third, 0);
            make(classe_segment, {another, same});
            const std::size_t sets = count(classe_intersection), points = count(classe_ptint);
            identify ? replace(other, centre, true) : replace(second, first, false);
            EXPECT_EQ(count(classe_intersection), sets - 1);
            EXPECT_EQ(count(classe_ptint), points - 1);
            const object* chord = figure->last;
            ASSERT_EQ(chord->construction, &classe_segment);
            EXPECT_FALSE(chord->flags & FLAG_UNDEFINED);
            EXPECT_TRUE(chord->parents[0] == one || chord->parents[1] == one);
            EXPECT_NE(chord->parents[0], chord->parents[1]);
            EXPECT_TRUE(opens_as_this_figure(mise_a_plat_figure()));
        }
}

TEST_F(Replacement, ACrossingIsTheOneThatThereIs) {
    object* circle = make(classe_cercle, {point(200, 200), point(300, 200)}, 1);
    object* in = segment(0, 200, 200, 200);
    valeur first;
    const bool found = cross(in, circle, &first, 0) == INTER_FOUND;
    const object* point = crossing(in, circle, found ? 0 : 0x10000);
    ASSERT_TRUE(is_at(point, 100, 200));
    replace(in, segment(200, 200, 200, 0), false);
    EXPECT_TRUE(is_at(point, 200, 100));
    EXPECT_TRUE(opens_as_this_figure(mise_a_plat_figure()));
}

}  // namespace
}  // namespace tirva
