// The GIF reader.
#include "rendering/gif.h"

#include "base/files.h"
#include "base/memory.h"

#include <gtest/gtest.h>

#include <QImage>

#include <fstream>

using namespace tirva;

TEST(Gif, ReadsInterlacedImages) {
    const std::string path = TESTS_DIR "/rendering/interlaced.gif";
    auto gif = LoadGIF(path);
    ASSERT_TRUE(gif);
    QImage expected(path.c_str());
    ASSERT_EQ(QSize(gif->width, gif->height), expected.size());
    ASSERT_EQ(gif->data.size(), 40u + 1024 + 24 * 20);
    for (int y = 0; y < gif->height; ++y)
        for (int x = 0; x < gif->width; ++x) {
            int index = gif->data[std::size_t(1064 + (gif->height - 1 - y) * 24 + x)];
            auto colour = little_endian<std::uint32_t>(&gif->data[std::size_t(40 + 4 * index)]);
            auto pixel = expected.pixel(x, y);
            bool same = qAlpha(pixel) ? colour == (pixel & 0xFFFFFF) : index == 8;
            ASSERT_TRUE(same) << x << ' ' << y;
        }
    EXPECT_EQ(gif->transparent, 0);  // its colour is black
}

TEST(Gif, DamagedFilesGiveWhatTheyHold) {
    auto whole = *read_file(TESTS_DIR "/rendering/interlaced.gif");
    auto path = testing::TempDir() + "damaged.gif";
    auto load = [&](const std::string& bytes) {
        std::ofstream(path, std::ios::binary) << bytes;
        return LoadGIF(path);
    };
    EXPECT_FALSE(load(""));
    EXPECT_FALSE(load("GIF89a"));
    EXPECT_FALSE(load("BM" + whole));
    for (std::size_t length = 13; length < whole.size(); length += 7) {
        auto gif = load(whole.substr(0, length));
        EXPECT_TRUE(!gif || gif->width == 24) << length;
    }
    // Codes that name themselves or what doesn't exist yet.
    for (std::size_t i = whole.size() - 100; i < whole.size(); i += 5) {
        auto changed = whole;
        changed[i] = char(~changed[i]);
        auto gif = load(changed);
        EXPECT_TRUE(!gif || gif->height == 20) << i;
    }
}
