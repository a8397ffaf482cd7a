// Straight strokes, by pixels and by pens.
#include "rendering/lines.h"

#include "base/palette.h"
#include "qt/qt_graf_port.h"
#include "rendering/pixels.h"
#include "support/pictures.h"

#include <gtest/gtest.h>

#include <functional>
#include <limits>

using namespace tirva;

namespace {

struct Case {
    const char* name;
    std::function<void(DisplayDevice*)> draw;
    const char* expected;
};

constexpr dot solid = base_dotted_style[0];

void segment(DisplayDevice* d, double x1, double y1, double x2, double y2, int thickness = 0,
             dot style = solid) {
    dess_droite(d, x1, y1, x2, y2, NOIR, static_cast<unsigned char>(thickness), style,
                STROKE_SEGMENT);
}

}  // namespace

TEST(Lines, PixelStrokesFollowTheExactLine) {
    constexpr double infinity = std::numeric_limits<double>::infinity();
    const char* nothing = "........\n........\n........\n........\n";
    for (auto& c : std::initializer_list<Case>{
             {"shallow", [](auto* d) { segment(d, 0, 0, 7, 2); },
              "##......\n..####..\n......##\n........\n"},
             {"the same backwards", [](auto* d) { segment(d, 7, 2, 0, 0); },
              "##......\n..####..\n......##\n........\n"},
             {"steep, upwards", [](auto* d) { segment(d, 2, 3, 3, 0); },
              "...#....\n...#....\n..#.....\n..#.....\n"},
             {"diagonal", [](auto* d) { segment(d, 4, 0, 1, 3); },
              "....#...\n...#....\n..#.....\n.#......\n"},
             {"shorter than a pixel, level", [](auto* d) { segment(d, 2.1, 1, 2.3, 1); },
              "........\n..##....\n........\n........\n"},
             {"shorter than a pixel, oblique", [](auto* d) { segment(d, 2.1, 1, 2.3, 1.1); },
              nothing},
             {"no length", [](auto* d) { segment(d, 2, 1, 2, 1); }, nothing},
             {"outside", [](auto* d) { segment(d, -9, -3, 12, -1); }, nothing},
             {"not a place",
              [=](auto* d) { segment(d, 2, std::nan(""), 2, 3), segment(d, 2, 1, infinity, 3); },
              nothing},
             {"ends far outside", [](auto* d) { segment(d, -1e7, -1e7 + 1, 1e7, 1e7 + 1); },
              "........\n#.......\n.#......\n..#.....\n"},
             {"whole line",
              [](auto* d) { dess_droite(d, 3, 1, 4, 1, NOIR, 0, solid, STROKE_LINE); },
              "........\n########\n........\n........\n"},
             {"ray", [](auto* d) { dess_droite(d, 3, 1, 2, 1, NOIR, 0, solid, STROKE_RAY); },
              "........\n####....\n........\n........\n"},
             {"ray pointing away",
              [](auto* d) { dess_droite(d, 9, 1, 10, 1, NOIR, 0, solid, STROKE_RAY); }, nothing},
             {"thick, cut at the edge", [](auto* d) { segment(d, 7, 0, 7, 3, 1); },
              "......##\n......##\n......##\n......##\n"},
             {"dotted",
              [](auto* d) {
                  segment(d, 0, 1, 7, 1, 0, {2, 3});
              },
              "........\n##.##.##\n........\n........\n"},
             {"a pattern opened before wins",
              [](auto* d) {
                  open_dotted({1, 4}), segment(d, 0, 1, 7, 1, 0, {2, 3});
              },
              "........\n#...#...\n........\n........\n"},
             {"rectangle, each side with the pattern",
              [](auto* d) {
                  open_dotted({1, 2}), dess_rect(d, 1, 0, 6, 3, NOIR, 0, solid);
              },
              ".#.#.##.\n........\n.#....#.\n...#.#..\n"},
             {"outline of an included object",
              [](auto* d) {
                  TMPOINT box[] = {{2, 0}, {7, 1}, {5, 3}, {0, 2}};
                  dess_include_obj_box(d, box, NOIR, 0, solid);
              },
              "..######\n..#..###\n###..#..\n######..\n"},
         }) {
        SmallDevice device(8, 4, true);
        c.draw(&device);
        EXPECT_EQ(device.text(), c.expected) << c.name;
    }
}

