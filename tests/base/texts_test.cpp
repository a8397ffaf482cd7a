// Numbers, characters and interface texts.
#include "base/interface_text.h"
#include "base/memory.h"
#include "base/numbers.h"
#include "base/utf8.h"

#include <gtest/gtest.h>

#include <limits>

namespace tirva {
namespace {

TEST(Numbers, RoundToPixelsWhateverTheValue) {
    const double infinity = std::numeric_limits<double>::infinity();
    const struct {
        double v;
        int pixel;
    } cases[] = {
        {2.5, 3}, {-2.5, -2}, {-2.51, -3}, {1e300, PIXEL_LIMIT}, {-infinity, -PIXEL_LIMIT}};
    for (auto [v, pixel] : cases) EXPECT_EQ(to_pixel(v), pixel) << v;
    EXPECT_FALSE(drawable(1.0, std::nan("")));
    EXPECT_TRUE(drawable(infinity, 0.0));
    EXPECT_EQ(to_int(-7.9), -7);
}

TEST(Numbers, HaveAPointInFilesAndNothingElseIsRead) {
    EXPECT_EQ(number_text(-0.1), "-0.1");
    EXPECT_EQ(number_text(2.0 / 3, "%.2f"), "0.67");
    EXPECT_EQ(number_text(1e308, "%.127f").substr(309), "." + std::string(127, '0'));
    const struct {
        const char* text;
        std::size_t taken;
        double value;
    } cases[] = {{" 1.5e1cm", 6, 15}, {"+2,5", 2, 2}, {"-.5", 3, -0.5},
                 {"+-1", 0, 9},       {"nan", 0, 9},  {"inf", 0, 9},
                 {"1e999", 0, 9},     {"", 0, 9},     {"  ", 0, 9}};
    for (auto [text, taken, expected] : cases) {
        double value = 9;
        EXPECT_EQ(read_number(text, value), taken) << text;
        EXPECT_EQ(value, expected) << text;
    }
}

TEST(Characters, AreWalkedBothWaysThroughDamagedTexts) {
    // a, e acute, euro sign, an emoji, a stray continuation, a cut character
    const std::string text = "a\u00e9\u20ac\U0001F600\x80\xE2\x82";
    std::vector<std::size_t> starts;
    std::u32string read;
    for (std::size_t at = 0; at < text.size(); at += _mbclen(text, at)) {
        starts.push_back(at);
        read += character_at(text, at);
    }
    EXPECT_EQ(starts, (std::vector<std::size_t>{0, 1, 3, 6, 10, 11, 12}));
    EXPECT_EQ(read, U"a\u00e9\u20ac\U0001F600\uFFFD\uFFFD\uFFFD");
    for (std::size_t i = 1; i < starts.size(); ++i)
        EXPECT_EQ(_mbsdec(text, starts[i]), starts[i - 1]);
    EXPECT_EQ(_mbsdec(text, text.size()), starts.back());

    std::string written;
    for (char32_t c : U"a\u00e9\u20ac\U0001F600") append_character(written, c);
    EXPECT_EQ(written.substr(0, 10), text.substr(0, 10));
}

TEST(InterfaceTexts, TakeTheirArguments) {
    const struct {
        const char *text, *filled;
    } cases[] = {{"no placeholder, 100 %", "no placeholder, 100 %"},
                 {"%2 then %1%1", "B then AA"},
                 {"%0 %x %3", "%0 %x %3"}};  // a translation may ask for too much
    for (auto [text, filled] : cases) EXPECT_EQ(replaceParam(text, {"A", "B"}), filled);
    EXPECT_EQ(replaceParam("%1", {"%1"}), "%1");
    EXPECT_EQ(replaceExponents("x\1+x\2+x\3+x\11"), "x\u00b2+x\u00b3+x^4+x^10");
    EXPECT_EQ(replaceExponents("x\1", true), "x^2");
    EXPECT_EQ(removeAmpersands("&Save && close"), "Save  close");
}

TEST(Blocks, KnowTheirSizeAndLeaveOthersAlone) {
    int* block = nullptr;
    ASSERT_TRUE(check_memory_size(block, 3, sizeof(int)));
    block[2] = 7;
    ASSERT_TRUE(check_memory_size(block, 100, sizeof(int)));
    EXPECT_EQ(GlobalSize(block), 400u);
    EXPECT_EQ(block[2], 7);
    EXPECT_EQ(block[99], 0);
    int* same = block;
    ASSERT_TRUE(check_memory_size(block, 1, sizeof(int)));
    EXPECT_EQ(block, same);
    free_special(block);
    EXPECT_EQ(block, nullptr);

    alignas(16) char foreign[64] = {};
    char* inside = foreign + 32;
    free_special(inside);
    EXPECT_EQ(inside, foreign + 32);
    EXPECT_EQ(GlobalAlloc(0, SIZE_MAX), nullptr);
}

TEST(Blocks, ReadFileFieldsOnAnyMachine) {
    const unsigned char bytes[] = {1, 2, 3, 0xFF};
    EXPECT_EQ(little_endian<std::int32_t>(bytes), -0xFCFDFF);
    EXPECT_EQ(little_endian<std::uint16_t>(bytes), 0x201);
    EXPECT_EQ(big_endian<std::uint32_t>(bytes), 0x010203FFu);
    std::string out;
    append_little_endian(out, std::int32_t(-0xFCFDFF));
    EXPECT_EQ(out, "\1\2\3\xFF");
}

}  // namespace
}  // namespace tirva
