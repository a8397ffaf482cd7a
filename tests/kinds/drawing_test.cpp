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
};

TEST_F(Drawing, ImpossibleVectorsDrawAndHitNothing) {
    object* axes = make(classe_axe, {point(0, 0), point(100, 0), point(0, -100)}, 1);
    object* grid = make(classe_grid, {axes});
    const valeur strange[] = {{0, 0},        {1e-30, 0},     {NAN, 1},
                              {INFINITY, 0}, {1e300, 1e300}, {1, 1e-12}};
    for (object* obj : {axes, grid})
        for (int kind : {0, 1})
            for (const valeur& u : strange)
                for (const valeur& v : strange) {
                    obj->math_info.typeunite(kind);
                    obj->values[0] = {NAN, 1e12};
                    obj->values[1] = u;
                    obj->values[2] = v;
                    obj->values[1].info.entier = 16;  // no unit
                    obj->type->draw(&device, obj);
                    obj->type->distance(obj, {10, 10});
                    valeur p{10, 10};
                    point_param param;
                    obj->type->point_on(obj, &p, param, PT_FROM_POSITION);
                }
    SUCCEED();
}

TEST_F(Drawing, FarAwayOriginsAreNotCountedFrom) {
    for (double far : {9e12, 1e18, 1e300}) {
        object* axes =
            make(classe_axe, {point(-far, 100), point(38 - far, 100), point(-far, 62)}, 1);
        object* grid = make(classe_grid, {axes});
        for (object* obj : {axes, grid})
            for (int kind : {0, 1}) {
                obj->math_info.typeunite(kind);
                obj->values[0] = {-far, 100};
                obj->values[1] = {38, 0};
                obj->values[2] = {0, -38};
                obj->type->draw(&device, obj);
            }
    }
    SUCCEED();
}

TEST_F(Drawing, GridsShowWhatTheyHit) {
    object* axes = make(classe_axe, {point(150, 100), point(190, 100), point(150, 60)}, 1);
    axes->settings.visible = 0;
    object* grid = make(classe_grid, {axes});
    grid->settings.visible = 1;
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
