// The shapes of points, and the marks on other objects.
#include "rendering/marks.h"

#include "figure/types.h"
#include "kinds/lines.h"
#include "rendering/layers_state.h"
#include "support/pictures.h"

#include <gtest/gtest.h>

#include <set>

using namespace tirva;

TEST(Marks, ShapesAreCentredOnTheirPoint) {
    struct Case {
        const char* name;
        int shape, thickness;
        double x;
        const char* expected;
    };
    for (auto& c : std::initializer_list<Case>{
             {"dot", MARK_SMALL, 0, 3, ".......\n.......\n...#...\n.......\n.......\n"},
             {"square", MARK_SQUARE, 0, 3, ".......\n..###..\n..###..\n..###..\n.......\n"},
             {"thicker square", MARK_SQUARE, 1, 3, ".#####.\n.#####.\n.#####.\n.#####.\n.#####.\n"},
             {"plus", MARK_PLUS, 0, 3.4, ".......\n...#...\n..###..\n...#...\n.......\n"},
             {"a shape no file should name", 255, 0, 3,
              ".......\n..###..\n..###..\n..###..\n.......\n"},
             {"outside the device", MARK_SQUARE, 0, 7.5,
              ".......\n.......\n.......\n.......\n.......\n"},
             {"nowhere", MARK_SQUARE, 0, std::nan(""),
              ".......\n.......\n.......\n.......\n.......\n"},
         }) {
        SmallDevice device(7, 5, false);
        device.dc->allowsAntialiasing(false);
        DrawTMMotif(&device, c.x, 2, 0, static_cast<unsigned char>(c.thickness), NOIR, c.shape);
        EXPECT_EQ(device.text(), c.expected) << c.name;
    }
}

TEST(Marks, PatternsGrowWithTheZoom) {
    const unsigned char bits[8] = {0, 0, 0, 0, 0x0C};
    SmallDevice device(8, 4, false);
    device.ratio = 2;
    DrawTMMotif(&device, 1, 0.5, 0, 0, NOIR, 0, bits);
    EXPECT_EQ(device.text(), "........\n..####..\n..####..\n........\n");
}

// A unit of the figure is a dot of this device or less.
TEST(Marks, StayWhatTheyAreWhenMuchReducedOnPaper) {
    struct Paper : DisplayDevice {
        QImage drawn() { return static_cast<QtBitmap&>(*picture).image; }
        int count(QRgb colour) {
            int found = 0;
            const QImage image = drawn();
            for (int y = 0; y < image.height(); ++y)
                for (int x = 0; x < image.width(); ++x) found += image.pixel(x, y) == colour;
            return found;
        }
        Paper() {
            portRect = {0, 0, 40, 40};
            ratio = 0.4;
            picture = QtBitmap::create(16, 16, 2.5);
            dc = picture->port();
            dc->allowsAntialiasing(false);
        }
    };
    std::set<int> sizes;
    for (double x : {20., 20.4, 21., 22., 23.5}) {
        Paper paper;
        DrawTMMotif(&paper, x, 20, 0, 0, NOIR, MARK_SQUARE);
        sizes.insert(paper.count(0xFF000000));
    }
    EXPECT_EQ(sizes.size(), 1u) << "equal points";

    Paper ring;
    PaintBitmapDD(&ring, ROUGE);
    DrawTMMotif(&ring, 20, 20, 0, 0, NOIR, MARK_RING);
    EXPECT_GT(ring.count(0xFFFFFFFF), 0) << "its inside";

    Paper marks;
    for (int x : {19, 22}) DrawTMMotif(&marks, x, 20, 0, 0, NOIR, MARK_BIG_DASH);
    int columns = 0;
    for (int x = 1, y = 21; x < marks.drawn().width(); ++x)
        columns += marks.drawn().pixel(x, y) != marks.drawn().pixel(x - 1, y);
    EXPECT_EQ(columns, 4) << "two marks";
}

// The letter of an axis keeps away from the arrow's shaft and from the edges.
TEST(Marks, AxisLettersFindRoom) {
    struct Case {
        int x, y, angle, dx, dy;
    };
    for (auto [x, y, angle, dx, dy] : std::initializer_list<Case>{{50, 50, 0, 0, -12},
                                                                  {50, 50, 90, 12, 0},
                                                                  {50, 50, 355, 0, -12},
                                                                  {98, 50, 90, -16, 0},
                                                                  {50, 5, 0, 0, 16}}) {
        SmallDevice device(100, 100, false);
        EXPECT_TRUE(dess_fleche(&device, x, y, GRIS, 0, angle, false));
        SmallDevice with_letter(100, 100, false);
        EXPECT_TRUE(dess_fleche(&with_letter, x, y, GRIS, 'x', angle, false));
        TMRECT letter{100, 100, 0, 0};
        for (int v = 0; v < 100; ++v)
            for (int u = 0; u < 100; ++u)
                if (device.at(u, v) != with_letter.at(u, v))
                    letter = {std::min(letter.left, u), std::min(letter.top, v),
                              std::max(letter.right, u), std::max(letter.bottom, v)};
        // Its ink lies from -1 to 2 and from -2 to 3 around its place.
        EXPECT_EQ(letter.left + 2, x + dx) << angle;
        EXPECT_EQ(letter.top + 2, y + dy) << angle;
    }
    SmallDevice device(100, 100, false);
    EXPECT_FALSE(dess_fleche(&device, 50, 99, NOIR, 'x', 0, false));
}

TEST(Arrows, EndInATip) {
    object vector;
    vector.type = &vecteur_type;
    vector.values = {{2, 10}, {30, 10}};
    vector.settings.thickness = 2;
    SmallDevice device(40, 20, false);
    DrawTMVecteur(&device, &vector);
    for (int y = 0; y < 20; ++y) EXPECT_EQ(device.at(31, y), BLANC) << y;
    EXPECT_NE(device.at(29, 10), BLANC);
    EXPECT_EQ(device.at(29, 8), BLANC);
}
