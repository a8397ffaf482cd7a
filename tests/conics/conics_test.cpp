// Conics through five points: their shapes, and how they are drawn.
#include "conics/conics.h"

#include "base/vectors.h"
#include "conics/conic_curve.h"
#include "conics/state.h"
#include "figure/geometry.h"
#include "support/figure_fixture.h"
#include "support/pictures.h"

#include <cmath>

namespace tirva {
namespace {

struct Conics : FigureTest {
    object* conic(std::initializer_list<RPoint> places) {
        dyn_array_object points;
        for (RPoint p : places) points.push_back({point(p.x, p.y)});
        return make(classe_conic, std::move(points));
    }
};

// Distance to the curve, to the first order.
double distance(const conic_equation& curve, RPoint p) {
    return std::abs(curve.value(p)) / 2 / norm(curve.gradient(p));
}

// Whether each clearly inked pixel of a picture has ink of the other within a pixel.
bool lies_on(const SmallDevice& drawn, const SmallDevice& other) {
    auto inked = [](const SmallDevice& d, int x, int y, TMCOLOR lightest) {
        return (d.at(x, y) & 0xFF) < lightest;
    };
    int count = 0;
    for (int y = 1; y < 499; ++y)
        for (int x = 1; x < 499; ++x) {
            if (!inked(drawn, x, y, 150)) continue;
            ++count;
            bool near = false;
            for (auto [dx, dy] : {std::pair(0, 0), {1, 0}, {-1, 0}, {0, 1}, {0, -1}})
                near |= inked(other, x + dx, y + dy, 160);
            if (!near) return false;
        }
    return count > 300;
}

TEST_F(Conics, AsBezierCurvesLieWithinAPixelOfTheUsualStroke) {
    struct {
        const char* name;
        RPoint p[5];
    } const cases[] = {
        {"circle", {{450, 250}, {250, 450}, {50, 250}, {250, 50}, {370, 410}}},
        {"the other way round", {{370, 410}, {250, 50}, {50, 250}, {250, 450}, {450, 250}}},
        {"oblique ellipse", {{100, 100}, {300, 150}, {400, 350}, {250, 330}, {130, 200}}},
        {"parabola", {{250, 50}, {300, 75}, {200, 75}, {350, 150}, {100, 275}}},
        {"oblique parabola", {{150, 150}, {200, 120}, {120, 200}, {270, 110}, {110, 270}}},
        {"hyperbola", {{350, 350}, {450, 300}, {300, 450}, {150, 150}, {50, 200}}},
    };
    for (const auto& c : cases) {
        object* made = conic({c.p[0], c.p[1], c.p[2], c.p[3], c.p[4]});
        made->settings.Color = NOIR;
        SmallDevice usual(500, 500, false), curves(500, 500, false);
        for (SmallDevice* device : {&usual, &curves}) {
            conique.conic_in_bezier = device == &curves;
            DrawTMConique(device, made);
        }
        EXPECT_TRUE(curves.text() != usual.text()) << c.name << ": the switch did nothing";
        EXPECT_TRUE(lies_on(curves, usual) && lies_on(usual, curves)) << c.name;
    }
}

TEST_F(Conics, RunThroughFivePoints) {
    struct {
        const char* name;
        RPoint p[5];
        short type;
    } const cases[] = {
        {"circle", {{300, 200}, {200, 300}, {100, 200}, {200, 100}, {260, 280}}, CONIC_ELLIPSE},
        {"parabola", {{0, 0}, {10, 1}, {-10, 1}, {20, 4}, {-30, 9}}, CONIC_PARABOLA},
        {"hyperbola", {{1, 100}, {2, 50}, {4, 25}, {-10, -10}, {-5, -20}}, CONIC_HYPERBOLA},
        {"far away",
         {{1e5 + 3, 1e5}, {1e5, 1e5 + 2}, {1e5 - 3, 1e5}, {1e5, 1e5 - 2}, {1e5 + 1.8, 1e5 + 1.6}},
         CONIC_ELLIPSE},
        {"flat", {{0, 0}, {100, 1}, {200, 0}, {100, -1}, {40, 0.8}}, CONIC_ELLIPSE},
        {"two lines", {{0, 0}, {10, 10}, {20, 20}, {5, 0}, {0, 7}}, CONIC_CROSSING_LINES},
        {"parallels", {{0, 0}, {10, 10}, {20, 20}, {5, 0}, {15, 10}}, CONIC_PARALLEL_LINES},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        object* made = conic({c.p[0], c.p[1], c.p[2], c.p[3], c.p[4]});
        const conic_by_points curve = conic_of(made);
        EXPECT_EQ(curve.shape.type, c.type);
        for (RPoint p : c.p) {
            const RPoint on = dist_conic_precis(p.x, p.y, made);
            EXPECT_LT(norm(on - p), 1e-9);
        }
    }
    const conic_shape circle = shape_of_conic(ind2ptr(8));
    EXPECT_TRUE(circle.circle);
    EXPECT_NEAR(1 / std::sqrt(circle.AP), 100, 1e-9);
}

TEST_F(Conics, EqualOrAlignedPointsMakeNone) {
    const std::initializer_list<RPoint> cases[] = {{{0, 0}, {1, 1}, {2, 2}, {3, 3}, {4, 4}},
                                                   {{0, 0}, {1, 1}, {2, 2}, {3, 3}, {4, 0}},
                                                   {{5, 5}, {5, 5}, {5, 5}, {5, 5}, {5, 5}},
                                                   {{5, 5}, {5, 5}, {9, 1}, {0, 3}, {7, 7}}};
    for (const auto& c : cases) EXPECT_TRUE(conic(c)->flags & FLAG_UNDEFINED);
}

// A point of a conic is dragged inwards until the ellipse opens and becomes a hyperbola.
TEST_F(Conics, TurnFromEllipseToHyperbolaWithoutAJump) {
    object* made = conic({{100, 0}, {0, 100}, {-100, 0}, {20, -80}, {70, 70}});
    object *moving = made->parents[4], *on = nullptr;
    build.val_default[0] = {75, -50};
    on = make(classe_ptsur, {made}, 5);
    std::vector<short> kinds;
    RPoint before = at(on->values[0]);
    for (double x = 70; x > 30; x -= 0.05) {
        move(moving, x, x);
        ASSERT_FALSE(on->flags & FLAG_UNDEFINED);
        const RPoint now = at(on->values[0]);
        ASSERT_LT(norm(now - before), 1) << x;
        ASSERT_LT(distance(conic_of(made).equation, now), 1e-9);
        before = now;
        if (const short kind = shape_of_conic(made).type; kinds.empty() || kinds.back() != kind)
            kinds.push_back(kind);
    }
    EXPECT_EQ(kinds.front(), CONIC_ELLIPSE);
    EXPECT_EQ(kinds.back(), CONIC_HYPERBOLA);
}

// Every pixel drawn is next to the curve, and the curve is drawn wherever it passes.
void expect_drawn(object* made, RPoint corner, double zoom, bool pixels) {
    constexpr int size = 300;
    SmallDevice device(size, size, pixels);
    device.ratio = zoom;
    const int left = int(corner.x), top = int(corner.y);
    device.portRect = {left, top, left + int(size / zoom), top + int(size / zoom)};
    DrawTMConique(&device, made);
    // A pen is as wide as the zoom, and its antialiased edge colours the next pixel, too. The exact
    // rasteriser starts at a whole pixel and carries that error along.
    const double most = pixels ? 1.1 : zoom / 2 + 0.9;
    conic_by_points asymptotes = conic_of(made);
    const bool hyperbola = asymptotes.shape.type == CONIC_HYPERBOLA;
    asymptotes.shape.type = CONIC_CROSSING_LINES;
    asymptotes.shape.AP /= -asymptotes.shape.CP;
    const conic_equation curve = conic_of(made).equation;
    int drawn = 0, missing = 0;
    double worst = 0;
    for (int y = 2; y < size - 2; ++y)
        for (int x = 2; x < size - 2; ++x) {
            const RPoint p{left + x / zoom, top + y / zoom};
            const bool ink = device.at(x, y) != BLANC;
            if (!ink && distance(curve, p) * zoom > 2) continue;
            double d = norm(dist_conic_precis(p.x, p.y, made) - p) * zoom;
            const bool on = d < 0.3;
            if (hyperbola) d = std::min(d, norm(nearest_on_conic(asymptotes, p) - p));
            if (ink) ++drawn, worst = std::max(worst, d);
            if (!ink && on) {
                const bool beside = device.at(x + 1, y) != BLANC || device.at(x - 1, y) != BLANC ||
                                    device.at(x, y + 1) != BLANC || device.at(x, y - 1) != BLANC;
                missing += !beside;
            }
        }
    EXPECT_LT(worst, most);
    EXPECT_EQ(missing, 0);
    EXPECT_GT(drawn, 50);
}

TEST_F(Conics, AreDrawnTrueAtEverySizeAndZoom) {
    struct {
        const char* name;
        RPoint p[5];
        RPoint corner;
        double zoom;
    } const cases[] = {
        {"ellipse", {{20, 150}, {150, 60}, {280, 150}, {150, 240}, {50, 100}}, {0, 0}, 1},
        {"cut by the border",
         {{-50, 150}, {150, -20}, {320, 150}, {150, 330}, {10, 20}},
         {0, 0},
         1},
        {"enlarged", {{20, 150}, {150, 60}, {280, 150}, {150, 240}, {50, 100}}, {100, 30}, 8},
        {"huge", {{0, 100}, {1000, 110}, {9000, 4000}, {-3000, 300}, {4000, 9000}}, {100, 20}, 1},
        {"parabola", {{150, 20}, {160, 21}, {140, 21}, {170, 24}, {130, 24}}, {0, 0}, 1},
        {"hyperbola", {{160, 250}, {170, 200}, {200, 170}, {100, 130}, {130, 100}}, {0, 0}, 1},
        {"flat", {{20, 150}, {280, 155}, {150, 151}, {150, 153}, {60, 150.4}}, {0, 0}, 1},
    };
    for (const auto& c : cases)
        for (bool pixels : {false, true}) {
            if (pixels && (c.zoom != 1 || c.name == std::string("flat"))) continue;
            SCOPED_TRACE(std::string(c.name) + (pixels ? ", pixels" : ", pens"));
            expect_drawn(conic({c.p[0], c.p[1], c.p[2], c.p[3], c.p[4]}), c.corner, c.zoom, pixels);
        }
}

}  // namespace
}  // namespace tirva
