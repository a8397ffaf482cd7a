// Axes and grids cost what is seen of them, whatever their vectors are.
#include "base/vectors.h"
#include "figure/object_type.h"
#include "support/figure_fixture.h"
#include "support/pictures.h"

#include <cmath>

namespace tirva {
namespace {

struct Drawing : FigureTest {
    SmallDevice device{300, 200, false};
    int inked() {
        int count = 0;
        for (int y = 0; y < 200; y++)
            for (int x = 0; x < 300; x++) count += device.at(x, y) != BLANC;
        return count;
    }
    object* grid_on(object* axes) {
        object* grid = make(classe_grid, {axes});
        grid->settings.visible = 1;
        return grid;
    }
};

TEST_F(Drawing, ImpossibleVectorsDrawAndHitNothing) {
    object* axes = make(classe_axe, {point(0, 0), point(100, 0), point(0, -100)}, 1);
    object* grid = grid_on(axes);
    const valeur strange[] = {{0, 0},        {1e-30, 0},     {NAN, 1},
                              {INFINITY, 0}, {1e300, 1e300}, {1, 1e-12}};
    const auto has_direction = [](const valeur& u) { return std::isfinite(u.h) && u.h >= 1; };
    const auto try_with = [&](object* obj, const valeur& u, const valeur& v) {
        obj->values[1] = u;
        obj->values[2] = v;
        obj->values[1].info.entier = 16;  // no unit
        EraseBitmapDD(&device);
        obj->type->draw(&device, obj);
        if (std::isnan(obj->values[0].h) || !(has_direction(u) || has_direction(v))) {
            EXPECT_EQ(inked(), 0);
        }
        EXPECT_FALSE(obj->type->distance(obj, {10, 10}));
        valeur p{10, 10};
        point_param param;
        obj->type->point_on(obj, &p, param, PT_FROM_POSITION);
    };
    for (object* obj : {axes, grid})
        for (int kind : {0, 1}) {
            obj->math_info.typeunite(kind);
            const_obj(obj);
            for (double x : {double(NAN), 150.}) {
                obj->values[0].h = x;
                obj->values[0].v = 100;
                for (const valeur& u : strange)
                    for (const valeur& v : strange) try_with(obj, u, v);
            }
        }
}

TEST_F(Drawing, FarAwayOriginsAreNotCountedFrom) {
    object* axes = make(classe_axe, {point(150, 100), point(188, 100), point(150, 62)}, 1);
    object* grid = grid_on(axes);
    for (object* obj : {axes, grid})
        for (int kind : {0, 1}) {
            obj->math_info.typeunite(kind);
            const_obj(obj);
            const bool numbers_its_nodes = obj == grid && kind == 0;  // in an int
            for (double far : {9e12, 1e18, 1e300}) {
                obj->values[0].h = -far;
                EraseBitmapDD(&device);
                obj->type->draw(&device, obj);
                EXPECT_EQ(inked() > 100, far < 1e13 && !numbers_its_nodes) << far;
            }
        }
}

TEST_F(Drawing, GridsShowWhatTheyHit) {
    object* axes = make(classe_axe, {point(150, 100), point(190, 100), point(150, 60)}, 1);
    axes->settings.visible = 0;
    object* grid = grid_on(axes);
    for (int kind : {0, 1, 2, 3}) {
        SCOPED_TRACE(kind);
        grid->math_info.typeunite(kind);
        const_obj(grid);
        EraseBitmapDD(&device);
        grid->type->draw(&device, grid);
        int missed = 0;
        for (int y = 10; y < 190; y++)
            for (int x = 10; x < 290; x++)
                missed += device.at(x, y) != BLANC && !grid->type->distance(grid, {x, y});
        EXPECT_EQ(missed, 0);
        EXPECT_GT(inked(), 30 * 5);
        if (kind == 1) {  // a cross right on the axis, three pixels high
            for (int y = 97; y < 104; y++)
                EXPECT_EQ(device.at(30, y) != BLANC, std::abs(y - 100) < 2) << y;
        }
    }
}

}  // namespace
}  // namespace tirva
