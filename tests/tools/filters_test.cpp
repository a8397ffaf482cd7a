// Which objects a tool takes.
#include "tools/filters.h"

#include "editing/pointer_state.h"
#include "figure/object_type.h"
#include "figure/text_record.h"
#include "figure/tool_state.h"
#include "figure/types.h"
#include "platform/codes.h"
#include "platform/commands.h"
#include "platform/system.h"
#include "support/figure_fixture.h"
#include "tools/matching.h"
#include "tools/stack.h"

namespace tirva {
namespace {

struct Filters : FigureTest {
    Filters() { tool.current_graph_tool = ATTR_HIDE_SHOW; }  // shows no palette

    // One click of a construction tool, as designation leaves it: on an object, or on empty space.
    bool click(construct_class& construction, object* on, double x = 0, double y = 0) {
        build.default_const = &construction;
        build.val_default[0] = {x, y};
        pointer.lequel.clear();
        if (on) pointer.lequel.push_back({on, 0});
        return construction.select(&method, &made);
    }
    short method = 0;
    object* made = nullptr;
};

TEST_F(Filters, AcceptTypesKindsOfTypesAndWhatTextsShow) {
    object segment, text, number;
    segment.type = &segment_type;
    text.type = &text_type;
    number.type = &nombre_type;
    text.included = {{.object = &number, .number = 1}};
    filtre side, both, numbers;
    ajoute_filtre(side, PARENT_SIDE);
    ajoute_filtre(both, TYPE_SEGMENT);
    ajoute_filtre(both, PARENT_STRAIGHT);
    ajoute_filtre(numbers, TYPE_NUMBER);
    EXPECT_TRUE(bon_type(side, &segment));
    EXPECT_TRUE(filters.as_bipoint_or_direction);
    EXPECT_TRUE(bon_type(both, &segment));
    EXPECT_FALSE(filters.as_bipoint_or_direction);
    EXPECT_FALSE(bon_type(both, &text));
    EXPECT_TRUE(bon_type(numbers, &text));
    EXPECT_TRUE(filters.select_included_object);
}

TEST_F(Filters, TheOnlyAxesAreTakenByThemselves) {
    object axes;
    axes.type = &axe_type;
    EXPECT_EQ(number_of_type(TYPE_AXES), 1);
    filtre_select(&classe_equation);
    EXPECT_FALSE(bon_type(filters.filtre_obj, &axes));
    deselect_class_constits(&classe_equation);
    filtre_select(&classe_grid);
    EXPECT_TRUE(bon_type(filters.filtre_obj, &axes));
}

TEST_F(Filters, ASegmentBetweenTwoClicksOnEmptySpace) {
    defaults.manage_ptsur = true;
    filtre_select(&classe_segment);
    EXPECT_FALSE(click(classe_segment, nullptr, 10, 20));
    object* first = made;
    ASSERT_TRUE(first);
    EXPECT_EQ(first->values[0].h, 10);
    EXPECT_TRUE(first->flags & FLAG_CHOSEN);
    EXPECT_FALSE(click(classe_segment, first));  // the same point can't be both ends
    EXPECT_EQ(figure->constituents.size(), 1u);
    EXPECT_TRUE(click(classe_segment, nullptr, 30, 20));
    EXPECT_EQ(figure->constituents.size(), 2u);
    EXPECT_EQ(build.default_const, &classe_segment);
    deselect_class_constits(&classe_segment);
    object* segment = construct_object({.method = method, .created = &created});
    EXPECT_EQ(segment->parents, (std::vector<object*>{first, made}));
}

TEST_F(Filters, APointIsMadeOnTheObjectUnderThePointer) {
    object* ab = make(classe_segment, {point(0, 0), point(100, 0)});
    filtre_select(&classe_segment);
    pointer.create_point = MAKES_POINT_ON;
    pointer.lequel_pt_sur = {{ab}};
    EXPECT_FALSE(click(classe_segment, nullptr, 40, 0));
    ASSERT_TRUE(made);
    EXPECT_EQ(made->construction, &classe_ptsur);
    EXPECT_EQ(made->parents[0], ab);
    EXPECT_EQ(made->values[0].h, 40);
    EXPECT_EQ(build.default_const, &classe_segment);
    EXPECT_FALSE(ab->flags & FLAG_CHOSEN);
}

TEST_F(Filters, SuspendedConstructionsGoOnAsTheyWere) {
    object *a = point(0, 0), *b = point(1, 0), *c = point(2, 0);
    build.default_const = &classe_redef;
    figure->constituents = {{a, 1}, {b}, {c}};
    a->flags |= FLAG_CHOSEN;
    c->flags |= FLAG_CHOSEN;
    build.val_default[0] = {7, 8};
    push_construction(&classe_point);
    EXPECT_TRUE(choice.push_redefinition);
    EXPECT_FALSE((a->flags | c->flags) & FLAG_CHOSEN);
    push_construction(&classe_ptsur);
    figure->constituents = {{b}};
    build.val_default[0] = {};
    EXPECT_TRUE(pop_construction());
    EXPECT_EQ(build.default_const, &classe_point);
    EXPECT_TRUE(figure->constituents.empty());
    EXPECT_TRUE(pop_construction());
    EXPECT_EQ(build.default_const, &classe_redef);
    ASSERT_EQ(figure->constituents.size(), 3u);
    EXPECT_EQ(figure->constituents[0].part, 1);
    EXPECT_TRUE(a->flags & c->flags & FLAG_CHOSEN);
    EXPECT_FALSE(b->flags & FLAG_CHOSEN);
    EXPECT_EQ(build.val_default[0].h, 7);
    EXPECT_FALSE(pop_construction());
}

TEST_F(Filters, TheCompassFindsTheOneCircleThroughAPoint) {
    object *centre = point(0, 0), *p = point(50, 0), *q = point(0, 30);
    object* circle = make(classe_cercle, {centre, p}, 1);
    EXPECT_EQ(exist_circle_go_through(p), circle);
    EXPECT_EQ(exist_circle_go_through(q), nullptr);
    make(classe_cercle, {q, p}, 1);
    EXPECT_EQ(exist_circle_go_through(p), nullptr);
    EXPECT_FALSE(select_object_report(p, {50, 0}));
    figure->constituents = {{circle}};
    EXPECT_TRUE(select_object_report(p, {50, 0}));
    EXPECT_FALSE(select_object_report(q, {0, 30}));
}

// What Option and Shift do to the tools that hide and pin.
TEST_F(Filters, ShowAndHide) {
    struct Keys : System {
        bool option = false, shift = false;
        bool modifierKeyDown(int key) override { return key == MOD_OPTION ? option : shift; }
    } keys;
    sys = &keys;
    object* p = point(10, 10);
    for (bool visible : {false, true})
        for (bool option : {false, true})
            for (bool shift : {false, true}) {
                p->settings.visible = visible;
                keys.option = option;
                keys.shift = shift;
                EXPECT_EQ(select_object_hide(p, {10, 10}), !option || visible != shift)
                    << visible << option << shift;
            }
    EXPECT_FALSE(select_object_hide(figure->axes, {0, 0}));
    sys = &no_system;
}

}  // namespace
}  // namespace tirva
