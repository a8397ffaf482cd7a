// Areas of polygons.
#include "kinds/area.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <numbers>
#include <vector>

namespace tirva {
namespace {

struct outline {
    const char* name;
    std::vector<RPoint> points;
    double area;
};

TEST(PolygonArea, IsWhatTheOutlineEncloses) {
    const outline cases[] = {
        {"square", {{0, 0}, {1, 0}, {1, 1}, {0, 1}, {0, 0}}, 1},
        {"corner listed twice", {{0, 0}, {1, 0}, {1, 0}, {1, 1}, {0, 1}, {0, 0}}, 1},
        {"bow tie", {{0, 0}, {2, 2}, {2, 0}, {0, 2}, {0, 0}}, 2},
        {"two triangles that share the leftmost corner",
         {{0, 0}, {2, 1}, {2, 2}, {0, 0}, {2, -1}, {2, -2}, {0, 0}},
         2},
        {"spike", {{0, 0}, {4, 0}, {2, 0}, {2, 2}, {0, 2}, {0, 0}}, 4},
        {"side walked over again", {{0, 0}, {3, 0}, {3, 1}, {0, 1}, {0, 0}, {2, 0}, {0, 0}}, 3},
        {"star with its inner pentagon",
         {{0, -100},
          {58.778525229247314, 80.901699437494742},
          {-95.105651629515354, -30.901699437494742},
          {95.105651629515354, -30.901699437494742},
          {-58.778525229247314, 80.901699437494742},
          {0, -100}},
         11225.699414489635},
        {"not closed", {{0, 0}, {1, 0}, {1, 1}}, 0},
        {"one place", {{1, 1}, {1, 1}, {1, 1}}, 0},
    };
    for (auto [name, points, area] : cases) {
        SCOPED_TRACE(name);
        EXPECT_NEAR(Pol_Algorithm(points), area, 1e-9 * std::max(area, 1.));
        std::ranges::reverse(points);
        EXPECT_NEAR(Pol_Algorithm(points), area, 1e-9 * std::max(area, 1.));
    }
}

// A million crossings: only those on the outline may cost anything.
TEST(PolygonArea, StarOfManyPoints) {
    using std::numbers::pi;
    constexpr int count = 2001, density = 1000;
    std::vector<RPoint> points;
    for (int i = 0; i <= count; i++) {
        const double turn = 2 * pi * (i * density % count) / count;
        points.push_back({500 * std::cos(turn), 500 * std::sin(turn)});
    }
    const double inner =
        500 * std::cos(pi * density / count) / std::cos(pi * (density - 1) / count);
    EXPECT_NEAR(Pol_Algorithm(points), count * 500 * inner * std::sin(pi / count), 1e-6);
}

}  // namespace
}  // namespace tirva
