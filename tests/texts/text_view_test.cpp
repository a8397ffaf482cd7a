// Texts as they are shown: live values, exponents, frames.
#include "texts/text_view.h"

#include "figure/figure.h"
#include "figure/registry.h"
#include "figure/state.h"
#include "figure/types.h"
#include "support/square_letters.h"
#include "texts/active_text.h"
#include "texts/codes.h"
#include "texts/records.h"
#include "texts/runs.h"

#include <gtest/gtest.h>

using namespace tirva;

namespace {

// Two numbers and a text that shows them.
struct TextView : testing::Test {
    SquareLetters letters;
    object numbers[3], text;

    TextView() {
        const char* values[] = {"3.14 cm", "x\x01+1", "7"};
        for (int i = 0; i < 3; ++i) {
            numbers[i].type = &nombre_type;
            numbers[i].construction = &classe_calculate;
            numbers[i].texts = {tenew(0, 0, 100, 20, values[i])};
            numbers[i].texts[0].style_origin = STYLE_VALUE;
        }
        text.type = &text_type;
        text.construction = &classe_label;  // computes nothing
    }
    const std::string& show(std::string words, int width = 400) {
        text.texts = {tenew(10, 20, width, 30, std::move(words))};
        refreshAllNeededDatas(&text);
        return text.texts[0].shown.text;
    }
};

}  // namespace

TEST_F(TextView, ShowsLiveValuesWhereTheMarksStand) {
    text.included = {{.object = &numbers[0], .number = 2}, {.object = &numbers[2], .number = 1}};
    EXPECT_EQ(show("a=$2$, b=$1$ $100$ $3$"), "a=3.14 cm, b=7 $100$ $3$");
    numbers[0].texts[0].text = "2 cm";
    refreshAllNeededDatas(&text);
    EXPECT_EQ(text.texts[0].shown.text, "a=2 cm, b=7 $100$ $3$");
    const TMPOINT* box = text.included[1].inc_obj_box;  // the 7 is the eleventh letter
    EXPECT_EQ(box[0].x, TEXT_MARGIN + 10 * 8);
    EXPECT_EQ(box[1].x, TEXT_MARGIN + 11 * 8);
}

TEST_F(TextView, LaysOutAgainOnlyWhatChanged) {
    text.included = {{.object = &numbers[0], .number = 1}};
    show("r = $1$");
    letters.layouts = 0;
    for (int i = 0; i < 3; ++i) FormatNameRect(&text);
    text.texts[0].pos.h += 5;
    FormatNameRect(&text);
    EXPECT_EQ(letters.layouts, 0);
    numbers[0].texts[0].text = "1 cm";
    FormatNameRect(&text);
    EXPECT_EQ(letters.layouts, 2);  // the number and the text
    text.texts[0].size.width = 40;
    FormatNameRect(&text);
    EXPECT_EQ(letters.layouts, 3);
}

TEST_F(TextView, RaisesExponents) {
    text.included = {{.object = &numbers[1], .number = 1}};
    EXPECT_EQ(show("a\x02+$1$"), "a3 +x2 +1");
    const auto& runs = text.texts[0].shown.runs;
    ASSERT_EQ(runs.size(), 5u);
    const int starts[] = {0, 1, 2, 5, 6}, levels[] = {0, 1, 0, 1, 0};
    for (int i = 0; i < 5; ++i) {
        EXPECT_EQ(runs[i].start, starts[i]);
        EXPECT_EQ(runs[i].level, levels[i]);
    }
    EXPECT_EQ(prepareReplaceExponents("x\x01+y"), "x\\2 +y");
    EXPECT_EQ(replaceExponentsString("m\\2"), "m²");
    EXPECT_EQ(replaceExponentsString("a\\4b\\2"), "a\\4b\\2");
}

// In an expression only the digit that counts as the power.
TEST_F(TextView, RaisesWhatIsComputedAsAPower) {
    text.type = &formule_type;
    EXPECT_EQ(show("x\\25+x\\3"), "x25+x3");
    std::string raised;
    const rich_text& shown = text.texts[0].shown;
    for (std::size_t i = 0; i < shown.text.size(); ++i)
        if (run_at(shown, int(i)).level) raised += shown.text[i];
    EXPECT_EQ(raised, "23");
}

