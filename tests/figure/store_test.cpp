// Cells, numbers, deletion, order and copies.
#include "support/figure_fixture.h"

#include "editing/copies.h"
#include "editing/deletion.h"
#include "editing/pointer_state.h"
#include "figure/dependence.h"
#include "figure/object_type.h"
#include "figure/reading.h"
#include "texts/records.h"

#include <algorithm>

namespace tirva {
namespace {

struct Store : FigureTest {
    // Parents before children, numbers in order, and children lists that agree with the parents.
    void expect_sound() {
        std::uint32_t index = 0;
        object* prev = nullptr;
        for (object* o = figure->first; o; prev = o, o = o->next) {
            EXPECT_EQ(o->index, ++index);
            EXPECT_EQ(o->prev, prev);
            EXPECT_EQ(ind2ptr(index), o);
            for (object* parent : o->parents) {
                EXPECT_LT(parent->index, o->index);
                EXPECT_EQ(std::count(parent->children.begin(), parent->children.end(), o),
                          std::count(o->parents.begin(), o->parents.end(), parent));
            }
            for (object* child : o->children) EXPECT_EQ(ind2ptr(child->index), child);
        }
        EXPECT_EQ(index, figure->count);
        EXPECT_EQ(figure->last, prev);
    }
};

TEST_F(Store, ReusesCellsAndGivesBackEmptyBlocks) {
    std::vector<object*> points;
    for (int i = 0; i < 28; ++i) points.push_back(point(i, 0));
    EXPECT_EQ(figure->blocks.size(), 3u);
    for (int i = 8; i < 18; ++i) supp_select_object(points[std::size_t(i)]);
    EXPECT_EQ(figure->blocks.size(), 2u);
    expect_sound();
    for (int i = 0; i < 10; ++i) point(0, i);
    EXPECT_EQ(figure->blocks.size(), 3u);
    expect_sound();
}

TEST_F(Store, FindsObjectsByTheNumbersOfAFile) {
    object *a = point(0, 0), *b = point(1, 0);
    reading.en_lecture = true;
    set_index(a, 4);
    set_index(b, 4000000000);
    init_indice();
    EXPECT_EQ(ind2ptr(4), a);
    EXPECT_EQ(b->index, 4000000000);
    reading.en_lecture = false;
    init_indice();
    expect_sound();
}

TEST_F(Store, DeletesTheSelectionButNothingPinnedOrNeededByIt) {
    object *a = point(0, 0), *b = point(100, 0), *c = point(0, 100), *d = point(9, 9);
    object* ab = make(classe_segment, {a, b});
    ab->settings.sticky = 1;
    figure->own_selection = {{figure->first}, {figure->axes}, {a}, {c}};
    figure->initial_objects = {{c}, {d}};
    pointer.lequel = {{c}};
    supp_select_object();
    EXPECT_EQ(figure->count, 6u - 1 + 1);
    EXPECT_TRUE(figure->own_selection.empty());
    ASSERT_EQ(figure->initial_objects.size(), 1u);
    EXPECT_EQ(figure->initial_objects[0].obj, d);
    EXPECT_TRUE(figure->modified);
    expect_sound();
}

TEST_F(Store, HiddenStepsGoWithTheLastObjectThatNeedsThem) {
    object *a = point(0, 0), *b = point(100, 0);
    object* line = make(classe_mediatrice, {a, b});
    object* middle = make(classe_milieu, {a, b});
    object* across = make(classe_perpendiculaire, {middle, line});
    object* along = make(classe_parallele, {middle, line});
    line->final_number = middle->final_number = 0;
    supp_select_object(across);
    EXPECT_EQ(figure->count, 7u);
    supp_select_object(along);
    EXPECT_EQ(figure->count, 4u) << "the midpoint and the bisector served nothing else";
    expect_sound();
}

TEST_F(Store, TextsAndTheNumbersTheyShow) {
    auto make_idle = [&](construct_class& construction) {
        build.default_const = &construction;
        return construct_object({.compute = false, .always_new = true});
    };
    for (bool delete_text : {true, false}) {
        object *number = make_idle(classe_nombre), *text = make_idle(classe_text);
        number->text()->text = "5";
        new_insert_object(number, text->included);
        add_parent(text, number);
        text->text()->text = "x = $1$";
        supp_select_object(delete_text ? text : number);
        if (delete_text) {
            EXPECT_EQ(figure->count, 2u) << "its number goes with it";
        } else {
            EXPECT_EQ(figure->count, 3u);
            EXPECT_TRUE(figure->last->included.empty());
            EXPECT_TRUE(figure->last->parents.empty());
        }
    }
}

TEST_F(Store, AnotherAxesObjectTakesThePlaceOfADeletedOne) {
    object *a = point(0, 0), *b = point(38, 0), *c = point(0, 38);
    object* own = figure->axes;
    object* axes = make(classe_axe, {a, b, c}, 1);
    EXPECT_EQ(figure->axes, own);
    supp_select_object(own);
    EXPECT_EQ(figure->axes, axes);
    supp_select_object(axes);
    EXPECT_EQ(figure->axes, nullptr);
}

TEST_F(Store, PutsObjectsBehindWhatTheyNeed) {
    object *a = point(0, 0), *b = point(100, 0);
    object* ab = make(classe_segment, {a, b});
    object* middle = make(classe_milieu, {a, b});
    object* late = point(50, 50);
    update_constits_pos(late, figure->first, a);
    EXPECT_TRUE(sort_object_of_tobject());
    expect_sound();
    EXPECT_EQ(late->next, ab);
    EXPECT_EQ(ab->next, middle);

    set_parents(late, {middle});
    EXPECT_FALSE(sort_object_of_tobject()) << "they need each other";
    set_parents(late, {});
    EXPECT_EQ(figure->last, middle);
    expect_sound();
}

TEST_F(Store, KnowsWhatDependsOnWhat) {
    object *a = point(0, 0), *b = point(100, 0);
    object* ab = make(classe_segment, {a, b});
    object* length = make(classe_length, {ab}, LENGTH_OF_OBJECT);
    object* first = make(classe_text, {});
    object* second = make(classe_text, {});
    object* driven = point(50, 50);
    object* result = point(60, 60);
    new_insert_object(length, first->included);
    new_insert_object(first, second->included);
    driven->param_color = {length, nullptr, nullptr};
    result->macro_application = std::make_shared<infomacro>();
    result->macro_application->initial_objects = {ab};
    for (object* dependent : {a, ab, length, first, second, result})
        EXPECT_TRUE(depends_on(dependent, a)) << dependent->index;
    for (object* free : {b, driven, figure->first}) EXPECT_FALSE(depends_on(free, a));

    new_insert_object(second, first->included);  // as a damaged file may have it
    EXPECT_TRUE(depends_on(first, second));
}

TEST_F(Store, KeepsTheObjectsOfAMacroTogetherAndInOrder) {
    object *a = point(0, 0), *b = point(100, 0);
    object *one = make(classe_symetrique, {a, b}), *two = make(classe_symetrique, {b, a});
    one->macro_application = two->macro_application = std::make_shared<infomacro>();
    object* text = make(classe_text, {});
    object* late = point(50, 50);
    new_insert_object(one, text->included);
    set_parent(two, 0, late);
    EXPECT_TRUE(sort_object_of_tobject());
    expect_sound();
    EXPECT_EQ(late->next, one);
    EXPECT_EQ(one->next, two);
    EXPECT_EQ(two->next, text);
}

TEST_F(Store, StepsOfAMacroStayWhileSomethingShowsThem) {
    for (const bool colour : {false, true}) {
        object *a = point(0, 0), *b = point(100, 0), *other = point(50, 50);
        object* step = make(classe_length, {a, b});
        step->final_number = 0;
        object* result = make(classe_calculate, {step});
        object* text = make(classe_text, {});
        text->texts = {tenew(0, 0, 40, 20, "x $1$")};
        if (colour)
            other->param_color = {step, nullptr, nullptr};
        else
            new_insert_object(step, text->included);
        const auto shown = [&] {
            return colour ? other->param_color->red : text->included[0].object;
        };
        supp_select_object(result);
        EXPECT_EQ(shown(), step);
        EXPECT_EQ(ind2ptr(step->index), step);
        supp_select_object(colour ? other : text);
        nettoie_val_tobjet();
        construct_axe_invisible();
    }
}

TEST_F(Store, CopiesAFigureAndTakesItBack) {
    object *a = point(0, 0), *b = point(100, 0);
    object* ab = make(classe_segment, {a, b});
    ab->param_color = param_color{.red = b};
    ab->macro_application = a->macro_application = std::make_shared<infomacro>();
    ab->macro_application->initial_objects = {b};
    figure->own_selection = {{ab, 7}};
    const construct_method* macro = classe_compas.methods[0].get();
    figure->method_slots[macro] = {{}, {b}};
    figure->undo_copy = duplicate_struct(nullptr, 0);

    supp_select_object(a);
    ASSERT_EQ(figure->count, 3u);
    exchange_with_undo_copy(*figure);
    expect_sound();
    ASSERT_EQ(figure->count, 5u);
    EXPECT_EQ(figure->axes, ind2ptr(2));
    object* copy = ind2ptr(5);
    EXPECT_EQ(copy->parents, (std::vector<object*>{ind2ptr(3), ind2ptr(4)}));
    EXPECT_EQ(copy->param_color->red, ind2ptr(4));
    EXPECT_EQ(copy->macro_application, ind2ptr(3)->macro_application);
    EXPECT_EQ(copy->macro_application->initial_objects[0], ind2ptr(4));
    EXPECT_EQ(figure->own_selection[0].obj, copy);
    EXPECT_EQ(figure->own_selection[0].part, 7);
    EXPECT_EQ(figure->method_slots[macro][1].obj, ind2ptr(4)) << "what macros take by themselves";

    exchange_with_undo_copy(*figure);
    EXPECT_EQ(figure->count, 3u);
    expect_sound();
    dispos_duplicata();
    figure->undo_copy = duplicate_struct(std::move(figure->undo_copy), 2);
    EXPECT_EQ(figure->undo_copy->count, 2u);
}

}  // namespace
}  // namespace tirva
