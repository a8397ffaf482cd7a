// Clicks of the tools that measure and write.
#include "tools/user_fixture.h"

#include "base/strings.h"
#include "editing/deletion.h"
#include "editing/drag_state.h"
#include "figure/macro.h"
#include "figure/types.h"
#include "macros/execution.h"
#include "texts/naming.h"
#include "texts/records.h"
#include "texts/state.h"
#include "texts/text_view.h"
#include "toolbox/menus.h"
#include "tools/handlers.h"
#include "tools/included_numbers.h"
#include "tools/matching.h"
#include "tools/previews.h"

namespace tirva {
namespace {

struct TextHandlers : UserTest {
    object* s = segment(100, 100, 176, 100);
    static std::string shown(object* obj) {
        refreshAllNeededDatas(obj);
        return obj->text()->shown.text;
    }
};

TEST_F(TextHandlers, MeasuresShowInTextsThatFollow) {
    take(&classe_length);
    object* text = click(130, 100);
    ASSERT_EQ(text->construction, &classe_text);
    EXPECT_EQ(shown(text), "2.00 cm");
    EXPECT_EQ(text->included[0].object->construction, &classe_length);
    EXPECT_EQ(attache_text(text->included[0].object), text);
    const auto count = figure->count;
    click(130, 100);  // the same again
    EXPECT_EQ(figure->count, count);

    take(&classe_equation);
    text = click(176, 100);
    EXPECT_EQ(text->parents, std::vector<object*>{s->parents[1]});
    EXPECT_EQ(shown(text).front(), '(');
    EXPECT_EQ(text->included.size(), 2u);
    EXPECT_EQ(text->text()->pos.h, 176);
    const auto before = shown(text);
    move(s->parents[1], 214, 100);
    EXPECT_NE(shown(text), before);
    s->parents[0]->texts = {tenew(105, 95, 40, 19, "A")};
    text = click(100, 100);  // A (2, 3)
    EXPECT_EQ(text->text()->pos.h, 145);
    EXPECT_EQ(text->text()->pos.v, 95);
}

TEST_F(TextHandlers, MeasuresOfTheSamePlaceStandBelowEachOther) {
    take(&classe_length);
    const TMPOINT first = {130, 100};
    EXPECT_EQ(click(first.x, first.y)->text()->pos.v, first.y);
    take(&classe_pente);
    EXPECT_EQ(click(first.x + 20, first.y)->text()->pos.v, first.y + 15);
}

TEST_F(TextHandlers, AMeasureThatOutlivedItsTextIsShownAgain) {
    take(&classe_length);
    object* text = click(130, 100);
    make(classe_rotation, {s->parents[0], s->parents[1], text->included[0].object});
    supp_select_object(text);
    const auto count = figure->count;
    take(&classe_length);
    EXPECT_EQ(click(130, 100)->construction, &classe_text);
    EXPECT_EQ(figure->count, count + 1);
}

TEST_F(TextHandlers, PropertiesWaitForTheirPlace) {
    object* t = segment(100, 200, 100, 276);
    take(&classe_perpendism);
    click(130, 100);
    const auto count = figure->count;
    click(100, 240);
    EXPECT_EQ(figure->count, count);
    EXPECT_TRUE(choice.text_en_cours);
    supp_constits(true, true);  // takes back the second segment alone
    ASSERT_EQ(figure->constituents.size(), 1u);
    EXPECT_FALSE(choice.text_en_cours);
    click(100, 240);
    object* answer = click(130, 100);  // what lies there doesn't matter
    ASSERT_EQ(answer->construction, &classe_perpendism);
    EXPECT_EQ(answer->parents, (std::vector<object*>{s, t}));
    EXPECT_EQ(answer->text()->text, "The objects are perpendicular");
    EXPECT_FALSE(choice.text_en_cours);
}

TEST_F(TextHandlers, AnExpressionAsksForEachOfItsVariables) {
    build.nb_needed_val = 1;
    object* expression = make(classe_formule, {});
    expression->texts = {tenew(100, 200, 60, 20, "x*k")};
    object* number = make(classe_nombre, {});
    number->texts = {tenew(200, 200, 60, 20, "3")};
    take(&classe_calculate_2);
    click(110, 210);
    for (const char* hint : {"This number for k", "This number for x"}) {
        point_at(210, 210);
        EXPECT_EQ(pointer.hint, hint);
        EXPECT_TRUE(help.ends_with(hint)) << help;
        click(210, 210);
    }
    supp_constits(true, true);
    EXPECT_EQ(figure->constituents.size(), 2u);  // the expression comes first until all are there
    click(210, 210);
    object* result = click(20, 250);
    EXPECT_EQ(result->parents, (std::vector<object*>{number, number, expression}));
}

// Nothing of it stays, and the tool takes the next expression.
TEST_F(TextHandlers, AxesRefuseWhatCantBeCalculated) {
    figure->axes->settings.visible = true;
    for (const char* words : {"y=x+1", "f(x)=2x", "|x|", "2x+", "a*x+(", "x,5"}) {
        object* expression = make(classe_formule, {});
        expression->texts = {tenew(100, 200, 60, 20, words)};
        take(&classe_calculate_2);
        const object* last = click(110, 210);
        EXPECT_EQ(figure->constituents.size(), 1u) << words;
        EXPECT_EQ(click(300, 0), last) << words;
        EXPECT_TRUE(figure->constituents.empty()) << words;
        EXPECT_TRUE(help.ends_with(NonExecutablestr)) << help;
        expression->settings.visible = false;
    }
}

// Beside the frame of a text its grips are hit, which have the codes of numbers shown in it.
TEST_F(TextHandlers, TheFrameOfATextIsNoNumberInIt) {
    take(&classe_length);
    object* text = click(130, 100);
    ASSERT_EQ(text->included[0].number, 1);
    take(nullptr);
    const TMRECT frame = define_text_contentrect(text);
    point_at(frame.right + 3, (frame.top + frame.bottom) / 2);
    ASSERT_EQ(pointer.lequel.size(), 1u);
    EXPECT_EQ(pointer.lequel[0].obj, text);
    EXPECT_EQ(pointer.lequel[0].part, PART_TEXT);
}

TEST_F(TextHandlers, TablesKeepTheirRowsWhenAColumnComes) {
    take(&classe_length);
    object* first = click(130, 100)->included[0].object;
    take(&classe_angleMes);
    click(100, 100);
    click(176, 100);
    object* second = click(176, 30)->included[0].object;
    take(&classe_tabulate);
    const auto& place = figure->last->text()->pos;  // the table goes there all the same
    object* table = click(place.h + 5, place.v + 5);
    ASSERT_EQ(figure->edited_table, table);
    auto add = [&](object* measure) {
        pointer.lequel = {{measure, 0}};
        pointer.ambiguite = false;
        pointer.create_point = MAKES_NO_POINT;
        short method = 0;
        object* made = nullptr;
        classe_tabulate.select(&method, &made);
    };
    add(first);
    move(s->parents[1], 170, 100);
    add(second);
    const auto& rows = table->text()->rows;
    ASSERT_EQ(rows.size(), 2u);
    EXPECT_EQ(rows[0][1], "-");
    EXPECT_EQ(rows[1].size(), 2u);
    EXPECT_EQ(table->parents.size(), 4u);
}

TEST_F(TextHandlers, NumbersGoIntoTextsAndOut) {
    object* number = make(classe_length, {s});
    textedit.text_right = textedit.text_left + 100;
    textedit.text_bottom = textedit.text_top + 20;
    build.nb_needed_val = 1;
    object* text = make(classe_text, {});
    TErec& te = *text->text();
    te.text = "ab";
    te.sel_start = te.sel_end = 1;
    te.pos = {0, 0};
    number->text()->pos = {50, 10};
    EXPECT_TRUE(introduce_number_in_text(number, text, false));
    EXPECT_EQ(te.text, "a$1$b");
    EXPECT_EQ(te.sel_start, 4);
    EXPECT_FALSE(introduce_number_in_text(text, text, false));
    remove_selected_number(text, true);  // the mark ends at the caret
    EXPECT_EQ(te.text, "ab");
    EXPECT_EQ(te.sel_start, 1);
    EXPECT_TRUE(text->included.empty());

    // One that is shown twice stays where it wasn't taken out.
    EXPECT_TRUE(introduce_number_in_text(number, text, false));
    te.sel_start = te.sel_end = int(te.text.size());
    EXPECT_TRUE(introduce_number_in_text(number, text, false));
    EXPECT_EQ(te.text, "a$1$b$2$");
    remove_selected_number(text, true);
    EXPECT_EQ(te.text, "a$1$b");
    EXPECT_TRUE(number->display_flags & DISPLAY_IN_TEXT);

    number->text()->pos = {50, 100};
    EXPECT_FALSE(introduce_number_in_text(number, text, false));
}

// A macro takes what Alt kept for its places when one click isn't enough.
TEST_F(TextHandlers, MacrosRememberInitialObjects) {
    auto macro = std::make_shared<construct_class>(construct_class{.on_the_fly = true,
                                                                   .type = &point_type,
                                                                   .name = "Middle of three",
                                                                   .nb_values = 1,
                                                                   .select = select_macro,
                                                                   .preview = fil_prop});
    const macro_def definition{
        .nb_suppl = {0, 0, 0},
        .first_final = 1,
        .objects = {
            {.construction = &classe_milieu, .parents = {1, 2}, .nb_values = 1},
            {.final = true, .construction = &classe_milieu, .parents = {4, 3}, .nb_values = 1}}};
    macro->methods = {std::make_shared<construct_method>(
        construct_method{.types = {TYPE_POINT, TYPE_POINT, TYPE_POINT},
                         .definition = std::make_shared<macro_def>(definition)})};
    ajoute_construction(macro);
    for (auto [x, y] : {TMPOINT{20, 20}, {60, 20}, {40, 60}, {140, 20}}) point(x, y);
    take(macro.get());
    held = MOD_OPTION;
    click(20, 20);
    click(60, 20);
    object* made = click(40, 60);
    EXPECT_EQ(made->values[0].h, 40);
    held = 0;
    made = click(140, 20);  // then come the first two points of before
    EXPECT_EQ(made->values[0].h, 70);
    EXPECT_EQ(made->values[0].v, 20);
    supprime_construction(macro.get());
}

struct Redefinition : UserTest {
    object* s = segment(100, 100, 200, 100);
    object* t = make(classe_segment, {s->parents[1], point(200, 200)});
    object* circle = make(classe_cercle, {point(300, 200), point(340, 200)}, 1);
};

TEST_F(Redefinition, APointMovesOntoACircleAndIsFreeAgain) {
    object* old = t->parents[0];
    add_text_to_obj(old);
    old->text()->text = "B";
    old->settings.Color = 0x112233;
    make(classe_segment, {old, s->parents[0]});
    take(&classe_redef);
    item = classe_ptsur.name;
    click(200, 100);
    click(300, 160);
    object* made = t->parents[0];
    EXPECT_EQ(made->construction, &classe_ptsur);
    EXPECT_EQ(made->parents[0], circle);
    EXPECT_EQ(made->text()->text, "B");
    EXPECT_EQ(made->settings.Color, 0x112233u);
    EXPECT_EQ(build.default_const, &classe_redef);
    EXPECT_TRUE(choice.with_construct_choice);

    item = classe_point.name;
    click(300, 160);
    EXPECT_EQ(t->parents[0]->construction, &classe_point);
    EXPECT_EQ(t->parents[0]->text()->text, "B");
    move(t->parents[0], 20, 20);
    EXPECT_EQ(t->values[0].h, 20);
}

TEST_F(Redefinition, ReachesWhatMacrosMade) {
    object* start = point(20, 20);
    object* u = make(classe_vecteur, {start, point(60, 20)});
    object* v = make(classe_vecteur, {start, point(20, 60)});
    figure->constituents = {{u}, {v}, {point(100, 20)}};
    build.default_const = &classe_sum2vect;
    ASSERT_TRUE(executer_macro(0, false));
    object* sum = figure->last;
    ASSERT_EQ(sum->parents[1]->values[0].h, 140);

    make(classe_vecteur, {point(200, 20), point(220, 20)});
    take(&classe_redef);
    item = identify_str;
    click(40, 20);
    click(210, 20);
    EXPECT_EQ(sum->parents[1]->values[0].h, 120) << "the sum of other vectors";
    item = classe_point.name;
    click(120, 60);
    EXPECT_EQ(sum->parents[1]->construction, &classe_point);
    EXPECT_FALSE(sum->macro_application) << "a file would build the sum again";
    EXPECT_EQ(v->parents[0]->children.size(), 1u) << "its steps are gone";
}

TEST_F(Redefinition, APointBecomesTheNearestCrossing) {
    segment(220, 200, 380, 200);
    for (int x : {350, 250}) {
        object* end = make(classe_segment, {point(x, 230), t->parents[1]});
        take(&classe_redef);
        item = classe_intersection.name;
        click(x, 230);
        EXPECT_FALSE(on_fly_switch_to_pointer());  // a drag would end it
        click(300, 160);
        click(370, 200);
        EXPECT_EQ(end->parents[0]->values[0].h, x > 300 ? 340 : 260);
    }
    // Given up after the menu, it leaves both crossings to the next tool.
    click(200, 200);
    choice.stack_de_construction.clear();
    take(&classe_intersection);
    EXPECT_FALSE(matching.only_closest_intersection_pt);
}

TEST_F(Redefinition, NothingMayDependOnItself) {
    object* old = s->parents[0];
    const auto count = figure->count;
    take(&classe_redef);
    item = classe_ptsur.name;
    click(100, 100);
    click(150, 100);  // on the segment that ends there
    ASSERT_EQ(messages.size(), 1u);
    EXPECT_EQ(s->parents[0], old);
    EXPECT_EQ(figure->count, count);
    EXPECT_TRUE(choice.stack_de_construction.empty());
}

// Else the next point clicked would take the old one's place.
TEST_F(Redefinition, AMenuLeftWithoutAChoiceEndsIt) {
    segment(290, 250, 310, 150);
    const auto count = figure->count;
    take(&classe_redef);
    item = classe_ptsur.name;
    click(100, 100);
    line = -1;
    click(308, 160);
    item = "";
    click(200, 200);
    EXPECT_EQ(figure->count, count);
    EXPECT_EQ(s->parents[0]->values[0].h, 100);
}

// The two segments then join the same points, and become one as well.
TEST_F(Redefinition, PointsBecomeOne) {
    const auto count = figure->count;
    take(&classe_redef);
    item = identify_str;
    click(200, 200);
    click(100, 100);
    EXPECT_EQ(figure->count, count - 2);
    EXPECT_EQ(s->parents[0]->children, std::vector<object*>{s});
}

}  // namespace
}  // namespace tirva