TEST_F(TextView, KeepsTheStylesOfOtherWordsAroundAValue) {
    text.included = {{.object = &numbers[2], .number = 1}};
    text.texts = {tenew(0, 0, 400, 30, "red $1$ blue")};
    TErec& te = text.texts[0];
    regenrtfFromFileInfoStringTextIfNec(te);
    te.source.runs = {{0, {.color = 0xFF0000}, 0}, {8, {.color = 0x0000FF}, 0}};
    refreshAllNeededDatas(&text);
    ASSERT_EQ(te.shown.runs.size(), 2u);
    EXPECT_EQ(te.shown.runs[1].start, 6);
    update_position(te, CHANGE_BIGGER);
    refreshAllNeededDatas(&text);
    EXPECT_EQ(te.shown.runs[1].style.color, 0x0000FFu);
    for (int i = 0; i < 200; ++i) update_position(te, CHANGE_BIGGER);
    EXPECT_EQ(te.style.size, LARGEST_TEXT);
    for (int i = 0; i < 200; ++i) update_position(te, CHANGE_SMALLER);
    EXPECT_EQ(te.style.size, SMALLEST_TEXT);
}

TEST_F(TextView, TheFrameOfATextGrowsWithItsLetters) {
    text.texts = {tenew(0, 0, 200, 100, "lines that end where they did")};
    TErec& te = text.texts[0];
    te.flags = TE_PROSE;
    te.style.size = 12;
    update_position(te, CHANGE_BIGGER);
    FormatNameRect(&text);
    EXPECT_EQ(te.size.width, 250);
    EXPECT_EQ(te.size.height, 125);
}

TEST_F(TextView, RemovingAnObjectCountsTheMarksAnew) {
    text.included = {{.object = &numbers[0], .number = 3},
                     {.object = &numbers[1], .number = 1},
                     {.object = &numbers[2], .number = 7}};
    show("$3$, $1$, $7$");
    supp_object_from_text_zone(&numbers[1], 0, &text);
    EXPECT_EQ(text.texts[0].text, "$1$, , $2$");
    EXPECT_EQ(text.texts[0].shown.text, "3.14 cm, , 7");
    supp_object_from_text_zone(nullptr, 2, &text);
    EXPECT_EQ(text.texts[0].text, "$1$, , ");
    supp_object_from_text_zone(nullptr, 2, &text);
    EXPECT_EQ(text.included.size(), 1u);
}

TEST_F(TextView, TextsThatShowThemselvesEnd) {
    std::array<object, 40> chain;  // each shows the next one twice, the last the first
    for (std::size_t i = 0; i < chain.size(); ++i) {
        chain[i].type = &text_type;
        chain[i].texts = {tenew(0, 0, 400, 30, "ab $1$$1$")};
        chain[i].included = {{.object = &chain[(i + 1) % chain.size()], .number = 1}};
    }
    refreshAllNeededDatas(&chain[0]);
    EXPECT_TRUE(chain[0].texts[0].shown.text.starts_with("ab ab "));
    EXPECT_LT(chain[0].texts[0].shown.text.size(), 1u << 20);
}

TEST_F(TextView, AFrameForOneLineHoldsOne) {
    text.texts = {tenew(0, 0, 90, 20, "twelve chars")};
    FormatNameRect(&text);
    EXPECT_EQ(text.texts[0].view->height(), 16);
    EXPECT_EQ(text.texts[0].size.width, 12 * 8 + 15);
    text.texts = {tenew(0, 0, 90, 20, "paragraphs stay as wide as they are")};
    FormatNameRect(&text);
    EXPECT_EQ(text.texts[0].size.width, 90);
}

TEST_F(TextView, FrameFollowsTheText) {
    const struct {
        const char* name;
        int style_platform;
        unsigned char flags;
        int width, height;
    } cases[] = {{"stays", FRAME_STAYS, 0, 90, 40},
                 {"fits", FRAME_FITS, 0, 12 * 8 + 15, 16 + 5},
                 {"height once", FRAME_FITS_HEIGHT, 0, 90, 32},
                 {"value", FRAME_FITS_HEIGHT, TE_KEEP_FRAME, 12 * 8 + 15, 16 + 5}};
    for (const auto& c : cases) {
        text.texts = {tenew(0, 0, 90, 40, "twelve chars")};
        text.texts[0].style_platform = c.style_platform;
        text.texts[0].flags = c.flags;
        FormatNameRect(&text);
        EXPECT_EQ(text.texts[0].size.width, c.width) << c.name;
        EXPECT_EQ(text.texts[0].size.height, c.height) << c.name;
    }
}
