// The quick way for one line in one style, against the full layout.
#include "qt/plain_line.h"

#include "figure/text_record.h"
#include "qt/qt_graf_port.h"
#include "qt/text.h"
#include "rendering/fonts.h"
#include "texts/codes.h"

#include <gtest/gtest.h>

namespace tirva {
namespace {

rich_text in(const char* family, int size, unsigned short face, const char* words) {
    return {words, {{0, {GetLocalFontIndex(family, size), size, face, 0x204080}}}};
}

QImage drawn(const text_layout& text, double density) {
    const auto picture = QtBitmap::create(260, 40, density);
    picture->port()->drawText(text, 7, 3, 1);
    return picture->image;
}

TEST(PlainLine, IsMeasuredAndDrawnAsTheFullLayoutIs) {
    for (const char* words :
         {"A", "11.71 cm", "-111", "(1,10; 7)", "52.3 °", "AVA To Y. 11", " A f"})
        for (const rich_text& text : {in("Arial", 12, 0, words), in("Arial", 20, FACE_BOLD, words),
                                      in("Times New Roman", 14, FACE_ITALIC, words)}) {
            SCOPED_TRACE(words + (" at " + std::to_string(text.runs[0].style.size)));
            const auto line = QtPlainLine::of(text, 0, 0);
            const QtTextLayout full(text, 0, 0);
            ASSERT_TRUE(line);
            EXPECT_EQ(line->width(), full.width());
            EXPECT_EQ(line->height(), full.height());
            const int end = int(text.text.size());
            for (int from : {0, end / 2}) {
                EXPECT_EQ(line->range(from, end).left, full.range(from, end).left);
                EXPECT_EQ(line->range(from, end).right, full.range(from, end).right);
            }
            for (int x : {-5, 13, 500}) EXPECT_EQ(line->position({x, 5}), full.position({x, 5}));
            for (double density : {1., 1.5, 2.})
                EXPECT_TRUE(drawn(*line, density) == drawn(full, density)) << density;
        }
}

TEST(PlainLine, LeavesTheRestToTheFullLayout) {
    EXPECT_FALSE(QtPlainLine::of(in("Arial", 12, 0, "a\r\nb"), 0, 0));
    EXPECT_FALSE(QtPlainLine::of(in("Arial", 12, 0, "too long for this"), 40, 0));
    EXPECT_FALSE(QtPlainLine::of(in("Arial", 12, FACE_UNDERLINE, "a"), 0, 0));
    EXPECT_FALSE(QtPlainLine::of(in("Symbol", 12, 0, "a"), 0, 0));
}

}  // namespace
}  // namespace tirva
