// How circles and arcs are drawn.
#include "kinds/circle_strokes.h"

#include "support/pictures.h"

#include <gtest/gtest.h>

#include <cmath>

namespace tirva {
namespace {

void circle(DisplayDevice& device, double x, double y, double radius, TMCOLOR fill = BLANC,
            int thickness = 0, bool opaque = false) {
    const valeur centre{x, y}, size{0, 0, {radius}};
    dess_cercle(&device, &centre, &size, nullptr, nullptr, NOIR, fill, thickness, {1, 1},
                CIRCLE_WHOLE | (opaque ? CIRCLE_OPAQUE : 0));
}

TEST(CircleStrokes, PixelByPixel) {
    SmallDevice thin(11, 11, true), cut(11, 7, true), filled(11, 11, true), thick(11, 11, true);
    circle(thin, 5, 5, 5);
    EXPECT_EQ(thin.text(),
              "...#####...\n"
              "..#.....#..\n"
              ".#.......#.\n"
              "#.........#\n"
              "#.........#\n"
              "#.........#\n"
              "#.........#\n"
              "#.........#\n"
              ".#.......#.\n"
              "..#.....#..\n"
              "...#####...\n");
    circle(cut, 5, 0, 5);
    EXPECT_EQ(cut.text(),
              "#.........#\n"
              "#.........#\n"
              "#.........#\n"
              ".#.......#.\n"
              "..#.....#..\n"
              "...#####...\n"
              "...........\n");
    circle(filled, 5, 5, 5, ROUGE);
    EXPECT_EQ(filled.text(),
              "...#####...\n"
              "..#xxxxx#..\n"
              ".#xxxxxxx#.\n"
              "#xxxxxxxxx#\n"
              "#xxxxxxxxx#\n"
              "#xxxxxxxxx#\n"
              "#xxxxxxxxx#\n"
              "#xxxxxxxxx#\n"
              ".#xxxxxxx#.\n"
              "..#xxxxx#..\n"
              "...#####...\n");
    circle(thick, 5, 5, 3, BLANC, 1);
    EXPECT_EQ(thick.text(),
              "...........\n"
              "....###....\n"
              "...#####...\n"
              "..#######..\n"
              ".###...###.\n"
              ".###...###.\n"
              ".###...###.\n"
              "..#######..\n"
              "...#####...\n"
              "....###....\n"
              "...........\n");
}

// Its lower half is as it has always been.
TEST(CircleStrokes, RadiusFourIsLopsided) {
    SmallDevice device(9, 9, true);
    circle(device, 4, 4, 4);
    EXPECT_EQ(device.text(),
              "...###...\n"
              ".##...##.\n"
              "#.......#\n"
              "#.......#\n"
              "#.......#\n"
              "#.......#\n"
              ".#.....#.\n"
              ".#.....#.\n"
              "..#####..\n");
}

TEST(CircleStrokes, ArcPassesThroughItsMiddle) {
    const valeur right{10, 5}, top{5, 0}, left{0, 5}, bottom{5, 10}, centre{5, 5, {5}};
    for (bool turned : {false, true}) {
        SCOPED_TRACE(turned);
        SmallDevice upper(11, 11, true), most(11, 11, true);
        dess_cercle(&upper, turned ? &left : &right, &top, turned ? &right : &left, &centre, NOIR,
                    BLANC, 0, {1, 1}, 0);
        EXPECT_EQ(upper.text(),
                  "...#####...\n"
                  "..#.....#..\n"
                  ".#.......#.\n"
                  "#.........#\n"
                  "#.........#\n"
                  "#.........#\n"
                  "...........\n"
                  "...........\n"
                  "...........\n"
                  "...........\n"
                  "...........\n");
        dess_cercle(&most, turned ? &bottom : &right, &left, turned ? &right : &bottom, &centre,
                    NOIR, BLANC, 0, {1, 1}, 0);
        EXPECT_EQ(most.text(),
                  "...#####...\n"
                  "..#.....#..\n"
                  ".#.......#.\n"
                  "#.........#\n"
                  "#.........#\n"
                  "#.........#\n"
                  "#..........\n"
                  "#..........\n"
                  ".#.........\n"
                  "..#........\n"
                  "...###.....\n");
    }
}

// However large a circle is, what is seen of it is true.
TEST(CircleStrokes, LargeCirclesStayTrue) {
    for (bool pixels : {true, false})
        for (double radius : {900., 5e3, 4e4, 1e6, 1e9}) {
            SCOPED_TRACE(testing::Message() << radius << (pixels ? " in pixels" : " with pens"));
            SmallDevice device(400, 300, pixels);
            circle(device, 200, 20 + radius, radius);
            for (int x : {1, 100, 200, 300, 398}) {
                const double y = 20 + radius - std::sqrt((radius - x + 200) * (radius + x - 200));
                const int row = int(std::floor(y + 0.5));
                EXPECT_NE(device.at(x, row), BLANC) << x;
                EXPECT_EQ(device.at(x, row - 2), BLANC) << x;
                EXPECT_EQ(device.at(x, row + 2), BLANC) << x;
            }
        }
}

TEST(CircleStrokes, LargeCirclesHaveNoSeam) {
    SmallDevice device(100, 20, false);
    circle(device, 50, 10 + 1e5, 1e5, BLANC, 1);
    for (int x = 1; x < 99; x++) EXPECT_EQ(device.at(x, 10), NOIR) << x;
}

TEST(CircleStrokes, FillCoversWhatTheCircleEncloses) {
    for (double radius : {60., 3000., 1e6}) {
        SCOPED_TRACE(radius);
        SmallDevice device(100, 100, false);
        circle(device, 50, 30 + radius, radius, ROUGE, 0, true);
        EXPECT_EQ(device.at(50, 20), BLANC);
        EXPECT_EQ(device.at(50, 40), ROUGE);
        EXPECT_EQ(device.at(50, 99), ROUGE);
        EXPECT_EQ(device.at(1, 99), ROUGE);
        circle(device, 50, 50, 1e5, JAUNE, 0, true);  // encloses the whole device
        EXPECT_EQ(device.at(0, 0), JAUNE);
        EXPECT_EQ(device.at(99, 99), JAUNE);
    }
}

TEST(CircleStrokes, UndefinedCirclesDrawNothing) {
    SmallDevice device(20, 20, false);
    circle(device, NAN, 10, 5);
    circle(device, 10, 10, INFINITY);
    circle(device, 10, 10, NAN, ROUGE);
    EXPECT_EQ(device.text().find_first_not_of(".\n"), std::string::npos);
}

}  // namespace
}  // namespace tirva
