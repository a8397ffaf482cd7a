#include "support/figure_fixture.h"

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

}  // namespace
}  // namespace tirva
