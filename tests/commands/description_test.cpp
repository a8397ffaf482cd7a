// The figure in words.
#include "editing/description.h"

#include "base/screen.h"
#include "base/strings.h"
#include "commands/description_commands.h"
#include "commands/replay.h"
#include "editing/selection.h"
#include "macros/definition.h"
#include "macros/execution.h"
#include "texts/records.h"
#include "texts/rtf.h"
#include "tools/user_fixture.h"

namespace tirva {
namespace {

struct Description : UserTest {
    object* named(object* obj, const std::string& name) {
        obj->texts = {tenew(0, 0, 20, 20, name)};
        return obj;
    }
    object* text(const std::string& words, std::initializer_list<object*> shown) {
        object* made = named(make(classe_text, {}), words);
        for (object* obj : shown) new_insert_object(obj, made->included);
        return made;
    }
    std::string table() {
        std::string all;
        for (const description_line& line : describe_figure(options).lines) {
            const auto [name, type] = prepare_textual_object(ind2ptr(line.index), options);
            all += name + "|" + type + "\n";
        }
        return all;
    }
    bool lists(const std::string& part) { return table().find(part) != std::string::npos; }
    void choose(const std::string& entry) {
        item = entry;
        rightButtonMenuForTextWindow(options, {});
    }

    // A circle through the first of two points; their midpoint is a step of the macro.
    construct_class* apply_macro() {
        object* centre = make(classe_milieu, {make(classe_milieu, {a, b}), b});
        figure->initial_objects = {{a}, {b}};
        figure->final_objects = {{make(classe_cercle, {centre, a}, 1)}};
        construct_class* macro = define_macro([](construct_class& made) {
            made.name = "Round";
            return macro_naming::named;
        });
        figure->constituents = {{named(point(0, 200), "C")}, {named(point(0, 300), "D")}};
        take(macro);
        executer_macro(0, true);
        take(nullptr);
        init_flag(FLAG_TRANSIENT);
        return macro;
    }
    std::optional<std::string> queuedAnswer() override {
        ++asked;
        return typed;
    }
    bool AddDataToPasteboard(const std::vector<flavour>& flavours) override {
        for (const auto& [type, bytes] : flavours) clipboard[type] = bytes;
        return true;
    }

