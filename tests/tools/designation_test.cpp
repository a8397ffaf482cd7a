// What the pointer means.
#include "tools/user_fixture.h"

#include "editing/description.h"
#include "editing/redraw.h"
#include "editing/selection.h"
#include "platform/cursors.h"
#include "tools/hints.h"

#include <algorithm>

namespace tirva {
namespace {

struct Designation : UserTest {
    object *across = segment(20, 100, 180, 100), *down = segment(100, 20, 100, 180);
    object *a = segment(220, 100, 380, 100), *b = segment(300, 20, 300, 180),
           *c = segment(220, 20, 380, 180);
    object *lone = point(60, 250), *left = point(200, 250), *right = point(203, 250);
};

TEST_F(Designation, SaysWhatAClickWouldTake) {
    const struct {
        const char* name;
        construct_class* tool;
        TMPOINT where;
        const char* hint;
        object* designated;
        int create_point;
        bool asks_at_once, ambiguous;
    } cases[] = {
        {"a point", &classe_segment, {62, 251}, "This point", lone, 0, false, false},
        {"two points", &classe_segment, {201, 250}, "Which object?", left, 0, false, true},
        {"a point on a segment",
         &classe_segment,
         {150, 102},
         "On this segment",
         nullptr,
         MAKES_POINT_ON,
         false,
         false},
        {"a crossing",
         &classe_segment,
         {101, 101},
         "Point at this intersection",
         nullptr,
         MAKES_CROSSING,
         false,
         false},
        {"one of three crossings",
         &classe_segment,
         {301, 101},
         "Point at this intersection",
         nullptr,
         0,
         true,
         false},
        {"empty space", &classe_segment, {150, 250}, "", nullptr, 0, false, false},
        {"an end before the segment",
         &classe_milieu,
         {21, 101},
         "Midpoint between this point",
         across->parents[0],
         0,
         false,
         false},
        {"a segment",
         &classe_milieu,
         {150, 100},
         "Midpoint of this segment",
         across,
         0,
         false,
         false},
        {"a side as a line",
         &classe_symetriquedr,
         {150, 100},
         "Reflect this segment",
         across,
         0,
         false,
         false},
        {"the pointer", nullptr, {150, 100}, "This segment", across, 0, false, false},
        {"outside the view", &classe_segment, {-5, 100}, "", nullptr, 0, false, false},
    };
    for (const auto& at : cases) {
        SCOPED_TRACE(at.name);
        take(at.tool);
        pointer.lequel.clear();
        pointer.create_point = MAKES_NO_POINT;
        pointer.ambiguite = pointer.with_showing = false;
        point_at(at.where.x, at.where.y);
        EXPECT_EQ(pointer.hint, at.hint);
        EXPECT_EQ(pointer.lequel.empty() ? nullptr : pointer.lequel[0].obj, at.designated);
        EXPECT_EQ(pointer.create_point, at.create_point);
        EXPECT_EQ(pointer.with_showing, at.asks_at_once);
        EXPECT_EQ(pointer.ambiguite, at.ambiguous);
    }
}

// The open hand means that a press can drag, which it can't amid a construction.
TEST_F(Designation, TheHandIsOpenOverWhatCanBeDragged) {
    TMCursor shapes[2];
    mouse.cursor_finger = &shapes[0];
    mouse.cursor_ready_to_grab = &shapes[1];
    take(&classe_segment);
    point_at(60, 250);
    EXPECT_EQ(shape, &shapes[1]);
    click(60, 250);
    point_at(20, 100);
    EXPECT_EQ(shape, &shapes[0]);
}

// A small segment can be meant at its ends too, but no click there makes a point beside them.
TEST_F(Designation, TheEndOfASmallSegmentIsThatPointOrTheSegment) {
    object* small = segment(100, 270, 112, 270);
    take(&classe_milieu);
    line = 1;
    EXPECT_EQ(click(100, 270), small);
    ASSERT_EQ(figure->constituents.size(), 1u);
    EXPECT_EQ(figure->constituents[0].obj, small->parents[0]);
}

// The compass can open to a segment that runs through its centre.
TEST_F(Designation, OverAChosenCrossingTheCurvesAreMeant) {
    take(&classe_compas);
    click(100, 100);
    point_at(100, 100);
    EXPECT_EQ(pointer.create_point, MAKES_NO_POINT);
    EXPECT_TRUE(pointer.ambiguite);
}

TEST_F(Designation, TheSelectedOneOfSeveralIsMeant) {
    point_at(100, 100);
    EXPECT_TRUE(pointer.ambiguite);
    select_object(down, 0, false);
    point_at(100, 100);
    EXPECT_FALSE(pointer.ambiguite);
    EXPECT_EQ(pointer.lequel[0].obj, down);
    held = MOD_SHIFT;
    point_at(100, 100);
    EXPECT_TRUE(pointer.ambiguite);
}

TEST_F(Designation, TheMenuOffersTheTopmostFirst) {
    take(&classe_milieu);
    line = 0;
    defaults.manage_ptsur = false;
    take(&classe_milieu);
    click(100, 100);
    ASSERT_EQ(lines_offered.size(), 2u);
    EXPECT_EQ(lines_offered[0], "Segment");
    EXPECT_EQ(build.info->last->parents[0], down);
    const auto count = figure->count;
    line = -1;  // Escape
    click(100, 100);
    EXPECT_EQ(figure->count, count);
}

TEST_F(Designation, HintsNameTheirObject) {
    take(&classe_symetriquedr);
    EXPECT_EQ(prepare_string(filters.filtre_obj, figure->first->next), "about this axis");
    loadLanguageFile("French");
    lone->type_text = "Ce cercle inscrit";  // the name that a macro gave it
    lone->type_text_fixed = true;
    EXPECT_EQ(adapt_to_obj_str("Translater ce cercle", lone), "Translater ce cercle inscrit");

    init_constructions_strings();
    object* line = make(classe_droite, {left, right}, 1);
    EXPECT_EQ(type_construction_str(make(classe_equation, {line, figure->first->next}, 1)),
              "Équation (Équation et coordonnées)");
    EXPECT_EQ(type_construction_str(make(classe_formule, {})), "Expression");
}

TEST_F(Designation, HiddenStepsOfMacrosAreNotThere) {
    across->final_number = 0;
    for (construct_class* tool : {(construct_class*)nullptr, &classe_milieu}) {
        take(tool);
        point_at(150, 100);
        EXPECT_TRUE(pointer.lequel.empty());
    }
}

TEST_F(Designation, TogglingKeepsTheOthers) {
    for (object* obj : {across, lone, down, across}) select_object(obj, 0, true);
    ASSERT_EQ(figure->own_selection.size(), 2u);
    EXPECT_EQ(figure->own_selection[0].obj, lone);
    select_all_object();
    EXPECT_EQ(figure->own_selection.size(), figure->count - 2);
}

// The dashes of a highlight show on the object's own stroke, in the moving layer alone.
TEST_F(Designation, HighlightsAreDashed) {
    object* round = make(classe_cercle, {point(200, 150), point(240, 150)}, 1);
    object* arc = make(classe_arc, {point(20, 250), point(40, 220), point(60, 250)});
    object* conic = make(classe_conic, {point(300, 200), point(350, 210), point(380, 250),
                                        point(330, 280), point(290, 240)});
    auto ink = [&] {
        const std::string shown = layer.text();
        return std::ranges::count(shown, '.');
    };
    for (object* obj : {across, round, arc, conic}) {
        SCOPED_TRACE(obj->type->number);
        EraseBitmapDD(&layer);
        DrawTMObjet(&layer, obj);
        const auto whole = ink();
        hiliteObject(obj, 0, false, false);
        EXPECT_GT(ink(), whole);
        EXPECT_EQ(ground.text().find_first_not_of(".\n"), std::string::npos);
    }
}

}  // namespace
}  // namespace tirva
