// Building an object, or finding it built already.
#include "support/figure_fixture.h"

#include "editing/deletion.h"
#include "figure/codes.h"
#include "figure/object_type.h"

namespace tirva {
namespace {

struct Constructor : FigureTest {};

TEST_F(Constructor, BuildsAFigureAndFindsWhatIsThere) {
    object* axes = figure->axes;
    EXPECT_EQ(figure->count, 2u);
    EXPECT_EQ(axes->index, 2u);
    EXPECT_FALSE(axes->settings.visible);
    EXPECT_EQ(axes->values[1].h, 38);
    EXPECT_EQ(axes->values[2].v, -38);

    object *a = point(100, 0), *b = point(0, 100);
    object* ab = make(classe_segment, {a, b});
    object* middle = make(classe_milieu, {a, b});
    EXPECT_EQ(middle->values[0].h, 50);
    EXPECT_EQ(middle->values[0].v, 50);
    EXPECT_EQ(figure->count, 6u);

    EXPECT_EQ(make(classe_segment, {b, a}), ab);
    EXPECT_FALSE(created);
    EXPECT_EQ(make(classe_milieu, {ab}, 1), middle);
    EXPECT_EQ(figure->count, 6u);
    object* vector = make(classe_vecteur, {a, b});
    EXPECT_NE(make(classe_vecteur, {b, a}), vector);
    EXPECT_TRUE(created);

    move(a, 200, 0);
    EXPECT_EQ(middle->values[0].h, 100);

    supp_select_object(a);
    EXPECT_EQ(figure->count, 3u);
    EXPECT_EQ(ind2ptr(3), b);
    EXPECT_EQ(ind2ptr(4), nullptr);
    EXPECT_FALSE(has_child(b));
}

TEST_F(Constructor, TellsIdenticalConstructionsApart) {
    object *a = point(0, 0), *b = point(100, 0), *c = point(100, 100), *d = point(0, 100);
    build.nb_needed_val = 5;
    object* square = make(classe_polygone, {a, b, c, d});
    object* ab = make(classe_segment, {a, b});
    object* vector = make(classe_vecteur, {a, b});
    object* middle = make(classe_milieu, {a, b});
    object* axis = make(classe_mediatrice, {b, c});
    object* parallel = make(classe_parallele, {{a}, {square, 1}});
    object* e = point(50, 130);
    object* conic = make(classe_conic, {a, b, c, d, e});

    const struct {
        const char* what;
        construct_class& construction;
        dyn_array_object parents;
        short method;
        object* existing;
    } cases[] = {
        {"a polygon begun elsewhere", classe_polygone, {{b}, {c}, {d}, {a}}, 0, square},
        {"a polygon the other way round", classe_polygone, {{a}, {d}, {c}, {b}}, 0, nullptr},
        {"the midpoint of a side", classe_milieu, {{square, 0}}, 1, middle},
        {"the midpoint of another side", classe_milieu, {{square, 2}}, 1, nullptr},
        {"the bisector of a side", classe_mediatrice, {{square, 1}}, 1, axis},
        {"parallel to the same side", classe_parallele, {{a}, {square, 1}}, 0, parallel},
        {"parallel to another side", classe_parallele, {{a}, {square, 2}}, 0, nullptr},
        {"a conic through the same points", classe_conic, {{a}, {b}, {c}, {d}, {e}}, 0, conic},
        {"parents in the wrong order", classe_parallele, {{square, 1}, {a}}, 0, parallel},
        {"the start moved by a vector", classe_translation, {{a}, {vector}}, 0, b},
        {"the end moved by a vector", classe_translation, {{b}, {vector}}, 0, nullptr},
        {"an end reflected in its segment", classe_symetriquedr, {{b}, {ab}}, 0, b},
        {"a vertex reflected in a far side", classe_symetriquedr, {{a}, {square, 1}}, 0, nullptr},
        {"a centre turned around itself", classe_symetrique, {{c}, {c}}, 0, c},
        {"a centre between two others", classe_dilatation, {{c}, {a}, {c}, {b}}, 1, c},
        {"what a similitude moves", classe_dilatation, {{a}, {a}, {c}, {b}}, 1, nullptr},
    };
    for (auto& [what, construction, parents, method, existing] : cases) {
        object* made = make(construction, parents, method);
        EXPECT_EQ(created, !existing) << what;
        if (existing) {
            EXPECT_EQ(made, existing) << what;
        }
    }
}

TEST_F(Constructor, AHiddenStepIsNeverAnsweredAndAHiddenObjectShowsAgain) {
    object *a = point(0, 0), *b = point(100, 0);
    object* ab = make(classe_segment, {a, b});
    ab->final_number = 0;
    object* shown = make(classe_segment, {a, b});
    EXPECT_NE(shown, ab);
    EXPECT_EQ(make(classe_segment, {a, b}), shown) << "the step is older";
    supp_select_object(ab);
    shown->settings.visible = 0;
    EXPECT_EQ(make(classe_segment, {b, a}), shown);
    EXPECT_TRUE(shown->settings.visible);
}

TEST_F(Constructor, AButtonShowsTheSpringThatReplacesAnother) {
    object* a = point(0, 0);
    object* button = make(classe_button, {});
    button->button_objects = {make(classe_spring, {a})};
    object* other = make(classe_spring, {a});
    EXPECT_EQ(button->button_objects, std::vector{other});
}

TEST_F(Constructor, AMissingParentLeavesTheObjectUndefined) {
    object *a = point(0, 0), *b = point(100, 0);
    object* line = make(classe_droite, {a, b}, 1);
    object* parallel = make(classe_parallele, {line});
    ASSERT_EQ(parallel->parents, (std::vector<object*>{nullptr, line}));
    EXPECT_TRUE(parallel->flags & FLAG_UNDEFINED);
    object* onward = make(classe_parallele, {a, parallel});
    EXPECT_TRUE(onward->flags & FLAG_UNDEFINED);
}

}  // namespace
}  // namespace tirva
