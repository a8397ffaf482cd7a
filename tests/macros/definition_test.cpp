// Macros build again what they were defined from.
#include "macros/definition.h"

#include "base/files.h"
#include "base/screen.h"
#include "editing/applications.h"
#include "editing/intersection_sets.h"
#include "editing/pointer_state.h"
#include "figure/labels.h"
#include "figure/macro.h"
#include "figure/object_type.h"
#include "files/copied_objects.h"
#include "files/figure_files.h"
#include "files/menu_files.h"
#include "files/recognition.h"
#include "kinds/line_crossings.h"
#include "macros/execution.h"
#include "measures/formulas.h"
#include "measures/state.h"
#include "platform/alerts.h"
#include "platform/state.h"
#include "platform/system.h"
#include "support/figure_fixture.h"
#include "texts/drawing.h"
#include "texts/naming.h"
#include "texts/state.h"
#include "toolbox/menus.h"
#include "toolbox/state.h"
#include "tools/included_numbers.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace tirva {
namespace {

struct Macros : FigureTest {
    // Marks objects and defines a macro named "Half".
    construct_class* define(std::initializer_list<object*> initial,
                            std::initializer_list<object*> final) {
        for (object* obj : initial) figure->initial_objects.push_back({obj});
        for (object* obj : final) figure->final_objects.push_back({obj});
        construct_class* macro = define_macro([](construct_class& named) {
            named.name = "Half";
            named.short_name = "H";
            return macro_naming::named;
        });
        figure->initial_objects.clear();
        figure->final_objects.clear();
        return macro;
    }
    object* apply(construct_class* macro, std::initializer_list<object*> initial, int method = 0) {
        build.default_const = macro;
        for (object* obj : initial) figure->constituents.push_back({obj});
        return executer_macro(method, true);
    }
};

TEST_F(Macros, BuildsAgainWhatItWasDefinedFrom) {
    object *a = point(0, 0), *b = point(100, 0);
    object* half = make(classe_milieu, {a, b});
    object* circle = make(classe_cercle, {half, a}, 1);
    object* crossing = make(classe_perpendiculaire, {half, make(classe_segment, {a, b})});
    construct_class* macro = define({a, b}, {circle, crossing});
    ASSERT_TRUE(macro);

    object *c = point(0, 200), *d = point(0, 300);
    object* made = apply(macro, {c, d});
    ASSERT_TRUE(made);
    EXPECT_EQ(made->type->number, TYPE_CIRCLE);
    EXPECT_EQ(made->values[0].v, 250);
    EXPECT_EQ(made->type_text, "H");
    const auto count = figure->count;
    EXPECT_EQ(apply(macro, {c, d}), made) << "nothing is built twice";
    EXPECT_EQ(figure->count, count);
    move(d, 0, 400);
    EXPECT_EQ(made->values[0].v, 300);

    // The figure carries its macro along.
    std::string text = mise_a_plat_figure();
    supprime_construction(macro);
    EXPECT_TRUE(read_figure_from_file(text, ""));
    EXPECT_EQ(mise_a_plat_figure(), text);
}

TEST_F(Macros, ShowThePointsOfAResultButNotWhatItStandsOn) {
    object *a = point(0, 0), *b = point(100, 0), *half = make(classe_milieu, {a, b});
    object* upright = make(classe_perpendiculaire, {a, make(classe_droite, {a, b}, 1)});
    construct_class* macro = define({a, b}, {upright, make(classe_segment, {a, half})});
    const object* made = apply(macro, {point(0, 200), point(90, 200)});
    EXPECT_FALSE(made->parents[1]->final_number);
    EXPECT_TRUE(figure->last->parents[1]->final_number);
}

TEST_F(Macros, NeedThePointsThatALineWasDrawnThrough) {
    object *a = point(0, 0), *b = point(100, 0), *line = make(classe_droite, {a, b}, 1);
    construct_class* macro = define({line}, {make(classe_milieu, {a, b})});
    object* segment = make(classe_segment, {point(0, 200), point(90, 200)});
    for (object* other : {make(classe_perpendiculaire, {a, segment}), make(classe_droite, {a}),
                          make(classe_mediatrice, dyn_array_object{{segment}})}) {
        SCOPED_TRACE(other->index);
        const auto count = figure->count;
        EXPECT_FALSE(apply(macro, {other}));
        EXPECT_EQ(figure->count, count);
        // A stored figure may have it, and what follows counts on its steps.
        build.default_const = macro;
        figure->constituents = {{other}};
        executer_macro(0, false);
        EXPECT_NE(mise_a_plat_figure(), "");
        EXPECT_FALSE(apply(macro, {other})) << "what the file made isn't the answer";
    }
}

// The point in the middle of an arc: it stays there while the arc is bent over, when the macro is
// applied again as its figure is read, as a point of its own, and in a copy.
TEST_F(Macros, CrossAnArcWhicheverWayItBulges) {
    object *a = point(-100, 0), *b = point(100, 0),
           *arc = make(classe_arc, {a, point(-50, -80), b}),
           *line = make(classe_mediatrice, {a, b});
    inter_info found;
    cross(line, arc, nullptr, INTER_ALL, &found);
    ASSERT_EQ(found.num.size(), 1u);
    object* middle = point_at_crossing(line, arc, found.val[0], found.num[0]);
    construct_class* macro = define({arc}, {middle});
    object *bend = point(-50, 380), *start = point(-100, 300), *end = point(100, 300);
    object* given = make(classe_arc, {start, bend, end});
    const object* made = apply(macro, {given});
    ASSERT_TRUE(made);
    const auto lies_at = [&](const object* obj, double height) {
        return !(obj->flags & FLAG_UNDEFINED) && std::abs(obj->values[0].h) < 1e-6 &&
               std::abs(obj->values[0].v - height) < 1;
    };
    const double depth = made->values[0].v - 300;
    EXPECT_GT(depth, 80);
    for (int side : {1, -1, 1}) {
        move(bend, -50, 300 + side * 80);
        EXPECT_TRUE(lies_at(made, 300 + side * depth)) << side;
    }
    const std::string text = mise_a_plat_figure();
    build.info->selection->push_back({given});
    build.info->selection->push_back({build.info->last});
    const std::string records = selection_to_records();
    take_all_apart();
    compute();
    EXPECT_TRUE(lies_at(made, 300 + depth));

    figure = std::make_unique<tirva_win_info>();
    build.info = figure.get();
    ASSERT_TRUE(read_figure_from_file(text, ""));
    EXPECT_TRUE(lies_at(figure->last, 300 + depth));
    ASSERT_TRUE(paste_records(records, 0));
    EXPECT_TRUE(lies_at(figure->last, 300 + depth));
}

// Each object of a figure in turn becomes a macro of the free points before it, and is built again
// on twins of these.
struct MacrosOfFigures : Macros, testing::WithParamInterface<const char*> {
    bool open(const std::string& text) {
        figure = std::make_unique<tirva_win_info>();
        build.info = figure.get();
        return read_figure_from_file(text, "");
    }

