// What the pointer hits, and which part of it.
#include "figure/compute.h"
#include "figure/hit_state.h"
#include "figure/object_type.h"
#include "figure/tool_state.h"
#include "platform/commands.h"
#include "support/figure_fixture.h"
#include "support/pictures.h"

#include <climits>

namespace tirva {
namespace {

using Hits = FigureTest;

TEST_F(Hits, EveryKind) {
    object *a = point(0, 0), *b = point(100, 0), *c = point(0, 100), *m = point(50, 0);
    object *triangle = make(classe_triangle, {a, b, c}), *segment = make(classe_segment, {a, b});
    object *line = make(classe_droite, {a, b}, 1), *ray = make(classe_demidroite, {a, b}, 1);
    object *circle = make(classe_cercle, {a, b}, 1),
           *arc = make(classe_arc, {b, c, point(-100, 0)});
    object *inner = make(classe_arc, {a, m, b}), *outer = make(classe_arc, {a, b, m});
    object* axes = make(classe_axe, {a, point(100, 0), point(0, -100)}, 1);
    object *grid = make(classe_grid, {axes}), *angle = make(classe_angle, {b, a, c});
    angle->settings.graph_type = 1 << 4;
    const int none = INT_MAX;
    struct {
        const char* name;
        object* obj;
        TMPOINT where;
        int part;
    } cases[] = {
        {"point: the differences add up", a, {4, 3}, none},
        {"point", a, {3, -3}, 0},
        {"segment", segment, {50, 6}, 0},
        {"segment, one pixel too far", segment, {50, 7}, none},
        {"segment, round its end", segment, {103, 3}, 0},
        {"segment, beyond its end", segment, {108, 0}, none},
        {"triangle, second side", triangle, {50, 50}, 1},
        {"triangle, last side", triangle, {2, 50}, 2},
        {"triangle, inside", triangle, {30, 30}, none},
        {"line, beyond its points", line, {-500, 5}, 0},
        {"ray", ray, {500, 5}, 0},
        {"ray, behind", ray, {-500, 5}, none},
        {"circle", circle, {0, -95}, 0},
        {"circle, its centre", circle, {0, 0}, none},
        {"arc", arc, {0, 95}, 0},
        {"arc, the other half of its circle", arc, {0, -95}, none},
        {"flat arc", inner, {50, 3}, 0},
        {"flat arc, outside", inner, {150, 3}, none},
        {"flat arc through infinity", outer, {150, 3}, 0},
        {"flat arc through infinity, between its ends", outer, {25, 3}, none},
        {"axes, first", axes, {30, 2}, PART_AXIS_X},
        {"axes, second", axes, {2, 30}, PART_AXIS_Y},
        {"axes, a graduation", axes, {51, 1}, PART_UNIT_X},
        {"axes, the origin is none", axes, {0, 0}, PART_AXIS_Y},
        {"grid", grid, {54, 47}, 0},
        {"grid, between nodes", grid, {70, 70}, none},
        {"right angle, its corner", angle, {12, 13}, 2},
        {"right angle, a side", angle, {12, 3}, 0},
        {"right angle, beyond", angle, {30, 12}, none},
    };
    for (const auto& [name, obj, where, part] : cases) {
        SCOPED_TRACE(name);
        EXPECT_EQ(obj->type->distance(obj, where), part != none);
        if (part != none) {
            EXPECT_EQ(hit.which_part, part);
        }
    }
    segment->flags |= FLAG_UNDEFINED;
    EXPECT_FALSE(segment->type->distance(segment, {50, 0}));
}

TEST_F(Hits, ArcsAlmostStraight) {
    for (double bend : {1e-3, 1e-5, 1e-7}) {
        SCOPED_TRACE(bend);
        object* arc = make(classe_arc, {point(3, 0), point(40, bend), point(97, 0)});
        for (int x = -20; x < 120; x++)
            EXPECT_EQ(arc->type->distance(arc, {x, 0}), x > 3 && x < 97) << x;
    }
}

// A smart line ends a margin after its outermost points; its ends can be dragged.
TEST_F(Hits, SmartLines) {
    SmallDevice device(600, 100, false);
    defaults.def_sett[SETT_LINE].settings.smartline_length[0] = 0.5;  // 19 pixels
    object *a = point(200, 50), *b = point(300, 50), *line = make(classe_droite, {a, b}, 1);
    line->settings.smartline_type = 1;
    auto drawn = [&] {
        line->type->draw(&device, line);
        return std::pair(line->values[2].h, line->values[3].h);
    };
    EXPECT_EQ(drawn(), std::pair(181., 319.));

    build.val_default[0] = {400, 50};
    object* far = make(classe_ptsur, {line});
    EXPECT_EQ(drawn(), std::pair(181., 419.));
    EXPECT_TRUE(line->type->distance(line, {410, 50}));
    EXPECT_FALSE(line->type->distance(line, {430, 50}));

    tool.current_tool = TOOL_POINTER;
    EXPECT_TRUE(line->type->distance(line, {419, 52}));
    EXPECT_EQ(hit.which_part, 2);
    line->values[3].h = 500;  // pulled out: it stays; pushed in: the usual margin
    EXPECT_EQ(drawn(), std::pair(181., 500.));
    line->values[3].h = 250;
    EXPECT_EQ(drawn(), std::pair(181., 419.));
    far->settings.visible = 0;
    line->values[3].h = 250;
    EXPECT_EQ(drawn(), std::pair(181., 319.));

    line->settings.smartline_length[1] = 1;  // moved or enlarged, it keeps its margins
    const_obj(line);
    drawn();
    b->values[0].h = 380;
    const_obj(line);
    EXPECT_EQ(drawn(), std::pair(181., 418.));
}

}  // namespace
}  // namespace tirva
