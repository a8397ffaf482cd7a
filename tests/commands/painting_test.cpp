// Enlarging and reducing a figure.
#include "commands/painting.h"

#include "support/figure_fixture.h"

namespace tirva {

namespace {

struct Zoom : FigureTest {};

TEST_F(Zoom, ScalesWhatIsFreeAndNoMore) {
    object* a = point(100, -40);
    object* b = point(60, 20);
    object* segment = make(classe_segment, {a, b});
    build.val_default[0] = {80, -10};
    object* on_segment = make(classe_ptsur, {segment});
    object* middle = make(classe_milieu, {a, b});
    const valeur before = on_segment->values[0];
    double unit = figure->axes->values[1].h;

    zoom_figure(2, false);
    EXPECT_DOUBLE_EQ(a->values[0].h, 200);
    EXPECT_DOUBLE_EQ(middle->values[0].h, 160);
    EXPECT_DOUBLE_EQ(middle->values[0].v, -20);
    EXPECT_NEAR(on_segment->values[0].h, 2 * before.h, 1e-9);
    EXPECT_DOUBLE_EQ(figure->axes->values[1].h, unit);

    zoom_figure(1.03125, true);
    EXPECT_DOUBLE_EQ(figure->axes->values[1].h, unit * 1.03125);
    zoom_figure(32 / 33., true);
    EXPECT_NEAR(a->values[0].h, 200, 1e-9);
    EXPECT_NEAR(figure->axes->values[1].h, unit, 1e-9);
}

// A point on the axes keeps its coordinates.
TEST_F(Zoom, KeepsGraduations) {
    build.val_default[0] = {76, 0};
    object* on_axes = make(classe_ptsur, {figure->axes});
    ASSERT_TRUE(on_axes);
    double at = on_axes->values[0].h;
    zoom_figure(2, false);
    EXPECT_NEAR(on_axes->values[0].h, at, 1e-9);
    zoom_figure(2, true);
    EXPECT_NEAR(on_axes->values[0].h, 2 * at, 1e-9);
}

}  // namespace

}  // namespace tirva
