// The styles of a text in a file.
#include "files/style_runs.h"

#include <gtest/gtest.h>

namespace tirva {
namespace {

TEST(StyleRuns, RtfStandsOnOneLineAndComesBack) {
    struct {
        std::string rtf, line;
    } const cases[] = {
        {"{\\rtf1 a}", "{\\rtf1 a}{}"},
        {"{\\rtf1 {a}\\} b}", "{\\rtf1 {a}\\} b}{}"},
        {"{\\rtf1 abcd\r\n}", "{\\rtf1 abcd\\'0d\\'0a}{11,12}"},
    };
    for (const auto& c : cases) {
        std::string line;
        _append_rtf_info(c.rtf, line);
        EXPECT_EQ(line, c.line);
        text_cursor in{line};
        EXPECT_EQ(_read_rtf(in), c.rtf);
        EXPECT_TRUE(in.done());
    }
    text_cursor open{"{\\rtf1 {never closed}\r\n}"};
    EXPECT_EQ(_read_rtf(open), "");
}

}  // namespace
}  // namespace tirva
