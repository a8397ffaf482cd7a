// Colours by name, by place and by nearness.
#include "base/palette.h"

#include <gtest/gtest.h>

namespace tirva {
namespace {

TEST(Palette, FindsColoursByNameAndPlace) {
    for (int i = 0; i < NB_COLOR_MAX; ++i) {
        EXPECT_EQ(TMCOLORTOCLOSESTINDEXCOLOR(INDHEXCOLORTOTMCOLOR(i)), i);
        EXPECT_EQ(COLORNAMETMCOLOR(TIRVACOLORNAME(i)), INDHEXCOLORTOTMCOLOR(i));
        EXPECT_EQ(SHORTNAMETMCOLOR(TIRVACOLORSHORTNAME(i)), INDHEXCOLORTOTMCOLOR(i));
    }
    for (int i = 0; i < 16; ++i)
        EXPECT_EQ(TMCOLORTOCLOSESTINDCOLOR16(INDCOLOR16TOTMCOLOR(i)), i);
    EXPECT_EQ(COLORNAMETMCOLOR("Red"), ROUGE);
}

TEST(Palette, TakesWhateverFilesHold) {
    EXPECT_EQ(COLORNAMETMCOLOR("red"), NOIR);
    EXPECT_EQ(INDHEXCOLORTOTMCOLOR(255), NOIR);
    EXPECT_EQ(INDCOLOR16TOTMCOLOR(-1), NOIR);
    EXPECT_EQ(TMCOLORNAME(0x123456), "Black");
    EXPECT_EQ(TMCOLORTOCLOSESTINDEXCOLOR(0xFE0000), 7);
    EXPECT_EQ(TMCOLORTOCLOSESTINDCOLOR16(0xF07080), 12) << "light grey";
}

TEST(Palette, ComparesAndConverts) {
    EXPECT_EQ(TMCOLOR2COLORREF(0xFF8000), 0x020080FFu);
    EXPECT_EQ(COLORREF2TMCOLOR(0x020080FF), 0xFF8000u);
    EXPECT_TRUE(close_color(NOIR, 0x212121));
    EXPECT_FALSE(close_color(NOIR, 0x212122));
}

}  // namespace
}  // namespace tirva
