// Images on objects: stored, placed and warped.
#include "rendering/images.h"

#include "base/files.h"
#include "figure/codes.h"
#include "figure/object.h"
#include "figure/object_type.h"
#include "kinds/lines.h"
#include "qt/qt_system.h"
#include "rendering/image_block.h"
#include "rendering/raster_state.h"
#include "rendering/warp.h"
#include "support/pictures.h"

#include <gtest/gtest.h>

using namespace tirva;

namespace {

struct Images : testing::Test {
    Images() { sys = &qt; }
    ~Images() override { sys = &no_system; }
    QtSystem qt;
};

// Each pixel has another colour.
std::shared_ptr<TMUniversalBitmap> sample(int width, int height) {
    std::vector<unsigned char> pixels;
    for (int i = 0; i < width * height; ++i)
        for (int byte : {10 + i, 60 + i, 110 + i, 255})
            pixels.push_back(static_cast<unsigned char>(byte));
    return sys->imageFromPixels(width, height, pixels);
}

std::string stored(const std::string& name, const TMUniversalBitmap& image) {
    return name + "\r\n" + encode64(compress_bitmap(image)) + "\r\n\r\n";
}

}  // namespace

TEST_F(Images, ComeBackFromTheirBlocks) {
    for (int width : {4, 5}) {
        auto image = sample(width, 2);
        const std::string text = stored("a.png", *image);
        auto read = load_included_bitmap(image_section(text), "a.png");
        ASSERT_TRUE(read);
        EXPECT_EQ(read->width(), width);
        EXPECT_EQ(read->pixels(), image->pixels());
    }
    EXPECT_EQ(encode64(std::string(57, 'a')).size(), 76u + 1);
    EXPECT_EQ(encode64(std::string(58, 'a')).substr(74), "Fh\r\nYQ==*");
}

TEST_F(Images, AreFoundByTheirWholeName) {
    auto section = "************ BITMAPS ************\r\n" + stored("map.png", *sample(4, 1)) +
                   stored("p.png", *sample(4, 2)) + stored("old.bmp 12", *sample(4, 3));
    struct Case {
        const char* name;
        int height;  // 0 for none
    };
    for (auto [name, height] : std::initializer_list<Case>{
             {"map.png", 1}, {"p.png", 2}, {"old.bmp", 3}, {"none.png", 0}, {"", 0}}) {
        auto image = load_included_bitmap(image_section(section), name);
        EXPECT_EQ(image ? image->height() : 0, height) << name;
    }
    EXPECT_FALSE(load_included_bitmap(image_section("a.png\r\nAAAA"), "a.png")) << "no end";
}

TEST_F(Images, DamagedBlocksAreRefused) {
    auto block = compress_bitmap(*sample(4, 2));
    auto with = [&](std::size_t place, std::initializer_list<int> bytes) {
        auto changed = block;
        for (int byte : bytes) changed[place++] = char(byte);
        const std::string text = "a\r\n" + encode64(changed);
        return load_included_bitmap(image_section(text), "a");
    };
    EXPECT_TRUE(with(0, {}));
    EXPECT_FALSE(with(4, {0, 0, 0, 0})) << "no width";
    EXPECT_FALSE(with(4, {8, 0, 0, 0})) << "rows shorter than the width";
    EXPECT_FALSE(with(8, {0, 0, 0, 0x80})) << "height";
    EXPECT_FALSE(with(12, {0xFF, 0xFF, 0xFF, 0xFF})) << "row length";
    EXPECT_FALSE(with(18, {8, 0})) << "bits";
    EXPECT_FALSE(load_included_bitmap(image_section("a\r\nAAAA*"), "a"))
        << "shorter than its header";
    auto black = with(22, {0, 0, 0, 0});
    ASSERT_TRUE(black) << "a damaged stream keeps the size";
    EXPECT_EQ(black->height(), 2);
}

TEST_F(Images, AreWrittenAsBmp) {
    auto path = testing::TempDir() + "two.bmp";
    auto image = sample(2, 2);
    ASSERT_TRUE(RecordBitmapToFile(*image, path));
    EXPECT_EQ(read_file(path)->size(), 14u + 40 + 16);
    auto read = load_image_file(path);
    ASSERT_TRUE(read);
    EXPECT_EQ(read->pixels(), image->pixels());
    EXPECT_FALSE(load_image_file(testing::TempDir() + "none.bmp"));

    std::string name;
    EXPECT_TRUE(load_TI_bitmap_by_idx(1, name));
    EXPECT_EQ(name, "TI-89 Screen");
}

TEST_F(Images, ShowAsLongAsAPartOfThemIsInside) {
    SmallDevice device(6, 4, false);
    device.ratio = 0.5;
    DrawBitmapDD(&device, -4, 4, *sample(12, 4), 1, true);
    EXPECT_EQ(device.text(), "......\nx.....\nx.....\n......\n");
}

TEST_F(Images, LieOnAnyKindOfSegment) {
    object mirrored;  // has no ends among its parents
    mirrored.values = {{1, 2}, {5, 2}};
    mirrored.image = create_bitmap_info(sample(2, 1), "a");
    mirrored.settings.opaque = 1;
    SmallDevice device(6, 4, false);
    DrawTMSegmentBitmap(&device, &mirrored);
    EXPECT_EQ(device.text(), "......\n.xxxx.\n.xxxx.\n......\n");
}

