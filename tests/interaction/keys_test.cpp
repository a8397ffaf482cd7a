// Keys pressed in the figure.
#include "interaction/keys.h"

#include "base/screen.h"
#include "editing/drag_state.h"
#include "editing/undo.h"
#include "figure/tool_state.h"
#include "interaction/selection_rectangle.h"
#include "platform/codes.h"
#include "platform/commands.h"
#include "platform/state.h"
#include "support/figure_fixture.h"
#include "support/square_letters.h"

#include <set>

namespace tirva {

namespace {

struct Keys : FigureTest {
    SquareLetters letters;
    Keys() {
        tool.current_tool = TOOL_POINTER;
        tool.current_pointeur = POINTER_TRANSLATE;
        lang.pt_decimal = '.';
    }
    void type(std::initializer_list<std::uint32_t> keys) {
        for (std::uint32_t key : keys) {
            tir_EventRecord event{.what = EV_KEY, .message = key};
            HandleKeyDown(event);
        }
    }
    void select(std::initializer_list<object*> objects) {
        figure->own_selection.clear();
        for (object* o : objects) figure->own_selection.push_back({o, 0});
    }
    std::string name(object* obj) { return obj->text() ? obj->text()->text : "none"; }
};

TEST_F(Keys, NameTheSelectedObject) {
    object* p = point(100, 100);
    object* q = point(200, 100);
    select({p});
    type({KEY_LEFT, 'A', 0x3B1, '\'', KEY_UP});
    EXPECT_EQ(name(p), "Aα'");
    type({KEY_BACKSPACE, KEY_BACKSPACE});
    EXPECT_EQ(name(p), "A");
    select({p, q});
    type({'B'});
    EXPECT_EQ(name(p) + name(q), "Anone");
}

TEST_F(Keys, ChangeTheSelectedNumbers) {
    object *a = make(classe_nombre, {}), *b = make(classe_nombre, {});
    a->text()->text = "1", b->text()->text = "2";
    select({a, b});
    type({'5', '.', '5'});
    EXPECT_EQ(name(a) + " " + name(b), "15.5 25.5");
    Undo1();  // the last key, of both
    const object* first = figure->first->next->next;
    EXPECT_EQ(first->text()->text + " " + first->next->text()->text, "15. 25.");
}

// Backspace deletes a number until it is being typed.
TEST_F(Keys, BackspaceTakesTheDigitJustTyped) {
    object* n = make(classe_nombre, {});
    n->text()->text = "1";
    select({n});
    type({'2', KEY_BACKSPACE});
    EXPECT_EQ(name(n), "1");
    figure->active_text = nullptr;
    type({KEY_BACKSPACE});
    EXPECT_EQ(figure->count, 2u);
}

// A point that can't go there leaves its coordinate as it is.
TEST_F(Keys, CoordinatesOfAMidpointStayTrue) {
    object* middle = make(classe_milieu, {point(0, 0), point(4 * screen.PixelPerCm, 0)});
    object* x = make(classe_equation, {middle, figure->axes});
    const std::string before = name(x);
    select({x});
    type({'5'});
    EXPECT_EQ(name(x), before);
    EXPECT_EQ(x->values[0].info.rayon, 2);
}

TEST_F(Keys, BackspaceDeletesWhatIsSelected) {
    object *a = point(0, 0), *b = point(100, 0);
    make(classe_segment, {a, b});
    select({a});
    type({KEY_BACKSPACE, KEY_BACKSPACE});  // once too often: Undo knows the deletion
    EXPECT_EQ(figure->count, 3u);
    Undo1();
    EXPECT_EQ(figure->count, 5u);
    Undo1();
    EXPECT_EQ(figure->count, 3u);
}

TEST_F(Keys, TheRectangleTakesWhatLiesInside) {
    object *edge = point(100, 50), *inside = point(60, 60), *outside = point(101, 60);
    object* whole = make(classe_segment, {edge, inside});
    object* cut = make(classe_segment, {inside, outside});
    build.val_default[1] = {20, 0, {20}};
    object* small = make(classe_cercle, {inside});
    build.val_default[1] = {40, 0, {40}};
    object* touching = make(classe_cercle, {inside});
    ASSERT_NE(small, touching);

    mouse.mouse_is_down = true;
    track_select_rect({20, 20}, false);
    track_select_rect({70, 90}, false);
    track_select_rect({100, 110}, false);
    mouse.mouse_is_down = false;
    track_select_rect({100, 110}, true);
    std::set<object*> selected;
    for (const picked& p : figure->own_selection) selected.insert(p.obj);
    EXPECT_EQ(selected, (std::set<object*>{edge, inside, whole, small}));
    EXPECT_FALSE(selected.contains(cut));
    EXPECT_TRUE(view.rect_de_selection);
    EXPECT_FALSE(view.select_rect_en_cours);
}

}  // namespace

}  // namespace tirva
