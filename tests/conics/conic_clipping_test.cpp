// Conics cut to the window.
#include "conics/conic_clipping.h"

#include "conics/state.h"

#include <gtest/gtest.h>

namespace tirva {
namespace {

// The edges x = 0 and 100, y = 0 and 80 of the window.
std::vector<RPoint> crossings(double a, double b, double c, double d, double e, double f) {
    conique = {.A = a, .B = b, .C = c, .D = d, .E = e, .F = f, .droite = 101, .bas = 81};
    return interconiquerectangle();
}

TEST(ConicClipping, GoesClockwiseRoundTheWindow) {
    struct {
        const char* name;
        std::vector<RPoint> found, expected;
    } cases[] = {
        {"circle inside", crossings(1, 0, 1, -50, -40, 2500 + 1600 - 900), {}},
        {"circle around the window", crossings(1, 0, 1, -50, -40, 2500 + 1600 - 40000), {}},
        {"circle over the top edge", crossings(1, 0, 1, -50, 0, 2500 - 900), {{20, 0}, {80, 0}}},
        {"circle touching the bottom",
         crossings(1, 0, 1, -50, -60, 2500 + 3600 - 400),
         {{50, 80}, {50, 80}}},
        {"hyperbola with a branch at each side",
         crossings(1, 0, -1, -50, 40, 2500 - 1600 - 1600),
         {{100, 10}, {100, 70}, {0, 70}, {0, 10}}},
        {"parabola with an upright axis",
         crossings(1, 0, 0, -50, -20, 2900),
         {{100, 72.5}, {0, 72.5}}},
    };
    for (const auto& [name, found, expected] : cases) {
        SCOPED_TRACE(name);
        ASSERT_EQ(found.size(), expected.size());
        for (std::size_t i = 0; i < found.size(); i++) {
            EXPECT_NEAR(found[i].x, expected[i].x, 1e-6);
            EXPECT_NEAR(found[i].y, expected[i].y, 1e-6);
        }
    }
}

TEST(ConicClipping, GivesACornerToOneEdge) {
    // A circle through the top left corner, entering the window there.
    EXPECT_EQ(crossings(1, 0, 1, -30, -10, 0).size(), 2u);
}

}  // namespace
}  // namespace tirva