    // Null when more than points settle it. A click on a measure means the number in its text.
    object* twin_of(object* model) {
        for (object* obj = figure->first; obj != model; obj = obj->next)
            if (obj->construction == &classe_point && !is_built_in(obj))
                figure->initial_objects.push_back({obj});
        for (const insert_object& shown : model->included)
            figure->final_objects.push_back({model, std::uint16_t(PART_TEXT + shown.number)});
        if (model->included.empty()) figure->final_objects = {{model}};
        dyn_array_object twins = figure->initial_objects;
        construct_class* macro = define({}, {});
        if (!macro) return nullptr;
        for (picked& twin : twins) twin.obj = point(twin.obj->values[0].h, twin.obj->values[0].v);
        figure->constituents = twins;
        return apply(macro, {});
    }
    // Its parents don't say where it is or how large.
    static bool is_free(const macro_object& step) {
        const construct_class* c = step.construction;
        return c == &classe_ptsur || c == &classe_angle ||
               (c == &classe_cercle && step.method == FROM_ONE_POINT);
    }
};

TEST_P(MacrosOfFigures, BuildWhatTheFigureHasAndAreReadAgain) {
    const std::string original =
        read_file(PROJECT_DIR "/examples/" + std::string(GetParam())).value();
    int built = 0;
    for (std::uint32_t index = 3; open(original) && index <= figure->count; index++) {
        SCOPED_TRACE(index);
        object* model = ind2ptr(index);
        if (model->parents.empty() || model->display_flags & DISPLAY_IN_TEXT ||
            model->construction == &classe_intersection)
            continue;
        object* twin = twin_of(model);
        if (!twin) continue;
        built++;
        EXPECT_TRUE(twin->final_number) << "it is seen";
        ASSERT_EQ(twin->construction, model->construction);
        const construct_class* macro = macro_named("Half");
        if (std::ranges::none_of(macro->methods[0]->definition->objects, is_free)) {
            if (of_text_type(model))
                EXPECT_EQ(build_object_name(twin), build_object_name(model));
            else
                EXPECT_NEAR(twin->values[0].h, model->values[0].h, 1e-6);
        }

        const std::string text = mise_a_plat_figure();
        supprime_construction(macro);
        EXPECT_TRUE(open(text));
        EXPECT_EQ(mise_a_plat_figure(), text);
        supprime_construction(macro_named("Half"));
    }
    EXPECT_GT(built, 6);
}

INSTANTIATE_TEST_SUITE_P(Examples, MacrosOfFigures,
                         testing::Values("triangle.fig", "euler.fig", "simson.fig", "conic.fig",
                                         "cardioid.fig", "stars.fig"));

// A figure that brings its macros along finds them there, also when another one took their name.
TEST_F(Macros, AreKnownAgain) {
    lang.pt_decimal = ',';
    object *a = point(0, 0), *b = point(100, 0), *c = point(50, 50);
    object* triangle = make(classe_triangle, {a, b, c});
    object* half = make(classe_milieu, dyn_array_object{{triangle, 1}}, 1);
    object* side = make(classe_segment, {half, a});
    build.nb_needed_val = 7;
    object* vertices = make(classe_polyreg, {half, a}, 0);
    calc.formule_str = "1,5*a";
    object* number = make(classe_calculate, {make(classe_length, {side})});
    compile_formula(number, "1,5*a");
    construct_class* macro = define({a, b, c}, {side, vertices, number});
    ASSERT_TRUE(macro);
    ASSERT_TRUE(apply(macro, {point(0, 200), point(10, 300), point(90, 200)}));
    const std::string text = mise_a_plat_figure();

    const std::size_t known = build.Tclasse.size();
    EXPECT_TRUE(read_figure_from_file(text, ""));
    EXPECT_EQ(build.Tclasse.size(), known);
    macro->methods[0]->definition->first_final = 1;  // another one by now
    for (int i = 0; i < 2; i++) {
        EXPECT_TRUE(read_figure_from_file(text, ""));
        EXPECT_EQ(build.Tclasse.size(), known + 1);
    }
    lang.pt_decimal = '.';
}

TEST_F(Macros, AnOrientedAngleIsPositiveAnticlockwise) {
    const object* text = apply(&classe_Angle_oriente, {point(10, 0), point(0, 0), point(5, -10)});
    ASSERT_TRUE(text);
    EXPECT_GT(text->included[0].object->values[0].info.rayon, 0);
}

TEST_F(Macros, KeepTheirWordsInFiles) {
    init_operations();
    load_menu();
    static const std::string help = "Hélp \"α\"\r\nFigure description:\r\n$1$";
    object *a = point(0, 0), *b = point(100, 0);
    figure->initial_objects = {{a}, {b}};
    figure->final_objects = {{make(classe_milieu, {a, b})}};
    construct_class* macro = define_macro([](construct_class& named) {
        named.name = "Half, or so";
        named.short_name = "é,1";
        named.help_text = help;
        return macro_naming::named;
    });
    ASSERT_TRUE(macro);
    const std::string text = mise_a_plat_situation();
    supprime_construction(macro);
    ASSERT_TRUE(read_situation_fromStr(text, ""));
    const construct_class& read = *build.Tclasse.back();
    EXPECT_EQ(read.name, "Half, or so");
    EXPECT_EQ(read.short_name, "é 1") << "a comma would end the other name";
    EXPECT_EQ(read.help_text, help);
}

// A menus file brings the macro it means, though another one has that name here.
TEST_F(Macros, MenusOfferTheirOwn) {
    init_operations();
    load_menu();
    object *a = point(0, 0), *b = point(100, 0);
    object* half = make(classe_milieu, {a, b});
    construct_class* macro = define({a, b}, {half, make(classe_segment, {half, a})});
    const std::string file = mise_a_plat_menu(true), text = file.substr(file.find("Used macro"));
    macro->methods[0]->definition->first_final = 1;
    bars.menu_password = "of other menus";
    ASSERT_TRUE(read_menu_fromStr(text));
    EXPECT_EQ(find_menu_index(134)->items.back().construction->name, "Half #1");
    EXPECT_EQ(bars.menu_password, "");

    EXPECT_FALSE(read_menu_fromStr("No such tool\r\n"));
    EXPECT_EQ(find_menu_index(134)->items.size(), 5u);
}

TEST_F(Macros, ComeBackFromTheTrashWhenTheyLearnMore) {
    init_operations();
    load_menu();
    object *a = point(0, 0), *b = point(100, 0), *half = make(classe_milieu, {a, b});
    construct_class* macro = define({a, b}, {half});
    remove_class_from_menus(macro);
    bars.trash_menu->items.push_back({.construction = macro});
    EXPECT_EQ(define({make(classe_segment, {a, b})}, {half}), macro);
    EXPECT_EQ(macro->methods.size(), 2u);
    EXPECT_TRUE(search_corresponding_ID({.construction = macro}));
    remove_macro_in_trash();
    EXPECT_EQ(macro_named("Half"), macro);
}

TEST_F(Macros, ResultingTextsStandBelowEachOther) {
    object *a = point(0, 0), *b = point(100, 0), *c = point(50, 60);
    object* length = make(classe_length, {make(classe_segment, {a, b})});
    object* row = make(classe_alignement, {a, b, c});
    object* apart = make(classe_equidistant, {a, b, c});
    construct_class* macro = define({a, b, c}, {length, row, apart});
    ASSERT_TRUE(macro);
    textedit.text_top = 100;
    textedit.text_bottom = 120;
    pointer.position_mouse = {300, 300};  // where the length goes
    ASSERT_TRUE(apply(macro, {point(0, 200), point(90, 200), point(10, 300)}));
    const object* last = figure->last;
    EXPECT_EQ(last->texts[0].pos.v, 335);
    EXPECT_EQ(last->prev->texts[0].pos.v, 315);
}

TEST_F(Macros, ResultingNumbersLieOnNoOtherText) {
    object *a = point(0, 0), *b = point(100, 0), *c = point(50, 60);
    object* length = make(classe_length, {make(classe_segment, {a, b})});
    object* distance = make(classe_length, {a, c}, 1);
    object* once = make(classe_calculate, {length});
    object* twice = make(classe_calculate, {distance});
    object* row = make(classe_alignement, {a, b, c});
    construct_class* macro = define({a, b, c}, {length, distance, once, twice, row});
    ASSERT_TRUE(macro);
    pointer.position_mouse = {300, 300};
    frame_at_pointer(60, 20);
    const object* before = figure->last;
    ASSERT_TRUE(apply(macro, {point(0, 200), point(90, 200), point(10, 300)}));
    int results = 0, last = 285;
    for (const object* obj = before->next; obj; obj = obj->next) {
        if (!of_text_type(obj)) continue;
        EXPECT_GE(obj->text()->pos.v, last + 15) << obj->construction->name_us;
        last = obj->text()->pos.v;
        ++results;
    }
    EXPECT_EQ(results, 5);
}

TEST_F(Macros, LociOfLinesAreReadAgain) {
    object *a = point(0, 0), *b = point(100, 0);
    build.val_default[0] = {0, 100};
    object* driving = make(classe_ptsur, {make(classe_cercle, {a, b}, 1)}, 3);
    object* locus = make(classe_locus, {driving, make(classe_mediatrice, {driving, b})});
    locus->math_info.nb_pts(20);
    construct_class* macro = define({a, b}, {locus});
    ASSERT_TRUE(macro);
    ASSERT_TRUE(apply(macro, {point(0, 200), point(90, 200)}));
    const std::string text = mise_a_plat_figure();
    supprime_construction(macro);
    EXPECT_TRUE(read_figure_from_file(text, ""));
    EXPECT_EQ(mise_a_plat_figure(), text);
}

TEST_F(Macros, RefusesWhatInitialObjectsDontSettle) {
    object *a = point(0, 0), *b = point(100, 0), *c = point(50, 50);
    object* triangle = make(classe_triangle, {a, b, c});
    object* side = make(classe_segment, {a, b});
    EXPECT_FALSE(define({a, b}, {triangle}));  // c is free
    EXPECT_FALSE(define({a, b}, {a}));         // nothing to build
    EXPECT_FALSE(define({a, b}, {}));
    EXPECT_TRUE(define({side, c}, {triangle}));  // a segment brings its ends
}

// The user can mark what the message names, also what was typed. Regular polygons are out of reach.
TEST_F(Macros, SayWhatIsMissing) {
    lang.strings_table[286] = "also %1";
    lang.strings_table[930] = "no regular polygon";
    Toggle_CautionAlerts(false);
    const auto named = [](object* obj, const char* name) {
        add_text_to_obj(obj);
        obj->text()->text = name;
        return obj;
    };
    const auto told = [&](object* initial, object* final, std::string_view words) {
        EXPECT_FALSE(define({initial}, {final}));
        EXPECT_NE(alerts.delayed.find(words), std::string::npos) << alerts.delayed;
    };
    object *a = point(0, 0), *b = named(point(100, 0), "B"), *c = named(point(50, 50), "C");
    object* half = named(make(classe_milieu, {b, c}), "M");
    told(a, make(classe_segment, {a, b}), "B");
    told(a, make(classe_segment, {a, half}), "M");
    told(a, half, "B");  // nothing of it depends on the initial object
    object* nameless = make(classe_milieu, {point(0, 50), c});
    told(a, make(classe_segment, {a, nameless}), "_; C");  // what it is built from tells it apart

    build.nb_needed_val = 7;
    object* corner = make(classe_point_polyreg, {a, b}, POLYREG_CARRIER);
    told(a, make(classe_polyreg, {b, corner}), "no regular polygon");
    Toggle_CautionAlerts(true);
}

TEST_F(Macros, SidesOfPolygonsStandForSegments) {
    object *a = point(0, 0), *b = point(100, 0), *c = point(100, 60);
    object* half = make(classe_milieu, {make(classe_segment, {a, b})}, 1);
    construct_class* macro = define({half->parents[0]}, {half});
    object* triangle = make(classe_triangle, {a, b, c});
    build.default_const = macro;
    figure->constituents = {{triangle, 1}};
    object* made = executer_macro(0, true);
    ASSERT_TRUE(made);
    EXPECT_EQ(made->values[0].h, 100);
    EXPECT_EQ(made->values[0].v, 30);
}

TEST_F(Macros, PredefinedOnes) {
    object *a = point(0, 0), *b = point(30, 40), *c = point(200, 0), *d = point(200, 10);
    object* circle = apply(&classe_compas, {a, b, c});
    ASSERT_TRUE(circle);
    EXPECT_NEAR(circle->values[1].info.rayon, 50, 1e-9);
    object *v = make(classe_vecteur, {a, b}), *w = make(classe_vecteur, {c, d});
    object* sum = apply(&classe_sum2vect, {v, w, c});
    ASSERT_TRUE(sum);
    EXPECT_EQ(sum->values[1].h, 230);
    EXPECT_EQ(sum->values[1].v, 50);
}

}  // namespace
}  // namespace tirva
