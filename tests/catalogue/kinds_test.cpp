// What is drawn, and what is computed, when.
#include "support/figure_fixture.h"

#include "editing/redraw.h"
#include "figure/device.h"
#include "figure/tool_state.h"
#include "figure/types.h"
#include "platform/commands.h"
#include "rendering/pixels.h"

namespace tirva {
namespace {

struct Types : FigureTest {
    ~Types() override { tool = {}; }
};

TEST_F(Types, DrawWhatTheToolInHandShows) {
    static int drawn_lg;  // of the style it was drawn in, 0 when it wasn't
    object_type probe{.number = TYPE_SEGMENT, .draw = [](DisplayDevice*, object* o) {
                          drawn_lg = o->settings.dot_style.lg;
                      }};
    object_type axes = probe, grid = probe;
    axes.number = TYPE_AXES;
    grid.number = TYPE_GRID;
    constexpr int own = 5, hidden = dotted_for_hide.lg;
    const struct {
        const char* what;
        object_type* type;
        std::uint32_t flags;
        short final_number;
        bool visible, show_hide_tool;
        std::uint32_t index;
        int lg;
    } cases[] = {
        {"shown", &probe, 0, 1, true, false, 3, own},
        {"undefined", &probe, FLAG_UNDEFINED, 1, true, false, 3, 0},
        {"undefined axes", &axes, FLAG_UNDEFINED, 1, true, false, 3, own},
        {"at infinity", &axes, FLAG_INFINITY, 1, true, false, 3, 0},
        {"a step of a macro", &probe, 0, 0, true, false, 3, 0},
        {"hidden", &probe, 0, 1, false, false, 3, 0},
        {"hidden, with the tool that shows it", &probe, 0, 1, false, true, 3, hidden},
        {"the figure's own axes", &axes, 0, 1, false, true, 2, 0},
        {"a hidden grid", &grid, 0, 1, false, false, 3, own},
    };
    DisplayDevice device;
    for (auto& c : cases) {
        object o;
        o.type = c.type;
        o.flags = c.flags;
        o.final_number = c.final_number;
        o.index = c.index;
        o.settings.visible = c.visible;
        o.settings.dot_style = {own, 8};
        tool.current_tool = c.show_hide_tool ? TOOL_ATTRIBUTE : TOOL_POINTER;
        tool.current_graph_tool = ATTR_HIDE_SHOW;
        drawn_lg = 0;
        DrawTMObjet(&device, &o);
        EXPECT_EQ(drawn_lg, c.lg) << c.what;
        EXPECT_EQ(o.settings.dot_style.lg, own) << c.what;
    }
}

TEST_F(Types, AreUndefinedWithTheirParentsAndComeBack) {
    object *a = point(0, 0), *b = point(100, 0);
    object* middle = make(classe_milieu, {a, b});
    object* line = make(classe_mediatrice, {a, middle});
    a->flags |= FLAG_UNDEFINED;
    a->values[0].h = 40;
    compute();
    EXPECT_TRUE(middle->flags & line->flags & FLAG_UNDEFINED);
    EXPECT_EQ(middle->values[0].h, 50) << "nothing is computed meanwhile";
    a->flags = 0;
    compute();
    EXPECT_FALSE((middle->flags | line->flags) & FLAG_UNDEFINED);
    EXPECT_EQ(middle->values[0].h, 70);
}

TEST_F(Types, ExistAtInfinityOnlyWhenTheUserWantsIt) {
    construct_class far{.type = &point_type, .nb_values = 1};
    ajoute_methode(&far, std::make_shared<construct_method>(construct_method{
                             .compute = [](object* o) { o->flags |= FLAG_INFINITY; }}));
    object* o = make(far, {});
    for (bool wanted : {false, true}) {
        defaults.manage_infinity = wanted;
        const_obj(o);
        EXPECT_EQ(o->flags & (FLAG_INFINITY | FLAG_UNDEFINED),
                  wanted ? FLAG_INFINITY : FLAG_INFINITY | FLAG_UNDEFINED);
    }
}

TEST_F(Types, PointsStayOnTheirCarrier) {
    object *a = point(0, 0), *b = point(100, 0);
    object* ab = make(classe_segment, {a, b});
    build.val_default[0] = {25, 30};
    object* on = make(classe_ptsur, {ab}, 1);
    EXPECT_EQ(on->values[0].h, 25);
    EXPECT_EQ(on->values[0].v, 0);
    move(b, 200, 0);
    EXPECT_EQ(on->values[0].h, 50) << "a quarter of the way, as before";
    move(on, 150, -9);
    move(b, 100, 0);
    EXPECT_EQ(on->values[0].h, 75);
}

}  // namespace
}  // namespace tirva
