// Reading and writing RTF.
#include "texts/rtf.h"

#include "files/style_runs.h"
#include "rendering/fonts.h"
#include "texts/codes.h"

#include <gtest/gtest.h>

using namespace tirva;

TEST(Rtf, ReadsTheWordsOfADocument) {
    const struct {
        const char *rtf, *text;
    } cases[] = {
        {R"({\rtf1\ansi{\fonttbl\f0 Arial;}{\info{\title no}}\f0 ab\b c\b0 d})", "abcd"},
        {R"({\rtf1 a\par b\line c\
d\tab e})",
         "a\r\nb\r\nc\r\nd\te"},
        {R"({\rtf1 \'e9\'80\{\\\}\u945?\u-10179?\u-8704?\uc2\u233ab!})", "é€{\\}α😀é!"},
        {R"({\rtf1{\*\generator x;}{\*\unknown {y}}z})", "z"},
        {R"({\rtf1\mac \'8e})", "é"},
        {R"({\rtf1{\fonttbl{\f0 Arial;}{\f1\fcharset161 Arial;}{\f2\fcharset204 Arial;}}\f1\'e1\f2\'e1\f0\'e1})",
         "αбá"},
        {"{\\rtf1 \xE9 \u00e9 \u65e5}", "é é 日"},
        {R"({\rtf1 open {group \b)", "open group "},
        {R"({\rtf1 a}}}b)", "a"},
        {R"(\'e)", ""},
        {R"({\')", ""},
        {R"({x\'01\'zyz})", "xz"},
        {"", ""},
    };
    for (const auto& c : cases) EXPECT_EQ(rich_text_from_rtf(c.rtf).text, c.text) << c.rtf;
    std::string deep(100000, '{');
    EXPECT_EQ(rich_text_from_rtf(deep + "a" + std::string(99999, '}') + "b").text, "ab");
}

TEST(Rtf, ReadsBackWhatIsWritten) {
    const std::uint32_t arial = GetLocalFontIndex("Arial", 12),
                        odd = GetLocalFontIndex("Odd } ゴシック", 20);
    const rich_text text{"Été\r\nx2\tα",
                         {{0,
                           {.font = arial,
                            .size = 12,
                            .face = FACE_BOLD | FACE_STRIKE,
                            .color = 0x123456,
                            .charset = 1},
                           0},
                          {8, {.font = odd, .size = 20, .charset = 1}, 1},
                          {9, {.font = odd, .size = 20, .face = FACE_ITALIC, .charset = 1}, -1}}};
    EXPECT_EQ(rich_text_from_rtf(rich_text_to_rtf(text)), text);
}

TEST(Rtf, PartsTheCellsAndRowsOfTables) {
    const char* rtf = R"({\rtf1 a\cell\cell b\cell\row\pard\intbl{\b c}\cell d\cell\row})";
    EXPECT_EQ(rich_text_from_rtf(rtf).text, "a\t\tb\r\nc\td\r\n");
}

TEST(Rtf, ListsStyleRuns) {
    const char* rtf = R"({\rtf1{\fonttbl\f0 Helvetica;}\f0\fs24 ab\b c\b0 d})";
    const std::string runs =
        "p: 0, Helvetica, S: 12, C: 40, Fa: 0, p: 2, Helvetica, S: 12, C: 40, Fa: 1, p: 3, "
        "Helvetica, S: 12, C: 40, Fa: 0\n";
    EXPECT_EQ(rtfConvert(rtf, false, "abcd"), "abcd\n" + runs);
    EXPECT_EQ(rtfConvert(rtf, true, "abcd"), runs);
    EXPECT_NE(rtfConvert(R"({\rtf1 a\par\b b})", true, "a\r\nb").find("p: 3"), std::string::npos);
    EXPECT_EQ(rtfConvert(R"({\rtf1\deff2{\fonttbl{\f2 Arial;}}a\f2\fs24 b})", true, "ab"),
              "p: 0, Arial, S: 12, C: 40, Fa: 0\n");  // one style, said twice
    EXPECT_EQ(rtfConvert("{}", false, ""), "");
}