// A corner may miss its pixel by what rounding left of it.
TEST_F(Images, LieOnThePixelsOfTheirPolygon) {
    object_type kind{.number = TYPE_POLYGON};
    object polygon;
    polygon.type = &kind;
    polygon.image = create_bitmap_info(sample(2, 2), "a");
    polygon.settings.opaque = 1;
    polygon.settings.Color = polygon.settings.FillColor = BLANC;
    std::string exact;
    for (double off : {0., -1e-13}) {
        polygon.values = {{1 + off, 1}, {5 + off, 1}, {5 + off, 3}, {1 + off, 3}, {1 + off, 1}};
        SmallDevice device(8, 4, false);
        DrawTMPolygone(&device, &polygon);
        if (exact.empty()) exact = device.text();
        EXPECT_EQ(device.text(), exact);
    }
    EXPECT_NE(exact.find('x'), std::string::npos);
}

TEST_F(Images, AreWarpedAnewWhenMoreOfThemShows) {
    object polygon;
    polygon.image = create_bitmap_info(sample(2, 2), "a");
    polygon.settings.opaque = 1;
    const TMPOINT corners[] = {{1, 4}, {9, 4}, {9, 0}, {1, 0}};
    for (int width : {4, 8}) {
        SmallDevice device(width, 1, false);
        DrawTM4PolygonBitmap(&device, &polygon, corners);
        EXPECT_EQ(polygon.image->warped->width(), width - 1);
    }
    // As fine as the screen.
    DisplayDevice dense;
    dense.picture = QtBitmap::create(8, 4, 2);
    dense.dc = dense.picture->port();
    DrawTM4PolygonBitmap(&dense, &polygon, corners);
    EXPECT_EQ(polygon.image->warped->width(), 14);
}

TEST(Warp, InPerspectiveTheCentreLiesWhereTheDiagonalsCross) {
    // Four grey quarters, which meet in the centre.
    pixel_rows source{2, 2, {}};
    for (int grey : {10, 20, 30, 40})
        for (int byte : {grey, grey, grey, 255})
            source.pixels.push_back(static_cast<unsigned char>(byte));
    raster.doProjectif = true;
    // The diagonals cross at (60, 20); the middle of the bilinear patch is (60, 40).
    const auto rows =
        warp(source, {{{0, 80}, {120, 80}, {80, 0}, {40, 0}}}, {0, 0, 120, 80}, false);
    auto grey = [&](int x, int y) { return int(rows.pixels[std::size_t((79 - y) * 120 + x) * 4]); };
    EXPECT_EQ((std::vector{grey(59, 20), grey(60, 20), grey(59, 19), grey(60, 19), grey(35, 5)}),
              (std::vector{10, 20, 30, 40, 0}));
}

TEST_F(Images, InPerspectiveLieOnConvexQuadrilateralsOnly) {
    object polygon;
    polygon.image = create_bitmap_info(sample(1, 1), "a");
    auto shown = [&](valeur third) {
        polygon.values = {{0, 0}, {40, 0}, third, {0, 40}, {0, 0}};
        SmallDevice device(40, 40, false);
        DrawTMPolygone(&device, &polygon);
        return device.at(5, 5) != BLANC;
    };
    EXPECT_TRUE(shown({12, 12}));
    raster.doProjectif = true;
    EXPECT_TRUE(shown({30, 30}));
    EXPECT_FALSE(shown({12, 12}));
    EXPECT_FALSE(shown({40, 0})) << "two corners are one";
}

TEST(Warp, StretchesAnImageOntoItsCorners) {
    // Lower row A B, upper row C and white.
    pixel_rows source{2, 2, {}};
    for (int grey : {int('A'), int('B'), int('C'), 255})
        for (int byte : {grey, grey, grey, 255})
            source.pixels.push_back(static_cast<unsigned char>(byte));
    auto draw = [&](std::array<TMPOINT, 4> corners, TMRECT box, bool smooth) {
        auto rows = warp(source, corners, box, smooth);
        std::string text;
        for (int y = rows.height - 1; y >= 0; --y, text += '\n')
            for (int x = 0; x < rows.width; ++x) {
                auto* p = &rows.pixels[std::size_t(y * rows.width + x) * 4];
                text += p[3] == 255 ? char(p[0]) : '.';
            }
        return text;
    };
    TMRECT box{0, 0, 6, 4};
    std::array<TMPOINT, 4> upright{{{1, 4}, {5, 4}, {5, 0}, {1, 0}}};
    EXPECT_EQ(draw(upright, box, false), "......\n.CC...\n.CC...\n.AABB.\n")
        << "rows run from the lower side up";
    std::array<TMPOINT, 4> turned{{{1, 0}, {1, 4}, {5, 4}, {5, 0}}};
    EXPECT_EQ(draw(turned, box, false), ".AACC.\n.AACC.\n.BB...\n.BB...\n");
    EXPECT_EQ(draw(turned, {2, 1, 5, 3}, false), "ACC\nB..\n") << "a part of it";
    std::array<TMPOINT, 4> flat{{{1, 1}, {1, 1}, {1, 1}, {1, 1}}};
    EXPECT_EQ(draw(flat, {0, 0, 2, 1}, true), "..\n");
}
