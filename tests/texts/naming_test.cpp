// Names, and their places beside their objects.
#include "texts/naming.h"

#include "editing/pointer_state.h"
#include "editing/text_entry.h"
#include "figure/labels.h"
#include "figure/object_type.h"
#include "figure/tool_state.h"
#include "figure/types.h"
#include "platform/commands.h"
#include "platform/state.h"
#include "support/figure_fixture.h"
#include "support/square_letters.h"
#include "texts/active_text.h"
#include "texts/state.h"

namespace tirva {
namespace {

struct Naming : FigureTest {
    SquareLetters letters;

    // Not computed: it has no place in the figure yet.
    object* text(construct_class& construction, const char* words, dyn_array_object parents = {}) {
        build.default_const = &construction;
        build.info->constituents = std::move(parents);
        object* made =
            construct_object({.compute = false, .always_new = true, .created = &created});
        build.info->constituents.clear();
        build.default_const = nullptr;
        made->text()->text = words;
        FormatNameRect(made);
        return made;
    }
    bool type(std::u32string keys) {
        bool used = true;
        for (char32_t key : keys) used = name_object_a_la_volee(key) && used;
        return used;
    }
};

TEST_F(Naming, ANameIsTypedBesideItsPoint) {
    object* a = point(100, 100);
    set_active_text(a);
    EXPECT_FALSE(type(U"\b"));
    EXPECT_FALSE(a->text());
    EXPECT_TRUE(type(U"α"));
    const TErec& te = *a->text();
    EXPECT_EQ(te.text, "α");
    EXPECT_EQ(te.pos.h, 105);
    EXPECT_EQ(te.pos.v, 95);
    EXPECT_EQ(te.size.width, 40);
    EXPECT_TRUE(type(U"longer name"));
    EXPECT_EQ(te.pos.h, 105);
    EXPECT_GT(te.size.width, 100);

    move(a, 150, 120);
    EXPECT_EQ(te.pos.h, 155);
    EXPECT_EQ(te.pos.v, 115);

    EXPECT_FALSE(type(U"\r"));
    EXPECT_TRUE(type(std::u32string(11, U'\b')));
    EXPECT_EQ(te.text, "α");
    EXPECT_TRUE(type(std::u32string(498, U'x')));
    EXPECT_FALSE(type(U"x"));
    EXPECT_TRUE(type(std::u32string(499, U'\b')));
    EXPECT_EQ(te.text, "");
}

TEST_F(Naming, ANameStandsAboveTheCoordinatesOfItsPoint) {
    object* a = point(100, 100);
    textedit.text_left = textedit.text_top = 100;
    make(classe_text, {a});
    EXPECT_EQ(getDefaultTextPosition(a).y, 80);
}

TEST_F(Naming, ANameStandsWhereItsObjectIs) {
    build.val_default[1] = {0, -2};  // a direction
    const TMPOINT ray = getDefaultTextPosition(make(classe_demidroite, {point(300, 300)}));
    EXPECT_EQ(ray.x, 300);
    EXPECT_EQ(ray.y, 250);

    const object* mark = make(classe_angle, {point(300, 0), point(0, 0), point(0, 300)});
    build.val_default[1] = {0, 300};  // the last click
    for (int in_hand : {TOOL_CONSTRUCTION, TOOL_POINTER}) {
        tool.current_tool = in_hand;
        const TMPOINT inside = getDefaultTextPosition(mark);
        EXPECT_GT(inside.x, 5);
        EXPECT_EQ(inside.x, inside.y);
    }

    object* corners[] = {point(0, 0), point(100, 0), point(130, 60), point(60, 110),
                         point(-20, 70)};
    object* conic =
        make(classe_conic, {corners[0], corners[1], corners[2], corners[3], corners[4]});
    mouse.last_mouse_down_pos = {130, 62};
    set_active_text(conic);
    EXPECT_TRUE(type(U"c"));
    EXPECT_EQ(conic->text()->pos.h, 130);
    EXPECT_EQ(conic->text()->pos.v, 62);
}

TEST_F(Naming, ALabelKeepsItsPlaceOnTheObject) {
    object *a = point(0, 0), *b = point(100, 0), *ab = make(classe_segment, {a, b});
    set_active_text(ab);
    type(U"s");
    TErec& te = *ab->text();
    te.pos = {30, 500};  // far below a quarter or so of the way
    attach_name_to_object(ab, true);
    EXPECT_LE(te.pos.v, 60);
    EXPECT_EQ(te.pos.h, 30);
    const int v = te.pos.v;
    move(b, 200, 0);
    EXPECT_EQ(te.pos.h, 80);  // its middle was half way
    EXPECT_EQ(te.pos.v, v);
    a->flags |= FLAG_UNDEFINED;
    const_obj(ab);
    EXPECT_EQ(te.pos.h, 80);
}

// Every opening of a figure places its labels again.
TEST_F(Naming, ALabelPlacedAgainStays) {
    for (double place : {10.0, 10.5, 97.49999999999999, -18.5, -0.25}) {
        object* a = point(place, -place);
        set_active_text(a);
        type(U"A");
        TErec& te = *a->text();
        te.pos = {300, 200};
        attach_name_to_object(a, true);
        const auto before = te.pos;
        for (int i = 0; i < 3; i++) {
            attach_name_to_object(a, true);
            const_obj(a);
        }
        EXPECT_EQ(te.pos.h, before.h) << place;
        EXPECT_EQ(te.pos.v, before.v) << place;
    }
}

TEST_F(Naming, TextsThatShowNothingAreDeleted) {
    object* a = point(0, 0);
    object* kept = text(classe_text, "words");
    object* shows_a = text(classe_text, "");
    shows_a->included = {{.object = a, .number = 1}};
    object* active = text(classe_text, "");
    set_active_text(active);
    text(classe_text, "");
    text(classe_formule, "  \r\n");
    object* in_use = text(classe_nombre, "3");
    object* result = text(classe_calculate, "6", {{in_use}});
    in_use->display_flags |= DISPLAY_IN_TEXT;  // its text is gone, but something was built from it
    object* colours = text(classe_nombre, "5");
    colours->display_flags |= DISPLAY_IN_TEXT;
    kept->param_fillcolor = param_color{.green = colours};
    object* orphan = text(classe_nombre, "4");
    orphan->display_flags |= DISPLAY_IN_TEXT;
    delete_empty_text_objects();
    std::vector<object*> left;
    for (object* obj = ind2ptr(3); obj; obj = obj->next) left.push_back(obj);
    EXPECT_EQ(left, (std::vector<object*>{a, kept, shows_a, active, in_use, result, colours}));
}

TEST_F(Naming, OneNumberMayStandForItsText) {
    object *three = text(classe_nombre, "3"), *four = text(classe_nombre, "4"),
           *words = text(classe_text, "$1$ $2$"), *a = point(0, 0);
    words->included = {{.object = three, .number = 1}, {.object = a, .number = 2}};
    EXPECT_EQ(OnlyNumber(words), three);
    EXPECT_EQ(text_contenu_ou_obj(three), words);
    EXPECT_EQ(text_contenu_ou_obj(four), four);
    EXPECT_EQ(text_contenu_ou_obj(a), a);

    set_active_text(words);
    *figure->selection = {{four}, {three}};
    EXPECT_EQ(is_included_nb_selected(), three);
    words->included.push_back({.object = four, .number = 3});
    bool several = false;
    EXPECT_EQ(is_included_nb_selected(&several), nullptr);
    EXPECT_TRUE(several);
    EXPECT_EQ(OnlyNumber(words), nullptr);
}

TEST_F(Naming, PointsAndWhatCarriesThemHaveNames) {
    object obj;
    for (object_type* type : Ttype)
        if (type) {
            obj.type = type;
            EXPECT_EQ(can_be_named(&obj), type->number == TYPE_POINT || type->point_on)
                << type->number;
        }
}

}  // namespace
}  // namespace tirva