    description_options options;
    object *a = named(point(0, 0), "A"), *b = named(point(76, 0), "B");
    int asked = 0;
    std::string typed;
    std::map<std::string, std::string> clipboard;
};

TEST_F(Description, SaysWhatEachObjectIsBuiltFrom) {
    named(make(classe_milieu, {a, b}), "M");
    object* length = make(classe_length, {named(make(classe_segment, {a, point(0, 38)}), "s\t1")});
    text("l = $1$\r\nlong", {length});
    EXPECT_EQ(table(),
              "A|Point\nB|Point\nM|Point (Midpoint): A, B\n|Point\ns 1|Segment: A, _\n"
              "l = 1.00 cm long|Text (Distance and Length): s 1\n");

    object* area = make(classe_aire, {make(classe_triangle, {a, b, point(0, 38)})});
    text("$1$ $2$", {length, area});
    EXPECT_TRUE(lists("\n1.00 cm|Number (Distance and Length): s 1\n")) << "no text stands for it";
    EXPECT_TRUE(lists("\n1.00 cm 1.00 cm²|Text\n")) << table();
}

// A formula is computed with one raised digit.
TEST_F(Description, RaisesDigitsAsTheFigureDoes) {
    text("x\\25", {});
    text("A\\12 b\\n \\2x", {});
    object* formula = make(classe_formule, {});
    formula->text()->text = "x\\25";
    EXPECT_TRUE(lists("\nx²⁵|Text\nA¹² b\\n \\2x|Text\nx²5|Expression\n")) << table();
    named(a, "a\\12");
    EXPECT_EQ(build_string_for_obj(make(classe_segment, {a, b})),
              "Segment a¹², B" + lastreplayobjstr);
}

TEST_F(Description, ListsWithoutADecimalComma) {
    object* length = make(classe_length, {make(classe_segment, {a, b})});
    object* other = make(classe_length, {make(classe_segment, {a, point(0, 38)})});
    make(classe_tabulate, {length, length, other, other});
    EXPECT_TRUE(lists("|Table: 2.00 cm, 1.00 cm\n")) << table();
    lang.strings_table[304] = "Résultat\u00A0:";
    lang.sep_coord = ';';
    EXPECT_TRUE(lists("|Table\u00A0: 2.00 cm; 1.00 cm\n")) << table();
}

TEST_F(Description, NamesTheCurvesOfACrossingAndTheEndsOfALocus) {
    named(make(classe_cercle, {a, b}, 1), "c");
    named(make(classe_droite, {point(0, 30), point(10, 30)}, 1), "d");
    take(&classe_point);
    object* crossing = named(click(70, 30), "X");
    object* runner = named(click(200, 30), "P");
    object* traced = named(make(classe_milieu, {make(classe_milieu, {runner, a}), b}), "Q");
    take(&classe_locus);
    click(int(traced->values[0].h), int(traced->values[0].v));
    click(200, 30);
    take(nullptr);
    EXPECT_TRUE(lists("X|Point (Intersection Point): d, c\n")) << table();
    EXPECT_TRUE(lists("|Locus: P, Q\n")) << table();
    crossing->flags |= FLAG_UNDEFINED;
    EXPECT_FALSE(lists("X|"));
}

TEST_F(Description, ShowsTheSelectionAndItsParents) {
    object* c = point(0, 50);
    object* middle = make(classe_milieu, {{make(classe_triangle, {a, b, c}), 1}}, 1);
    b->settings.visible = a->settings.visible = 0;
    choose("Show Hidden Objects");
    select_object(middle, PART_WHOLE, false);
    const auto [lines, selected] = describe_figure(options);
    std::vector<TMCOLOR> colours;
    for (const description_line& line : lines) colours.push_back(line.color);
    // Origin, axes, the vertices, the triangle, the midpoint of its second side.
    EXPECT_EQ(colours, (std::vector{GRISclair, GRISclair, GRISclair, ROUGE, ROUGE, NOIR, NOIR}));
    EXPECT_EQ(selected, 6);
    select_object(c, PART_WHOLE, true);
    EXPECT_EQ(describe_figure(options).selected, -1);
}

TEST_F(Description, StepsOfMacrosWantTheirPasswords) {
    const std::string sealed = "__sealed_entirely__", step = "Point (Midpoint): C, D";
    const struct {
        const char* name;
        std::string of_macro, of_figure, typed;
        int questions;
        bool shown;
    } cases[] = {
        {"none", "", "", "", 0, true},
        {"the macro's, once", "m", "", "m", 1, true},
        {"refused, once", "m", "", "x", 1, false},
        {"the figure's opens the macro", "f", "f", "f", 1, true},
        {"but not another", "m", "f", "f", 2, false},
        {"a wrong one for the figure", "", "f", "x", 2, false},
        {"sealed", "", sealed, sealed, 0, false},
    };
    construct_class* macro = apply_macro();
    EXPECT_TRUE(lists("|Circle (Round): _, C\n") && !lists(step)) << table();
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        macro->password = c.of_macro, macro->password_state = PASSWORD_NOT_ASKED;
        figure->password = c.of_figure, figure->password_given = false;
        typed = c.typed, asked = 0;
        for (int twice = 0; twice < 2; ++twice) {
            options = {};
            choose("Show Intermediate Objects");
            EXPECT_EQ(lists(step), c.shown);
            EXPECT_EQ(lists("(Round)"), !c.shown);
        }
        EXPECT_EQ(asked, c.questions);
    }
    options.intermediate_objects = true;  // as after Revert
    EXPECT_FALSE(lists(step));
}

TEST_F(Description, IsCopiedAsLinesOfTwoColumns) {
    named(b, "{β\\}");
    choose("Copy the Description");
    const std::string lines = "A\tPoint\r\n{β\\}\tPoint\r\n";
    EXPECT_EQ(clipboard["text/plain"], lines);
    EXPECT_EQ(rich_text_from_rtf(clipboard["text/rtf"]).text, lines);
}

}  // namespace
}  // namespace tirva
