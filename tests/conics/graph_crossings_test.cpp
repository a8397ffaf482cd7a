// Crossings of a level line with the graph of a function. There may be hundreds, most of them far
// out of sight.
#include "base/screen.h"
#include "base/vectors.h"
#include "commands/painting.h"
#include "conics/loci.h"
#include "editing/intersection_sets.h"
#include "figure/geometry.h"
#include "figure/object_type.h"
#include "figure/tool_state.h"
#include "files/figure_files.h"
#include "files/recognition.h"
#include "interaction/drag.h"
#include "kinds/line_crossings.h"
#include "kinds/rows.h"
#include "platform/codes.h"
#include "platform/commands.h"
#include "support/figure_fixture.h"
#include "support/pictures.h"
#include "support/pull.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace tirva {
namespace {

bool near_drawn(const SmallDevice& device, int x, int y) {
    for (int i : {-2, -1, 0, 1, 2})
        for (int j : {-2, -1, 0, 1, 2})
            if (device.at(x + i, y + j) != BLANC) return true;
    return false;
}

struct GraphCrossings : FigureTest {
    // The line passes half a centimetre above the origin, through object 13.
    void open(const std::string& function, const std::string& crossings) {
        ASSERT_TRUE(read_figure_from_file(
            "Figure Tirva Vexa vers. MS-Windows (MAC 1.40)\r\n\r\n"
            "Window center x: 0.00cm y: 0.00cm Window size x: 24.00cm y: 16.00cm\r\n"
            "Resolution: 38 ppc\r\n\r\n"
            "1: Pt, Val: 0 -0\r\n\r\n2: Axes, Const: 1, cart, Val: 1 -0 0 1\r\n\r\n"
            "3: Exp_num, Val: -390 -260 0, nA, nP, \r\n\"" +
                function +
                "\"\r\n\r\nMa: Expression, Const: 2 i: 0 3 i: 0\r\n"
                "12: Ma R, F No1, lk pts, locus, nb pts: 50, \r\n\r\n"
                "13: Pt, Val: -10 0.5\r\n\r\n14: Par, Const: 13,  2, axis:x, \r\n\r\n" +
                crossings,
            ""));
    }
    void drag(object* held, const std::vector<TMPOINT>& places) {
        tool.current_tool = TOOL_POINTER;
        tool.current_pointeur = POINTER_TRANSLATE;
        ASSERT_TRUE(pull(held, places));
    }
    // Behind the first one, on axes of its own or those of the figure.
    static std::string second_graph(const std::string& function, int origin) {
        return "16: Axes, Const: " + std::to_string(origin) + ", cart, Val: 1 -0 0 1\r\n\r\n" +
               "17: Exp_num, Val: -390 -260 0, nA, nP, \r\n\"" + function +
               "\"\r\n\r\nMa: Expression, Const: 16 i: 0 17 i: 0\r\n"
               "26: Ma R, F No1, lk pts, locus, nb pts: 50, \r\n\r\n";
    }
    // Makes the crossings in sight, and tells where they are.
    static std::vector<std::pair<object*, RPoint>> crossings_in_sight(object* one, object* other) {
        inter_info all;
        cross(one, other, nullptr, INTER_ALL, &all);
        std::vector<std::pair<object*, RPoint>> crossings;
        for (std::size_t i = 0; i < all.val.size(); ++i)
            if (exists(all.val[i]) && std::abs(all.val[i].h) < 400)
                crossings.push_back(
                    {point_at_crossing(one, other, all.val[i], all.num[i]), at(all.val[i])});
        return crossings;
    }
};

TEST_F(GraphCrossings, HaveTheNumbersOfEarlierFiles) {
    const struct {
        const char *function, *number;
        double place;
    } cases[] = {{"3*sin(60*x)", "0x320000", -221.924},   {"tan(60*x)", "0x270000", 130.825},
                 {"x*sin(200*x)", "0x4c0000", 100.530},   {"sin(400*x)", "0x970000", 173.850},
                 {"3*sin(x*x*20)", "0x12a0000", 110.920}, {"x^2-3", "0x10000", 71.091}};
    for (const auto& [function, number, place] : cases) {
        open(function, std::string("16: Int, Const: 14,  12, int ind:") + number + ", \r\n\r\n");
        EXPECT_NEAR(figure->last->values[0].h, place, 0.01) << function;
    }
}

TEST_F(GraphCrossings, StayOnTheirWave) {
    open("3*sin(180*x)", "16: Int, Const: 14,  12, int ind:0x390000, \r\n\r\n");
    object *line = ind2ptr(13), *graph = ind2ptr(12), *crossing = figure->last;
    const RPoint start = at(crossing->values[0]);
    ASSERT_NEAR(start.y, -19, 1e-6);
    auto lift = [&](double from, double to, double step) {
        const int steps = int(std::abs(to - from) / step) + 1;
        for (int i = 1; i <= steps; ++i) move(line, -380, from + i * (to - from) / steps);
    };
    for (double step : {3., 30., 200.}) {  // above the waves it doesn't exist
        lift(-19, -200, step);
        EXPECT_TRUE(crossing->flags & FLAG_UNDEFINED);
        lift(-200, -19, step);
        EXPECT_NEAR(crossing->values[0].h, start.x, 1e-6) << step;
    }
    change_nb_val_lieu(graph, 1);
    compute();
    EXPECT_NEAR(crossing->values[0].h, start.x, 1e-6);
    for (int i = 0; i < 10; ++i) zoom_figure(33. / 32, true);
    EXPECT_NEAR(crossing->values[0].h, std::pow(33. / 32, 10) * start.x, 1e-6);
}

TEST_F(GraphCrossings, OfTwoGraphsComeBack) {
    open("3*sin(60*x)", second_graph("(x-10)^2/20-2", 13));
    object *origin = ind2ptr(13), *one = ind2ptr(12), *other = figure->last;
    const auto crossings = crossings_in_sight(one, other);
    ASSERT_GT(crossings.size(), 3u);
    const RPoint start = at(origin->values[0]);
    for (RPoint way : {RPoint{0, 300}, {0, -300}, {90, 120}}) {
        for (int i = 1; i <= 60; ++i) {
            const RPoint there = start + (i < 30 ? i : 60 - i) / 30.0 * way;
            move(origin, there.x, there.y);
        }
        for (const auto& [crossing, place] : crossings)
            EXPECT_LT(norm(at(crossing->values[0]) - place), 1e-4) << way.x << ' ' << way.y;
    }
}

// However fast the hand is.
TEST_F(GraphCrossings, StayOnTheirWaveWhenTheGraphIsDraggedFar) {
    open("3*sin(60*x)", "16: Int, Const: 14,  12, int ind:0x320000, \r\n\r\n");
    const object* crossing = figure->last;
    const RPoint start = at(crossing->values[0]);
    drag(ind2ptr(1), {{0, 0}, {171, 0}});  // by three quarters of a wave
    EXPECT_NEAR(crossing->values[0].h, start.x + 171, 1e-6);
    drag(ind2ptr(1), {{171, 0}, {-200, 0}});
    EXPECT_NEAR(crossing->values[0].h, start.x - 200, 1e-6);
}

// On the way most of them meet others and vanish.
TEST_F(GraphCrossings, AreBackWhenADragIs) {
    open("x*sin(90*x)", second_graph("2*cos(180*x)", 13));
    object *one = ind2ptr(12), *other = figure->last;
    const auto crossings = crossings_in_sight(one, other);
    ASSERT_GT(crossings.size(), 3u);
    const TMPOINT start{-380, -19};
    std::vector<TMPOINT> way{start};
    for (int i = 1; i <= 50; ++i) way.push_back({start.x - 3 * i, start.y + 3 * i});
    way.push_back(start);
    drag(ind2ptr(13), way);
    for (const auto& [crossing, place] : crossings)
        EXPECT_LT(norm(at(crossing->values[0]) - place), 1e-4) << place.x;
}

TEST_F(GraphCrossings, MadeDuringADragOutlastIt) {
    open("x^2-3", "16: Int, Const: 14,  12, int ind:0x10000, \r\n\r\n");
    object *line = ind2ptr(14), *graph = ind2ptr(12), *held = ind2ptr(13);
    tool.current_tool = TOOL_POINTER;
    tool.current_pointeur = POINTER_TRANSLATE;
    tir_EventRecord event{EV_PRESS, 0, 0, {-380, -19}};
    ASSERT_TRUE(deplace(event, held));
    inter_info all;
    cross(line, graph, nullptr, INTER_ALL, &all);
    const object* made = point_at_crossing(line, graph, all.val[0], all.num[0]);
    event.what = EV_MOVE;
    for (int y : {-19, -30, -19}) {
        event.where = {-380, y};
        dragging(event, held);
    }
    event.what = EV_RELEASE;
    dragging(event, held);
    compute();
    EXPECT_FALSE(made->flags & FLAG_UNDEFINED);
    EXPECT_LT(norm(at(made->values[0]) - at(all.val[0])), 1e-6);
}

// The centre of an arc that is bent over jumps to the other side.
TEST_F(GraphCrossings, StayOnAnArcThatIsBentOver) {
    open("x^2/4", "");
    object* middle = point(0, -80);
    object* arc = make(classe_arc, {point(-150, -60), middle, point(150, -60)});
    inter_info all;
    cross(ind2ptr(12), arc, nullptr, INTER_ALL, &all);
    std::vector<object*> crossings;
    for (std::size_t i = 0; i < all.val.size(); ++i)
        if (exists(all.val[i]))
            crossings.push_back(point_at_crossing(ind2ptr(12), arc, all.val[i], all.num[i]));
    ASSERT_EQ(crossings.size(), 2u);
    const bool first_is_left = crossings[0]->values[0].h < 0;
    for (int y = -80; y <= -40; ++y) {
        move(middle, 0, y);
        EXPECT_EQ(crossings[0]->values[0].h < 0, first_is_left) << y;
        EXPECT_EQ(crossings[1]->values[0].h > 0, first_is_left) << y;
    }
}

// The segment turns off the graph. Others on its line vanish and appear, and count anew.
TEST_F(GraphCrossings, ComeBackToASegmentThatTurnedAway) {
    open("(x-2)^2*(x+1)/6", "");
    object *turned = point(71, 1), *segment = make(classe_segment, {turned, point(107, -41)});
    inter_info all;
    cross(segment, ind2ptr(12), nullptr, INTER_ALL, &all);
    const auto there = std::ranges::find_if(all.val, exists);
    ASSERT_NE(there, all.val.end());
    const object* crossing = point_at_crossing(segment, ind2ptr(12), *there,
                                               all.num[std::size_t(there - all.val.begin())]);
    for (int i = 1; i <= 200; ++i) {
        const double part = (i <= 100 ? i : 200 - i) / 100.0;
        move(turned, std::round(71 + 71 * part), std::round(1 - 114 * part));
    }
    EXPECT_FALSE(crossing->flags & FLAG_UNDEFINED);
    EXPECT_LT(norm(at(crossing->values[0]) - at(*there)), 1e-4);
}

TEST_F(GraphCrossings, AreAtTheirPlaceOnAnotherScreen) {
    open("3*sin(180*x)", "16: Int, Const: 14,  12, int ind:0x390000, \r\n\r\n");
    const double place = figure->last->values[0].h / screen.PixelPerCm;
    move(ind2ptr(13), -380, -60);
    const double moved = figure->last->values[0].h / screen.PixelPerCm;
    const std::string saved = mise_a_plat_figure();
    screen.PixelPerCm = 47;
    ASSERT_TRUE(read_figure_from_file(saved, ""));
    EXPECT_NEAR(figure->last->values[0].h / screen.PixelPerCm, moved, 1e-6);
    move(ind2ptr(13), -380, -0.5 * 47);
    EXPECT_NEAR(figure->last->values[0].h / screen.PixelPerCm, place, 1e-6);
    screen.PixelPerCm = 38;
}

// Also those that have vanished: each waits where it was.
TEST_F(GraphCrossings, OpenAsTheyWereSaved) {
    const auto text = [] { return mise_a_plat_figure(); };
    const struct {
        const char* function;
        std::vector<double> heights;
    } cases[] = {
        {"3*sin(60*x)", {-33}},
        {"3*sin(60*x)", {-130}},
        {"x^2-3", {2000, 10000}},  // steeper, it comes nearest elsewhere
    };
    for (const auto& [function, heights] : cases) {
        SCOPED_TRACE(std::string(function) + " " + std::to_string(heights.back()));
        open(function, "15: Pt, Val: 5.3 -4\r\n\r\n16: Line, Const: 13,  15, \r\n\r\n");
        for (object* line : {ind2ptr(14), figure->last}) crossings_in_sight(line, ind2ptr(12));
        for (double height : heights) move(ind2ptr(13), -380, height);
        const std::string saved = text();
        move(ind2ptr(13), -380, -19);
        const std::string moved_back = text();
        ASSERT_TRUE(read_figure_from_file(saved, ""));
        EXPECT_EQ(text(), saved);
        move(ind2ptr(13), -380, -19);
        EXPECT_EQ(text(), moved_back);
    }
}

// A curve that only comes near the other one has no crossing there, one that ends on it has. Both
// leave the other crossings their numbers.
TEST_F(GraphCrossings, AreWhereTheGraphMeetsTheAxis) {
    const struct {
        const char* function;
        std::vector<std::pair<unsigned, double>> roots;  // number and place
    } cases[] = {
        {"exp(-x^2)", {}},
        {"(x-1)*exp(-x^2)", {{1, 1}}},
        {"exp(-x)", {}},
        {"0.5/x", {}},
        {"x^2*exp(-x^2)", {{1, 0}, {2, 0}}},
        {"sqrt(9-x^2)", {{0, -3}, {1, 3}}},
        {"x*sqrt(9-x^2)", {{0, 0}, {1, -3}, {2, 3}}},
        {"sqrt(x-2)", {{0, 2}}},
        {"sqrt(x-2)+0.1", {}},
        {"(x-2)^2", {{0, 2}, {1, 2}}},
        {"abs(x)-x", {{0, 0}}},
        {"(x+1.4)^2*(x-3.5)/10", {{0, 3.5}, {1, -1.4}, {2, -1.4}}},
        {"4*exp(-85*(x-9.1)^2)-1", {{0, 8.972}, {1, 9.228}}},
        {"abs(x^2-1.44)", {{0, -1.2}, {1, -1.2}, {2, 1.2}, {3, 1.2}}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.function);
        open(c.function, "");
        inter_info all;
        calcinter_locus(ind2ptr(12), ind2ptr(2), nullptr, INTER_ALL, &all);
        std::vector<std::pair<unsigned, double>> roots;
        for (std::size_t i = 0; i < all.num.size(); ++i)
            if ((all.num[i] & 0xFFFF) == 0 && exists(all.val[i]))
                roots.push_back({all.num[i] >> 16, std::round(all.val[i].h / 38 * 1000) / 1000});
        EXPECT_EQ(roots, c.roots);
    }
}

// Its poles are none, and none is missed to the right, where the samples are coarse.
TEST_F(GraphCrossings, AreAllRootsOfATangentInSight) {
    for (double k : {60., 96., 104., 120.}) {
        open("tan(" + std::to_string(int(k)) + "*x)+2", "");
        inter_info all;
        calcinter_locus(ind2ptr(12), ind2ptr(2), nullptr, INTER_ALL, &all);
        std::vector<double> roots;
        for (std::size_t i = 0; i < all.num.size(); ++i)
            if ((all.num[i] & 0xFFFF) == 0 && exists(all.val[i]) && std::abs(all.val[i].h) < 400)
                roots.push_back(all.val[i].h);
        std::ranges::sort(roots);
        const double period = 180 / k * 38, first = std::atan(-2) / std::numbers::pi * period;
        ASSERT_EQ(roots.size(), std::size_t(std::floor((400 - first) / period) -
                                            std::ceil((-400 - first) / period) + 1))
            << k;
        for (double root : roots)
            EXPECT_LT(std::abs(std::remainder(root - first, period)), 1e-3) << k;
    }
}

// To the right the samples of the tangent are linked across a pole.
TEST_F(GraphCrossings, OfTwoGraphsAreOnBoth) {
    open("tan(60*x)", second_graph("2", 1));
    inter_info all;
    cross(ind2ptr(12), figure->last, nullptr, INTER_ALL, &all);
    int crossings = 0;
    for (const valeur& p : all.val)
        if (exists(p) && std::abs(p.h) < 418) {
            ++crossings;
            EXPECT_NEAR(std::tan(p.h / 38 * std::numbers::pi / 3), 2, 1e-3) << p.h / 38;
        }
    EXPECT_EQ(crossings, 8);
}

// Halfway the graph is the axis itself.
TEST_F(GraphCrossings, StayWhenTheWaveIsTurnedUpsideDown) {
    open("2*sin(60*x)", "");
    inter_info all;
    cross(ind2ptr(12), ind2ptr(2), nullptr, INTER_ALL, &all);
    std::vector<std::pair<object*, RPoint>> roots;
    for (std::size_t i = 0; i < all.val.size(); ++i)
        if (exists(all.val[i]) && std::abs(all.val[i].h) < 400 && all.num[i] % 0x10000 == 0)
            roots.push_back({point_at_crossing(ind2ptr(12), ind2ptr(2), all.val[i], all.num[i]),
                             at(all.val[i])});
    ASSERT_EQ(roots.size(), 7u);
    for (int height : {1, 0, -1, -2, -1, 0, 1, 2}) {
        ind2ptr(3)->text()->text = std::to_string(height) + "*sin(60*x)";
        compute();
        for (const auto& [root, place] : roots)
            if (height != 0) {
                EXPECT_LT(norm(at(root->values[0]) - place), 1e-3) << height << ' ' << place.x;
            }
    }
}

TEST_F(GraphCrossings, PointsOfAWindingGraphOpenWhereTheyWere) {
    for (int speed : {60, 300, 500, 800}) {
        std::string points;
        std::vector<RPoint> places;
        for (int i = 0; i < 50; ++i) {
            const double x = -8 + 0.3171 * i, y = 4 * std::sin(x * speed * std::numbers::pi / 180);
            places.push_back({x, y});
            points += std::to_string(20 + i) + ": Pt/, Const: 12, Val: " + std::to_string(x) + ' ' +
                      std::to_string(y) + "\r\n\r\n";
        }
        open("4*sin(" + std::to_string(speed) + "*x)", points);
        const object* o = figure->last;
        for (std::size_t i = places.size(); i-- > 0; o = o->prev)
            EXPECT_LT(norm(at(o->values[0]) - 38 * RPoint{places[i].x, -places[i].y}), 0.1)
                << speed << ' ' << i;
    }
}

// The text keeps its distance from what lies near the origin: the beginning is nearly at infinity.
TEST_F(GraphCrossings, TheEquationStaysInSight) {
    open("0.5*x^2", "");
    object* equation = make(classe_equation, {ind2ptr(12), ind2ptr(2)}, OF_A_CURVE);
    equation->values[0].h = equation->text()->pos.h = 100;
    equation->values[0].v = equation->text()->pos.v = -100;
    compute();
    for (const char* function : {"0.6*x^2", "5*x^2", "0.01*x^2", "-3*x^2+x", "0.5*x^2"}) {
        ind2ptr(3)->text()->text = function;
        compute();
        const auto& place = equation->text()->pos;
        EXPECT_LT(std::hypot(place.h - 100, place.v + 100), 40) << function;
    }
    EXPECT_EQ(equation->text()->pos.h, 100);
    EXPECT_EQ(equation->text()->pos.v, -100);
}

// Rows of pixels tell whether the graph runs there, and nowhere else.
TEST_F(GraphCrossings, GraphsAreDrawnWhereTheyRun) {
    const struct {
        const char* function;  // in degrees
        double (*f)(double);
    } cases[] = {
        {"tan(180*x/pi)", [](double x) { return std::tan(x); }},
        {"tan(540*x/pi)", [](double x) { return std::tan(3 * x); }},
        {"sin(3600*x/pi)", [](double x) { return std::sin(20 * x); }},
        {"0.05/(x-7.3)", [](double x) { return 0.05 / (x - 7.3); }},
        {"4*exp(-85*(x-9.1)^2)",
         [](double x) { return 4 * std::exp(-85 * (x - 9.1) * (x - 9.1)); }},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.function);
        open(c.function, "");
        object* axes = ind2ptr(1);  // the origin goes to the middle of the left edge
        axes->values[0].v = 200;
        compute();
        SmallDevice device(1400, 400, false);
        DrawTMLieu(&device, ind2ptr(12));
        for (int y : {20, 185, 200, 215, 380}) {
            int wrong = 0;
            for (int x = 2; x < 1398; ++x) {
                // Between two places nearby the graph passes this height, or comes near it.
                double nearest = 1e9;
                for (double way = -1.5; way <= 1.5; way += 0.1) {
                    const double one = 200 - 38 * c.f((x + way) / 38) - y,
                                 next = 200 - 38 * c.f((x + way + 0.1) / 38) - y;
                    const bool passes = (one < 0) != (next < 0) && std::abs(one - next) < 200;
                    nearest = std::min(nearest, passes ? 0 : std::abs(one));
                }
                const bool drawn = device.at(x, y) != BLANC;
                wrong += drawn ? nearest > 2 : nearest == 0 && !near_drawn(device, x, y);
            }
            EXPECT_EQ(wrong, 0) << y;
        }
    }
}

}  // namespace
}  // namespace tirva