TEST(Lines, PensDrawTheSamePlaces) {
    SmallDevice device(8, 4, false);
    device.portRect = {10, 20, 18, 24};
    segment(&device, 11, 21, 16, 21);
    segment(&device, 17, 10, 17, 30);
    EXPECT_EQ(device.text(), ".......#\n.#######\n.......#\n.......#\n");

    // Zoomed, a stroke grows with the figure.
    SmallDevice zoomed(8, 4, false);
    zoomed.ratio = 2;
    segment(&zoomed, 0, 1, 4, 1);
    EXPECT_EQ(zoomed.text(), "........\n........\n########\n########\n");
}

// What is seen of a stroke doesn't depend on how much is seen.
TEST(Lines, PensKeepTheirPlacesWhereAStrokeIsCut) {
    SmallDevice whole(24, 12, false), part(9, 6, false);
    part.portRect = {7, 4, 16, 10};
    auto draw = [&](DisplayDevice* d) {
        segment(d, 0, 3, 23, 3, 2);
        segment(d, 0, 1, 23, 11, 1);
        segment(d, 0, 8, 23, 8, 0, {1, 4});
        segment(d, 23, 9, 0, 9, 0, {1, 4});
        dess_droite(d, 15, 5, 15, 4, NOIR, 0, {1, 8}, STROKE_LINE);
        d->dc->selectPen({.color = NOIR, .style = PEN_DASH});
        d->dc->arc(12 - d->portRect.left, 15 - d->portRect.top, 10, 0, 7);
    };
    draw(&whole);
    draw(&part);
    for (int y = 0; y < 6; ++y)
        for (int x = 0; x < 9; ++x)
            EXPECT_NEAR(part.at(x, y) & 0xFF, whole.at(x + 7, y + 4) & 0xFF, 8) << x << ", " << y;
}

// A corner that is nearly at infinity stopped the program for seconds.
TEST(Lines, PolygonsAreFilledHoweverFarTheyReach) {
    SmallDevice device(8, 4, false);
    const RPoint corners[] = {{2, -5}, {5, -5}, {5, 1e9}, {2, 1e9}};
    fill_polygon(&device, corners, NOIR, true);
    EXPECT_EQ(device.text(), "..####..\n..####..\n..####..\n..####..\n");
}

TEST(Lines, HighlightsAreDashesOverWhite) {
    SmallDevice device(12, 3, false);
    PaintBitmapDD(&device, GRIS);
    raster.marching_ants = true;
    segment(&device, 0, 1, 11, 1);
    const char* dashes = "xxxxxxxxxxxx\n####......##\nxxxxxxxxxxxx\n";
    EXPECT_EQ(device.text(), dashes);
    raster.pix_dep = dotted_for_ants.cycle;  // they march without a jump
    segment(&device, 0, 1, 11, 1);
    EXPECT_EQ(device.text(), dashes);
}

// There a pixel has several dots. Its middle is where a whole place lies.
TEST(Lines, FillingsEndWhereTheirOutlinesDoOnPaper) {
    DisplayDevice paper;
    paper.portRect = {0, 0, 40, 40};
    paper.ratio = 0.4;
    paper.picture = QtBitmap::create(16, 16, 2.5);
    paper.dc = paper.picture->port();
    paper.dc->allowsAntialiasing(false);
    const RPoint square[] = {{11, 11}, {21, 11}, {21, 21}, {11, 21}};
    fill_polygon(&paper, square, JAUNE, false);
    const QImage drawn = static_cast<QtBitmap&>(*paper.picture).image;
    std::string row;
    for (int x = 0; x < 32; ++x) row += drawn.pixel(x, 15) == (0xFF000000 | JAUNE) ? '#' : '.';
    EXPECT_EQ(row, "............##########..........");
}
