// What a tool shows before its last click.
#include "tools/previews.h"

#include "editing/pointer_state.h"
#include "figure/geometry.h"
#include "figure/types.h"
#include "kinds/lines.h"
#include "platform/system.h"
#include "rendering/layers_state.h"
#include "support/figure_fixture.h"
#include "support/pictures.h"
#include "texts/state.h"

#include <cmath>
#include <numbers>

namespace tirva {

namespace {

struct Previews : FigureTest {
    struct : System {
        bool shift = false;
        bool modifierKeyDown(int) override { return shift; }
    } keys;
    SmallDevice layer{400, 400, false};

    Previews() {
        sys = &keys;
        layers.movingdisplaydevice = &layer;
    }
    ~Previews() override {
        sys = &no_system;
        layers.movingdisplaydevice = nullptr;
    }

    void choose(std::initializer_list<object*> parents) {
        figure->constituents.clear();
        for (object* parent : parents) figure->constituents.push_back({parent});
    }
    TMPOINT show(void (*preview)(TMPOINT*), TMPOINT pointer) {
        EraseBitmapDD(&layer);
        preview(&pointer);
        return pointer;
    }
    bool inked(int x, int y) { return layer.at(x, y) != BLANC; }
};

constexpr double degree = std::numbers::pi / 180;

TEST_F(Previews, ShiftKeepsDirectionsToStepsOf15Degrees) {
    const double root = std::sqrt(3.);
    // clang-format off
    const struct { RPoint from; bool whole_cm; RPoint to; } cases[] = {
        {{100 * std::cos(7 * degree), 100 * std::sin(7 * degree)}, false, {100 * std::cos(7 * degree), 0}},
        {{100, -1}, false, {100, 0}},
        {{30, 40}, false, {20, 20 * root}},  // as long as the greater coordinate
        {{-50, 48}, false, {-50 / std::sqrt(2.), 50 / std::sqrt(2.)}},
        {{0, -90}, true, {0, -76}},
        {{3, 0}, true, {38, 0}},
        {{0, 0}, true, {0, 0}},
    };
    // clang-format on
    for (const auto& [from, whole_cm, to] : cases) {
        RPoint v = from;
        EXPECT_NEAR(constr(v, whole_cm), norm(to), 1e-9);
        EXPECT_NEAR(v.x, to.x, 1e-9) << from.x << ' ' << from.y;
        EXPECT_NEAR(v.y, to.y, 1e-9) << from.x << ' ' << from.y;
    }
}

TEST_F(Previews, AClickMakesWhatThePreviewShows) {
    object* p = point(100, 100);
    choose({p});
    keys.shift = true;
    TMPOINT end = show(fil_seg, {200, 104});
    EXPECT_EQ(end.y, 100);
    EXPECT_TRUE(inked(150, 100));
    show(fil_cer, {100, 150});
    EXPECT_EQ(build.val_default[1].info.rayon, 38);
    EXPECT_TRUE(inked(138, 100));

    keys.shift = false;
    show(fil_dr, {200, 100});
    build.default_const = &classe_droite;
    object* line = construct_object();
    EXPECT_GT(line->values[1].h, 0);
    EXPECT_EQ(line->values[1].v, 0);
    const double kept = build.val_default[1].h;
    show(fil_dr, {100, 100});  // no direction: the one before stays
    EXPECT_EQ(build.val_default[1].h, kept);
}

TEST_F(Previews, ACutLineEndsWhereItsPreviewDidAndTheNextOneAsUsual) {
    defaults.def_sett[SETT_LINE].line_end = 1;
    choose({point(100, 100)});
    show(fil_dr, {176, 100});  // 2 cm away
    build.default_const = &classe_droite;
    object *line = construct_object(), *next = construct_object({.always_new = true});
    for (object* made : {line, next}) {
        made->settings.smartline_type = 1;
        settle_line_ends(made);
        EXPECT_EQ(made->values[2].h, 62);
    }
    EXPECT_EQ(line->values[3].h, 214);
    EXPECT_EQ(next->values[3].h, 138);
}

TEST_F(Previews, ThePointerChoosesARegularPolygon) {
    object *centre = point(200, 200), *vertex = point(300, 200);
    const auto chosen = [&](double degrees) {
        const double a = degrees * degree;
        show(fil_polyreg, {int(200 + 150 * std::cos(a)), int(200 + 150 * std::sin(a))});
        return std::pair(int(build.val_default[2].h), int(build.val_default[2].v));
    };
    using shape = std::pair<int, int>;
    choose({});
    show(fil_polyreg, {0, 0});
    choose({centre, vertex});
    EXPECT_EQ(chosen(2), shape(12, 1));
    EXPECT_EQ(chosen(-31), shape(12, 1));  // no stars yet
    EXPECT_EQ(chosen(72), shape(5, 1));
    EXPECT_EQ(chosen(65), shape(6, 1));
    EXPECT_EQ(chosen(125), shape(3, 1));
    EXPECT_EQ(chosen(180), shape(3, 1));
    EXPECT_EQ(chosen(2), shape(30, 1));
    EXPECT_EQ(chosen(-144), shape(5, 2));
    EXPECT_EQ(chosen(-179), shape(29, 14));
    EXPECT_EQ(chosen(-1), shape(29, 2));
    choose({point(0, 0), point(1, 6)});  // exactly in the vertex's direction
    show(fil_polyreg, {3, 18});
    EXPECT_GE(build.val_default[2].h, 3);
}

TEST_F(Previews, AnArcLeavesItsFirstPointAsTheHandDid) {
    object* a = point(100, 200);
    choose({});
    show(fil_arc, {0, 0});
    choose({a});
    show(fil_arc, {100, 180});  // upwards
    show(fil_arc, {200, 200});  // then to the right: over the top
    EXPECT_TRUE(inked(150, 147));

    choose({a, point(200, 200)});
    show(fil_arc, {203, 200});  // as it was fixed
    EXPECT_TRUE(inked(150, 147));
    const TMPOINT far{250, 250};
    for (int step = 0; step < 5; ++step) {
        pointer.change_cursor_string = false;
        show(fil_arc, far);
        EXPECT_TRUE(pointer.change_cursor_string);  // the next step comes though the pointer rests
        EXPECT_FALSE(inked(far.x, far.y));
    }
    show(fil_arc, far);
    EXPECT_TRUE(inked(far.x, far.y));

    choose({a, point(100, 194)});  // on the place that stood for it
    previews = {.demarre = false, .factice = {100, 194}};
    show(fil_arc, {150, 150});
    EXPECT_TRUE(inked(150, 150));
}

TEST_F(Previews, FramesStayInsideTheView) {
    choice.text_en_cours = true;
    choice.l_rect_fil = 100;
    choice.h_rect_fil = 20;
    show(fil_prop, {390, 3});
    EXPECT_EQ(textedit.text_right, 399);
    EXPECT_EQ(textedit.text_left, 299);
    EXPECT_EQ(textedit.text_top, 0);
    build.val_default[0] = {50, 60};
    show(fil_button, {20, 100});
    EXPECT_EQ(textedit.text_left, 20);
    EXPECT_EQ(textedit.text_right, 50);
    EXPECT_EQ(build.val_default[1].v, 100);
}

TEST_F(Previews, ALengthGoesToThePointersSide) {
    object* number = newobject();
    number->type = &nombre_type;
    number->values.resize(1);
    number->settings.unite = UNIT_LENGTH << 5;
    object* from = point(100, 100);
    choice.text_en_cours = true;
    for (double length : {50., -50.}) {
        number->values[0].info.rayon = length;
        choose({number, from});
        show(fil_report, {300, 100});
        EXPECT_TRUE(inked(150, 100));
        EXPECT_EQ(figure->constituents[0].obj, from);
        EXPECT_EQ(build.val_default[1].h, length > 0 ? 200 : -200);
    }
}

}  // namespace

}  // namespace tirva
