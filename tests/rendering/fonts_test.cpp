// The list of fonts, and strings measured in them.
#include "rendering/fonts.h"

#include "qt/qt_system.h"
#include "rendering/layers_state.h"
#include "support/pictures.h"

#include <gtest/gtest.h>

using namespace tirva;

TEST(Fonts, AreListedByFaceAndSize) {
    auto small = addMacFont("Arial", 12);
    EXPECT_EQ(addMacFont("Arial", 12), small);
    EXPECT_EQ(addMacFont("Arial", 14), small + 1);
    EXPECT_EQ(GetLocalFontIndex("Arial", 99), small);
    EXPECT_EQ(GetFontIndex("Arial Black"), 0);
    EXPECT_EQ(tmGetFontName(small + 1), "Arial");
    EXPECT_EQ(tmGetFontName(0), "Lucida Grande");
    EXPECT_EQ(tmGetFontName(99), "");
    EXPECT_EQ(indexToMacFont(99).size, 12);
    EXPECT_EQ(PointSize2Device(12), -12);
    EXPECT_EQ(Device2PointSize(-12), 12);
}

// A figure from elsewhere may name more than anyone has. Other figures keep theirs.
TEST(Fonts, OfWhichOneFileNamesThousandsLeaveRoomForOthers) {
    for (int i = 0; i < 70'000; ++i) GetLocalFontIndex("F" + std::to_string(i), 12);
    EXPECT_EQ(tmGetFontName(GetLocalFontIndex("Times New Roman", 12)), "Times New Roman");
    fonts = {};
}

// Else a table shows fewer rows when its figure is seen from afar.
TEST(Fonts, MeasureTheSameAtEveryZoom) {
    QtSystem qt;
    sys = &qt;
    SmallDevice device(10, 10, false);
    SelectFontDD(&device, {.size = 12});
    const int line = device.fi.highline, width = StringWidthDD(&device, "some words");
    device.ratio = 0.3;
    SelectFontDD(&device, {.size = 12});
    EXPECT_EQ(device.fi.highline, line);
    EXPECT_EQ(StringWidthDD(&device, "some words"), width);
    sys = &no_system;
}

TEST(Fonts, StringsAreCutToTheirColumn) {
    QtSystem qt;
    sys = &qt;
    SmallDevice device(100, 30, false);
    SelectFontDD(&device, {.size = 16});
    int letter = StringWidthDD(&device, "M");
    // The columns that a text of four wide letters leaves ink in.
    auto columns = [&](int skipped, int width) {
        layers.x1clip = skipped;
        layers.x2clip = width;
        EraseBitmapDD(&device);
        DrawStringTMColorDD(&device, 10, 20, "MMMM", NOIR);
        auto picture = device.text();
        TMPOINT found{1000, -1};
        for (int i = 0; i < int(picture.size()); ++i)
            if (picture[i] != '.' && picture[i] != '\n')
                found = {std::min(found.x, i % 101), std::max(found.y, i % 101)};
        return found;
    };
    EXPECT_GE(columns(0, 20).y, 10 + 3 * letter) << "not cut";
    layers.clip_string_hori = true;
    EXPECT_LT(columns(0, 20).y, 30);
    EXPECT_GE(columns(letter + 1, 60).x, 10 + 2 * letter - 2) << "letters are skipped whole";
    EXPECT_EQ(columns(1000, 60).y, -1);
    layers.no_textout = true;
    EXPECT_EQ(columns(0, 60).y, -1);
    sys = &no_system;
}
