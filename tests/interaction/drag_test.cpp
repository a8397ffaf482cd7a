// Dragging with each of the pointers.
#include "interaction/drag.h"

#include "base/numbers.h"
#include "base/screen.h"
#include "base/vectors.h"
#include "editing/deletion.h"
#include "editing/drag_state.h"
#include "editing/intersection_sets.h"
#include "editing/undo.h"
#include "figure/geometry.h"
#include "figure/tool_state.h"
#include "platform/codes.h"
#include "platform/commands.h"
#include "support/figure_fixture.h"
#include "support/pull.h"
#include "support/square_letters.h"

#include <cmath>
#include <numbers>

namespace tirva {

void PrintTo(const RPoint& p, std::ostream* out) {
    *out << '(' << p.x << ", " << p.y << ')';
}

namespace {

using std::numbers::pi;

#define EXPECT_AT(obj, x_, y_)                         \
    EXPECT_NEAR((obj)->values[0].h, x_, 1e-9) << #obj; \
    EXPECT_NEAR((obj)->values[0].v, y_, 1e-9) << #obj

struct Drag : FigureTest {
    Drag() {
        tool.current_tool = TOOL_POINTER;
        tool.current_pointeur = POINTER_TRANSLATE;
    }
    ~Drag() override {
        for (object* o = figure->first; o; o = o->next) EXPECT_FALSE(o->flags & FLAG_MOVING);
        EXPECT_FALSE(build.drag_en_cours);
    }
};

TEST_F(Drag, ThePointGoesToThePointerAndTheRestFollows) {
    object *a = point(100, 100), *b = point(200, 100);
    object* middle = make(classe_milieu, {a, b});
    object* circle = make(classe_cercle, {middle, a}, 1);
    EXPECT_TRUE(pull(a, {{103, 102}, {130, 130}, {150, 160}}));
    EXPECT_AT(a, 150, 160);
    EXPECT_AT(middle, 175, 130);
    EXPECT_NEAR(circle->values[1].info.rayon, std::hypot(25, 30), 1e-9);
    EXPECT_FALSE(pull(middle, {{175, 130}, {0, 0}}));
    a->settings.sticky = 1;
    EXPECT_FALSE(pull(a, {{150, 160}, {0, 0}}));
}

TEST_F(Drag, APointStaysOnItsPath) {
    object* segment = make(classe_segment, {point(100, 100), point(200, 100)});
    build.val_default[0] = {120, 100};
    object* on = make(classe_ptsur, {segment}, 1);
    pull(on, {{120, 100}, {170, 300}});
    EXPECT_AT(on, 170, 100);
    pull(on, {{170, 100}, {900, 0}});
    EXPECT_AT(on, 200, 100);
}

TEST_F(Drag, ObjectsTakeTheirFreePointsAlong) {
    object *a = point(0, 0), *b = point(100, 0), *c = point(100, 100);
    object* segment = make(classe_segment, {a, b});
    object* triangle = make(classe_triangle, {a, b, c});
    pull(segment, {{50, 0}, {60, 20}});
    EXPECT_AT(a, 10, 20);
    EXPECT_AT(b, 110, 20);
    EXPECT_AT(c, 100, 100);

    // A pinned end stays: of a segment the other one moves, a side turns and stretches about it.
    a->settings.sticky = 1;
    pull(segment, {{60, 20}, {60, 30}});
    EXPECT_AT(a, 10, 20);
    EXPECT_AT(b, 110, 30);
    a->values[0].h = a->values[0].v = b->values[0].v = c->values[0].h = 0;
    b->values[0].h = c->values[0].v = 100;
    compute();
    pull(triangle, {{50, 0}, {0, 100}});
    EXPECT_AT(a, 0, 0);
    EXPECT_AT(b, 0, 200);
    EXPECT_AT(c, -200, 0);
}

TEST_F(Drag, CirclesAndLinesThroughOnePoint) {
    object* centre = point(0, 0);
    build.val_default[1] = {50, 0, {50}};
    object* circle = make(classe_cercle, {centre});
    const double cm = screen.PixelPerCm;
    pull(circle, {{50, 0}, {0, 80}});
    EXPECT_DOUBLE_EQ(circle->values[1].info.rayon, 80);
    pull(circle, {{80, 0}, {int(2.2 * cm), 0}, {int(2.3 * cm), 0}}, MOD_SHIFT);
    EXPECT_NEAR(circle->values[1].info.rayon, 2 * cm, 1e-9);
    pull(circle, {{int(2 * cm), 0}, {3, 0}}, MOD_SHIFT);
    EXPECT_NEAR(circle->values[1].info.rayon, cm, 1e-9);

    build.val_default[1] = {1, 0};
    object* line = make(classe_droite, {centre});
    pull(line, {{-50, 0}, {-30, 40}});  // held behind its point
    EXPECT_GT(line->values[1].h, 0);
    EXPECT_NEAR(line->values[1].v / line->values[1].h, -40. / 30, 1e-9);
}

TEST_F(Drag, TheOtherPointers) {
    object *a = point(100, 0), *b = point(200, 0), *centre = point(0, 0);
    object* segment = make(classe_segment, {a, b});
    figure->own_selection = {{centre, 0}};
    tool.current_pointeur = POINTER_ROTATE;
    pull(segment, {{150, 0}, {0, 300}});
    EXPECT_AT(a, 0, 100);
    EXPECT_AT(b, 0, 200);
    tool.current_pointeur = POINTER_DILATE;
    pull(segment, {{0, 150}, {0, 300}});
    EXPECT_AT(a, 0, 200);
    EXPECT_AT(b, 0, 400);
    pull(segment, {{0, 300}, {0, 4}, {0, -150}});  // through the centre
    EXPECT_AT(a, 0, -100);
    tool.current_pointeur = POINTER_ROTATE_DILATE;
    pull(segment, {{0, -150}, {300, 0}});
    EXPECT_AT(a, 200, 0);
    tool.current_pointeur = POINTER_ROTATE;
    pull(segment, {{300, 0}, {290, 10}, {0, 300}}, MOD_SHIFT);
    EXPECT_AT(a, 0, 200);
}

TEST_F(Drag, ASelectionMovesAsOneAndOnce) {
    object *a = point(0, 0), *b = point(100, 0), *c = point(0, 100), *other = point(500, 500);
    object* segment = make(classe_segment, {a, b});
    build.val_default[1] = {50, 0, {50}};
    object* circle = make(classe_cercle, {c});
    figure->own_selection = {{segment, 0}, {a, 0}, {circle, 0}};
    EXPECT_TRUE(pull(segment, {{50, 0}, {60, 5}, {70, 10}}));
    EXPECT_AT(a, 20, 10);
    EXPECT_AT(b, 120, 10);
    EXPECT_AT(circle, 20, 110);
    EXPECT_DOUBLE_EQ(circle->values[1].info.rayon, 50);
    EXPECT_AT(other, 500, 500);

    tool.current_pointeur = POINTER_DILATE;  // about the middle of the points, (160 / 3, 130 / 3)
    pull(segment, {{0, 0}, {-53, -43}});
    EXPECT_GT(circle->values[1].info.rayon, 90);
    EXPECT_NEAR(b->values[0].h - a->values[0].h, 2 * circle->values[1].info.rayon, 1e-9);
    tool.current_pointeur = POINTER_TRANSLATE;

    other->settings.sticky = 1;
    figure->own_selection.push_back({other, 0});
    EXPECT_FALSE(pull(segment, {{50, 0}, {60, 5}}));
}

// A, B and M lie on a convex curve, so the mark of AMB shows the angle inside wherever they go, or
// the one outside when it did before. How many steps the hand takes changes nothing.
TEST_F(Drag, AnAngleMarkFollowsPointsOnACurve) {
    enum { CIRCLE, ELLIPSE, ROUND_ABC };  // C is pulled over AB: the triangle turns over
    enum { M, ITS_IMAGE, ITS_MIDPOINT };
    const struct {
        const char* name;
        int curve, vertex;
        bool pull_end, outside;
        std::vector<int> way;  // degrees
    } cases[] = {
        {"past B", CIRCLE, M, false, false, {90, 60, 30, -10, -50, -90}},
        {"past B, small steps", CIRCLE, M, false, false, {10, 7, 5, 3, 1, -2, -4, -6}},
        {"past B, ellipse", ELLIPSE, M, false, false, {90, 60, 30, -10, -50, -90}},
        {"straight across", CIRCLE, M, false, false, {90, 270}},
        {"straight across, ellipse", ELLIPSE, M, false, false, {80, 280}},
        {"there and back", CIRCLE, M, false, false, {90, 20, -60, -80, -20, 60}},
        {"all round", CIRCLE, M, false, false, {90, 10, -90, -165, -200, -260}},
        {"pulled outside before", CIRCLE, M, false, true, {90, 40, -10, -60}},
        {"B past M", CIRCLE, M, true, false, {0, 50, 85, 120, 150}},
        {"an image past B", CIRCLE, ITS_IMAGE, false, false, {270, 240, 190, 170, 130}},
        {"a midpoint past B", CIRCLE, ITS_MIDPOINT, false, false, {90, 60, 30, -10, -50}},
        {"C over AB", ROUND_ABC, M, true, false, {45, 270}},
        {"C over AB, pulled outside before", ROUND_ABC, M, true, true, {45, 270}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        const double height = c.curve == ELLIPSE ? 130 : 200;
        const auto place = [&](double degrees) {
            const double a = degrees * pi / 180;
            return RPoint{300 + 200 * std::cos(a), 300 - height * std::sin(a)};
        };
        const auto new_point = [&](RPoint where) { return point(where.x, where.y); };
        object *centre = point(300, 300), *third = new_point(place(45));
        object *curve, *a = nullptr, *b = nullptr;
        if (c.curve == ROUND_ABC) {
            a = new_point(place(180)), b = new_point(place(-20));
            object *one = make(classe_mediatrice, {a, b}),
                   *other = make(classe_mediatrice, {b, third});
            centre = point_at_crossing(one, other, {300, 300}, 0);
        }
        if (c.curve == ELLIPSE) {
            dyn_array_object five;
            for (int i = 0; i < 5; ++i) five.push_back({new_point(place(72 * i + 10))});
            curve = make(classe_conic, five);
        } else {
            curve = make(classe_cercle, {centre, third}, 1);
        }
        const auto on_curve = [&](double degrees) {
            build.val_default[0] = {place(degrees).x, place(degrees).y};
            return make(classe_ptsur, {curve}, c.curve == ELLIPSE ? 5 : 3);
        };
        object* m = on_curve(c.pull_end ? 90 : c.way[0]);
        if (c.curve != ROUND_ABC) a = on_curve(180), b = on_curve(0);
        object *held = c.curve == ROUND_ABC ? third : c.pull_end ? b : m, *vertex = m;
        if (c.vertex == ITS_IMAGE) vertex = make(classe_symetrique, {m, centre});
        if (c.vertex == ITS_MIDPOINT)
            for (object** corner : {&vertex, &a, &b})
                *corner = make(classe_milieu, {*corner, centre});
        object* mark = make(classe_angle, {a, vertex, b});
        if (c.outside) mark->values[1].info.rayon = -1, compute();
        std::vector<TMPOINT> places;
        for (int degrees : c.way)
            places.push_back({to_pixel(place(degrees).x), to_pixel(place(degrees).y)});
        pull(held, places);
        const double between = value_of(make(classe_angleMes, {a, vertex, b})).info.rayon;
        EXPECT_NEAR(value_of(make(classe_angleMes, {mark}, 1)).info.rayon,
                    c.outside ? 2 * pi - between : between, 1e-6);
    }
}

// A vertex that crosses AB goes through the flat angle, even close to B.
TEST_F(Drag, AnAngleMarkOpensPastTheFlatAngle) {
    for (int x : {250, 390}) {
        object *a = point(100, 300), *b = point(400, 300);
        object* chord = make(classe_segment, {point(x, 100), point(x, 500)});
        build.val_default[0] = {double(x), 200};
        object* vertex = make(classe_ptsur, {chord}, 1);
        object* mark = make(classe_angle, {a, vertex, b});
        const object* measure = make(classe_angleMes, {mark}, 1);
        const double start = value_of(measure).info.rayon;
        pull(vertex, {{x, 200}, {x, 400}});
        EXPECT_NEAR(value_of(measure).info.rayon, 2 * pi - start, 1e-6);
        pull(vertex, {{x, 400}, {x, 300}, {x, 200}});
        EXPECT_NEAR(value_of(measure).info.rayon, start, 1e-6);
    }
}

TEST_F(Drag, AxesTurnAndStretch) {
    object* axes = figure->axes;
    const double cm = screen.PixelPerCm;
    pull(axes, {{int(10.5 * cm), 0}, {0, int(10 * cm)}});  // the first axis, until it points down
    EXPECT_NEAR(axes->values[1].h, 0, 1e-9);
    EXPECT_NEAR(axes->values[1].v, cm, 1e-9);
    EXPECT_NEAR(axes->values[2].h, cm, 1e-9);
    pull(axes, {{0, int(3 * cm)}, {0, int(6 * cm)}});  // its third mark: both units
    EXPECT_NEAR(axes->values[1].v, 2 * cm, 1e-9);
    EXPECT_NEAR(axes->values[2].h, 2 * cm, 1e-9);
}

// A number dropped on the text being edited goes into it; one dropped beside it does not.
TEST_F(Drag, NumbersAreDroppedIntoTheEditedText) {
    SquareLetters letters;
    build.nb_needed_val = 1;
    object *text = make(classe_text, {}), *number = make(classe_nombre, {});
    text->text()->text = "a = ";
    number->text()->text = "7";
    text->values[0] = {200, 200};
    compute();
    text->text()->pos = {200, 200};
    text->text()->size = {60, 21};
    figure->active_text = text;
    EXPECT_TRUE(pull(number, {{5, 5}, {100, 5}}));
    EXPECT_TRUE(text->included.empty());
    EXPECT_TRUE(pull(number, {{100, 5}, {210, 210}}));
    ASSERT_EQ(text->included.size(), 1u);
    EXPECT_EQ(text->text()->shown.text, "a = 7");
    EXPECT_TRUE(number->display_flags & DISPLAY_IN_TEXT);
    number->text()->text = "8";
    compute();
    EXPECT_EQ(text->text()->shown.text, "a = 8");
    Undo1();
    for (const object* o = figure->first; o; o = o->next) EXPECT_TRUE(o->included.empty());
}

// The figure that comes back is the one before, to the last digit.
TEST_F(Drag, UndoAndRedo) {
    object *a = point(1 / 3., 100), *b = point(200, 100);
    make(classe_milieu, {a, b});
    pull(a, {{0, 100}, {50, 50}});
    _undo_dirty(figure.get());          // a figure that was saved can still be taken back
    pull(b, {{200, 100}, {200, 100}});  // nothing moves: no step
    EXPECT_FALSE(figure->modified);
    auto first = [&](int i) {
        object* o = figure->first->next->next;
        while (i--) o = o->next;
        return o->values[0].h;
    };
    EXPECT_EQ(first(0), 50);
    Undo1();
    EXPECT_EQ(first(0), 1 / 3.);
    EXPECT_EQ(first(2), (200 + 1 / 3.) / 2);
    Undo1();
    EXPECT_EQ(first(0), 50);
    EXPECT_EQ(first(2), 125);

    supp_select_object(figure->first->next->next->next);  // not recorded: Undo goes further back
    EXPECT_EQ(figure->count, 3u);
    Undo1();
    EXPECT_EQ(figure->count, 5u);
}

}  // namespace

}  // namespace tirva
