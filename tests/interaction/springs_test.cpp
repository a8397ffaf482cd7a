// Springs, and the animations they drive.
#include "editing/springs.h"

#include "editing/drag_state.h"
#include "editing/pointer_state.h"
#include "editing/undo.h"
#include "figure/tool_state.h"
#include "interaction/animation.h"
#include "interaction/drag.h"
#include "interaction/page_overview.h"
#include "interaction/spring_palette.h"
#include "platform/application.h"
#include "platform/codes.h"
#include "platform/commands.h"
#include "platform/messages.h"
#include "platform/state.h"
#include "qt/qt_graf_port.h"
#include "qt/qt_system.h"
#include "support/figure_fixture.h"
#include "support/pictures.h"

namespace tirva {

namespace {

struct Springs : FigureTest {};

struct Animations : FigureTest {
    struct : System {
        std::uint32_t now = 1000;
        std::uint32_t getTickCount() override { return now; }
    } clock;
    Animations() { sys = &clock; }
    ~Animations() override { sys = &no_system; }

    void steps(int count) {
        tir_EventRecord tick;
        while (count--) {
            clock.now += 33;
            dragging(tick, nullptr);
        }
    }
};

TEST_F(Springs, AreHitAtTheirEndsAndBetween) {
    build.val_default[1] = {-100, 0};  // from the other end, at (200, 100), to the point
    object* spring = make(classe_spring, {point(100, 100)});
    ASSERT_TRUE(spring);
    EXPECT_TRUE(dist_spring(spring, {101, 102}));
    EXPECT_TRUE(dist_spring(spring, {150, 103}));
    EXPECT_TRUE(dist_spring(spring, {203, 100}));
    EXPECT_FALSE(dist_spring(spring, {150, 120}));
    EXPECT_FALSE(dist_spring(spring, {230, 100}));
    spring->flags |= FLAG_UNDEFINED;
    EXPECT_FALSE(dist_spring(spring, {150, 100}));

    SmallDevice picture(300, 200, false);
    DrawTMSpring(&picture, spring);
    int inked = 0;
    for (int x = 100; x <= 200; ++x) inked += picture.at(x, 97) != BLANC;
    EXPECT_GE(inked, 10);  // a peak on this side for each wave
    EXPECT_EQ(picture.at(150, 90), BLANC);
}

// Each pulls its point the other way; the clock moves on by a step for each.
TEST_F(Animations, SpringsBuiltMeanwhileJoinIn) {
    auto spring = [&](object* driven) {
        build.val_default[1] = {-100, 0};
        ASSERT_TRUE(make(classe_spring, {driven}));
    };
    object *a = point(100, 100), *b = point(100, 200);
    tool.current_pointeur = POINTER_ROTATE;  // the pointer in hand before has no say
    spring(a);
    build.default_const = &classe_spring;
    ASSERT_TRUE(multi_animation());
    tir_EventRecord key{.what = EV_KEY, .message = KEY_RETURN};
    ASSERT_TRUE(deplace(key, nullptr));
    steps(10);
    EXPECT_NEAR(a->values[0].h, 90, 1e-9);
    EXPECT_NEAR(a->values[0].v, 100, 1e-9);
    spring(b);
    steps(11);
    EXPECT_NEAR(a->values[0].h, 79, 1e-9);
    EXPECT_NEAR(b->values[0].h, 90, 1e-9);
    steps(200);  // the first to arrive ends it
    EXPECT_NEAR(a->values[0].h, 2, 1e-9);
    EXPECT_NEAR(b->values[0].h, 12, 1e-9);
    EXPECT_FALSE(build.drag_en_cours || a->flags & FLAG_MOVING || b->flags & FLAG_MOVING);
}

// The first spring drives the locus; the second one shifts it, and the point on it.
TEST_F(Animations, ALocusFollowsASecondSpring) {
    object* path = make(classe_cercle, {point(100, 100), point(150, 100)}, 1);
    build.val_default[0] = {100, 150};
    object *driving = make(classe_ptsur, {path}, 3), *far = point(300, 100);
    object* locus = make(classe_locus, {driving, make(classe_milieu, {driving, far})});
    locus->math_info.nb_pts(20);
    build.val_default[0] = {200, 75};
    object* rider = make(classe_ptsur, {locus}, 7);
    for (object* driven : {driving, far}) {
        build.val_default[1] = {-100, 0};
        ASSERT_TRUE(make(classe_spring, {driven}));
    }
    build.default_const = &classe_spring;
    ASSERT_TRUE(multi_animation());
    tir_EventRecord event{.what = EV_KEY, .message = KEY_RETURN};
    ASSERT_TRUE(deplace(event, nullptr));
    steps(10);
    EXPECT_NEAR(far->values[0].h, 290, 1e-9);
    EXPECT_NEAR(rider->values[0].h, 195, 1e-3);
    event = {.what = EV_RELEASE};
    dragging(event, nullptr);
}

// Round and round on the circle it shows the angle inside.
TEST_F(Animations, AnAngleMarkFollowsAPointOnACircle) {
    object* circle = make(classe_cercle, {point(200, 200), point(300, 200)}, 1);
    const auto on_circle = [&](double x, double y) {
        build.val_default[0] = {x, y};
        return make(classe_ptsur, {circle}, 3);
    };
    object *a = on_circle(120, 260), *b = on_circle(280, 260), *vertex = on_circle(200, 100);
    const object* mark = make(classe_angle, {a, vertex, b});
    tool.current_tool = TOOL_ANIMATION;
    tir_EventRecord event{.what = EV_PRESS, .where = {200, 100}};
    ASSERT_TRUE(deplace(event, vertex));
    event = {.what = EV_RELEASE, .where = {120, 100}};
    ASSERT_TRUE(deplace(event, vertex));
    double lowest = 0;
    for (int i = 0; i < 150; ++i) {
        steps(1);
        lowest = std::max(lowest, vertex->values[0].v);
        EXPECT_GT(mark->values[1].info.rayon, 0) << i;
    }
    EXPECT_GT(lowest, 290);
    event = {.what = EV_RELEASE};
    dragging(event, vertex);
}

TEST_F(Animations, FillTheTableThatIsSelected) {
    object *a = point(100, 100), *b = point(200, 100);
    object* length = make(classe_length, {make(classe_segment, {a, b})});
    object* table = figure->edited_table = make(classe_tabulate, {length, length});
    for (bool selected : {false, true}) {
        figure->own_selection.clear();
        if (selected) figure->own_selection = {{table}};
        tool.current_tool = TOOL_ANIMATION;
        tool.current_pointeur = POINTER_TRANSLATE;
        tir_EventRecord event{.what = EV_PRESS, .where = {200, 100}};
        ASSERT_TRUE(deplace(event, b));
        event = {.what = EV_RELEASE, .where = {100, 100}};
        ASSERT_TRUE(deplace(event, b));
        steps(5);
        EXPECT_EQ(table->text()->rows.size(), selected ? 5u : 0u);
        event = {.what = EV_RELEASE};
        dragging(event, b);
    }
    const auto& rows = table->text()->rows;
    EXPECT_NE(rows[0], rows[4]);
}

TEST_F(Springs, ThePaletteGoesWithItsToolAlone) {
    struct : Application {
        int shown = -1;
        void showSpringPalette(bool on) override { shown = on; }
    } panels;
    struct : System {
        int sent = 0;
        void postMessage(weak_target, unsigned, std::intptr_t, std::intptr_t) override { ++sent; }
    } messages;
    MessageTarget bar;
    app = &panels;
    sys = &messages;
    windows.ToolbarWindow = &bar;
    tool.reset_tools = true;
    build.default_const = &classe_spring;

    show_spring_palette();
    EXPECT_EQ(panels.shown, 1);
    weak_target former = windows.WSpring->weak();
    windows.WSpring->sendMessage(WM_LBUTTONUP, SPRING_DELETE, 0);
    EXPECT_TRUE(spring_buttons()[1].pressed);
    build.drag_en_cours = true;  // no change of tool while things move
    windows.WSpring->sendMessage(WM_LBUTTONUP, SPRING_DEFINE, 0);
    EXPECT_EQ(choice.spring_tool, SPRING_DELETE);
    EXPECT_EQ(spring_buttons()[2].code, SPRING_STOP);
    build.drag_en_cours = false;

    show_spring_palette();
    EXPECT_TRUE(former.expired());  // a late message to the first one can't close the second
    windows.WSpring->sendMessage(WM_CLOSE, 0, 0);
    EXPECT_EQ(panels.shown, 0);
    EXPECT_EQ(windows.WSpring, nullptr);
    EXPECT_EQ(messages.sent, 1);

    show_spring_palette();
    build.default_const = &classe_point;  // the user chose another tool: it stays
    windows.WSpring->sendMessage(WM_CLOSE, 0, 0);
    EXPECT_EQ(messages.sent, 1);
    app = &no_application;
    sys = &no_system;
}

TEST_F(Springs, WhatReturnTakesBackTheMenuBringsAgain) {
    object* moved = point(100, 100);
    MaJ_UNDO();
    moved->values[0].h = 200;
    show_spring_palette();
    windows.WSpring->sendMessage(WM_LBUTTONUP, SPRING_RETURN, 0);
    EXPECT_EQ(figure->last->values[0].h, 100);
    EXPECT_TRUE(offers_redo());
    windows.WSpring->sendMessage(WM_CLOSE, 0, 0);
}

TEST_F(Springs, ThePageIsShownWithoutTouchingTheFigure) {
    struct : System {
        std::shared_ptr<TMUniversalBitmap> createBitmap(int w, int h, double) override {
            return QtBitmap::create(w, h);
        }
    } pictures;
    sys = &pictures;
    object *a = point(-1000, 0), *b = point(1000, 0);
    make(classe_segment, {a, b});
    for (double zoom : {1., 0.5}) {
        const page_picture page = do_MacShowPageCanvas(zoom);
        ASSERT_TRUE(page.image);
        EXPECT_EQ(page.image->height(), 300);
        EXPECT_EQ(page.ratio, 0.075);
        const QImage& image = static_cast<QtBitmap&>(*page.image).image;
        const int end = int(150 + 75 * zoom);
        EXPECT_NE(image.pixel(end - 3, 150) & 0xFFFFFF, BLANC);
        EXPECT_EQ(image.pixel(end + 3, 150) & 0xFFFFFF, BLANC);
    }
    EXPECT_EQ(a->values[0].h, -1000);
    sys = &no_system;
}

}  // namespace

}  // namespace tirva
