// Clicks of the tools that build shapes.
#include "tools/user_fixture.h"

#include "base/numbers.h"
#include "editing/selection.h"
#include "editing/undo.h"
#include "figure/geometry.h"
#include "texts/records.h"
#include "tools/matching.h"

#include <algorithm>

namespace tirva {
namespace {

struct Handlers : UserTest {
    std::string places(const object* obj) {
        std::string text;
        for (const object* p : obj->parents) {
            const RPoint at_ = at(value_of(p));
            text += std::to_string(to_pixel(at_.x)) + "," + std::to_string(to_pixel(at_.y)) + " ";
        }
        return text;
    }
};

TEST_F(Handlers, PointsAreMadeWhereTheHintSays) {
    object *across = segment(20, 100, 180, 100), *down = segment(100, 20, 100, 180);
    take(&classe_segment);
    click(140, 103);
    object* made = click(103, 98);
    EXPECT_EQ(made->parents[0]->construction, &classe_ptsur);
    EXPECT_EQ(made->parents[0]->parents[0], across);
    EXPECT_EQ(made->parents[1]->construction, &classe_ptint);
    EXPECT_EQ(places(made), "140,100 100,100 ");
    EXPECT_TRUE(down->settings.visible);
}

TEST_F(Handlers, TheNextLetterNamesThePointJustMadeOrElseTheResult) {
    take(&classe_segment);
    click(100, 100);
    object* made = click(200, 100);
    EXPECT_EQ(build.info->active_text, made->parents[1]);
    take(&classe_mediatrice);
    click(100, 100);
    made = click(200, 100);
    EXPECT_EQ(build.info->active_text, made);
}

TEST_F(Handlers, APointPickedTwiceStaysWhenTheSecondPickIsTakenBack) {
    take(&classe_symetrique);
    object* made = click(100, 100);
    figure->constituents.push_back(figure->constituents[0]);
    supp_constits(true, true);
    ASSERT_EQ(figure->constituents.size(), 1u);
    EXPECT_EQ(figure->constituents[0].obj, made);
    EXPECT_EQ(figure->last, made);
}

// Else a double click would leave two points on top of each other, and an object without size.
TEST_F(Handlers, AClickOnAChosenPointAddsNothing) {
    for (construct_class* tool :
         {&classe_segment, &classe_droite, &classe_cercle, &classe_polygone, &classe_triangle,
          &classe_polyreg, &classe_arc, &classe_conic, &classe_axe, &classe_mediatrice}) {
        SCOPED_TRACE(tool->short_name);
        figure->constituents.clear();
        take(tool);
        object* first = click(100, 100);
        EXPECT_EQ(click(101, 99), first);
        EXPECT_EQ(figure->constituents.size(), 1u);
        if (tool == &classe_polygone || tool == &classe_polyreg) {
            object* second = click(200, 100);
            EXPECT_EQ(click(200, 100), second);
            EXPECT_EQ(click(100, 100), second);
            EXPECT_EQ(figure->constituents.size(), 2u);
        }
    }
}

TEST_F(Handlers, ThePointToolTakesAPointThatIsThere) {
    take(&classe_point);
    object* made = click(100, 100);
    click(200, 100);
    EXPECT_NE(figure->last, made);
    const auto count = figure->count;
    click(101, 101);
    EXPECT_EQ(figure->count, count);
    EXPECT_EQ(figure->active_text, made);  // its name can be typed
    made->texts = {tenew(110, 110, 30, 20, "A")};
    click(115, 118);
    EXPECT_EQ(figure->count, count + 1);  // but not where the name stands
}

TEST_F(Handlers, APressOverThreeCurvesAsksForThem) {
    object *a = segment(20, 100, 180, 100), *b = segment(100, 20, 100, 180);
    segment(20, 20, 180, 180);
    take(&classe_segment);
    // Beside the second curve the construction goes on without it.
    click(30, 250);
    line = 2;
    click(100, 100);
    EXPECT_EQ(places(click(130, 250)), "30,250 130,250 ");

    click(30, 250);
    line = 2;  // the first one drawn
    click(100, 100);
    line = 0;
    object* made = click(100, 100);
    ASSERT_EQ(made->construction, &classe_segment);
    const object* crossing = made->parents[1];
    EXPECT_EQ(crossing->construction, &classe_ptint);
    EXPECT_EQ(places(made), "30,250 100,100 ");
    EXPECT_TRUE(std::ranges::count(crossing->parents[0]->parents, a));
    EXPECT_FALSE(std::ranges::count(crossing->parents[0]->parents, b));
}

TEST_F(Handlers, RegularPolygonsBringTheirVertices) {
    take(&classe_polyreg);
    click(200, 150);
    click(260, 150);
    point_at(200, 200);
    const int sides = int(build.val_default[2].h);
    object* made = click(200, 200);
    ASSERT_EQ(made->construction, &classe_polyreg);
    ASSERT_EQ(int(made->parents.size()), sides);
    for (const object* vertex : made->parents)
        EXPECT_NEAR(norm(at(value_of(vertex)) - RPoint{200, 150}), 60, 1e-9);
    const RPoint side = at(value_of(made, 1)) - at(value_of(made));
    for (int i = 1; i < sides; ++i)
        EXPECT_NEAR(norm(at(value_of(made, i + 1)) - at(value_of(made, i))), norm(side), 1e-9);
}

TEST_F(Handlers, TransformationsTakeWholeObjects) {
    object* mirror = segment(200, 10, 200, 290);
    object* s = segment(100, 100, 150, 120);
    object* circle = make(classe_cercle, {point(60, 200), point(90, 200)}, 1);
    object* perpendicular = make(classe_perpendiculaire, {point(40, 40), s});
    s->parents[1]->settings.visible = 0;
    s->settings.Color = 0x123456;
    take(&classe_symetriquedr);
    click(125, 110);
    click(200, 60);
    object* image = figure->last;
    EXPECT_EQ(image->construction, &classe_segment);
    EXPECT_EQ(places(image), "300,100 250,120 ");
    EXPECT_EQ(image->settings.Color, 0x123456u);
    EXPECT_TRUE(image->parents[0]->settings.visible);
    EXPECT_FALSE(image->parents[1]->settings.visible);

    click(60, 230);
    click(200, 60);
    image = figure->last;
    EXPECT_EQ(image->construction, &classe_cercle);
    EXPECT_EQ(places(image), "340,200 310,200 ");
    EXPECT_NEAR(value_of(image, 1).info.rayon, value_of(circle, 1).info.rayon, 1e-9);

    const auto [x, y] = at(value_of(perpendicular)) + 0.5 * at(value_of(perpendicular, 1));
    click(to_pixel(x), to_pixel(y));
    click(200, 60);
    image = figure->last;
    EXPECT_EQ(image->construction, &classe_droite);
    EXPECT_EQ(image->method, 1);
    const RPoint d = at(value_of(perpendicular, 1)), e = at(value_of(image, 1));
    EXPECT_NEAR(det({-d.x, d.y}, e) / norm(d) / norm(e), 0, 1e-9);
    EXPECT_EQ(build.default_const, &classe_symetriquedr);
    EXPECT_TRUE(choice.stack_de_construction.empty());
    EXPECT_TRUE(mirror->settings.visible);
}

TEST_F(Handlers, LociNeedAPathAndAWay) {
    object* circle = make(classe_cercle, {point(200, 150), point(250, 150)}, 1);
    build.val_default[0] = {200, 100};
    object* runner = make(classe_ptsur, {circle}, 3);
    object* free = point(20, 20);
    object* middle = make(classe_milieu, {runner, free});
    const auto place = at(value_of(middle));
    take(&classe_locus);
    click(to_pixel(place.x), to_pixel(place.y));
    object* made = click(200, 100);
    ASSERT_EQ(made->construction, &classe_locus);
    EXPECT_EQ(made->parents.front(), runner);
    EXPECT_EQ(made->parents.back(), middle);
    const auto count = figure->count;
    click(20, 20);
    click(200, 100);
    EXPECT_EQ(figure->count, count);
    EXPECT_TRUE(figure->constituents.empty());
}

TEST_F(Handlers, WhereTwoSegmentsCross) {
    segment(20, 100, 180, 100);
    object* upper = segment(100, 20, 100, 180);
    take(&classe_spring);
    const auto count = figure->count;
    click(100, 100);
    EXPECT_EQ(figure->count, count);  // a spring leaves no point that can't move
    take(&classe_locus);
    click(60, 100);
    click(100, 60);
    EXPECT_EQ(figure->count, count);  // nor a locus points that don't depend on each other

    take(&classe_button);
    click(250, 200);
    object* button = click(350, 230);
    line = 0;
    click(100, 100);
    EXPECT_EQ(button->button_objects, std::vector<object*>{upper});  // a button asks
}

TEST_F(Handlers, ADoubleClickMakesAButtonOfUsualSize) {
    take(&classe_button);
    click(250, 200);
    const auto& size = click(250, 200)->text()->size;
    EXPECT_EQ(size.width, 100);
    EXPECT_EQ(size.height, 20);
}

TEST_F(Handlers, ButtonsHideWhatIsGivenToThem) {
    object* s = segment(20, 100, 180, 100);
    take(&classe_button);
    click(250, 200);
    object* button = click(300, 230);
    ASSERT_EQ(button->construction, &classe_button);
    click(100, 100);
    ASSERT_EQ(button->button_objects, std::vector<object*>{s});
    click(100, 100);
    EXPECT_TRUE(button->button_objects.empty());
    click(100, 100);
    Undo1();  // one click, not the button
    button = figure->last;
    ASSERT_EQ(button->construction, &classe_button);
    EXPECT_TRUE(button->button_objects.empty());
    Undo1();
    button = figure->last;
    s = button->button_objects.at(0);
    take(nullptr);
    figure->constituents.clear();
    for (int shown : {0, 1}) {
        select_object(button, 0, false);
        EXPECT_EQ(s->settings.visible, shown);
    }
}

}  // namespace
}  // namespace tirva
