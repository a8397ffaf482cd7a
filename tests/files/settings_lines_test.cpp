// The line of a record that holds an object's look.
#include "files/settings_lines.h"

#include "base/palette.h"
#include "catalogue/classes.h"
#include "figure/codes.h"

#include <gtest/gtest.h>

namespace tirva {
namespace {

TEST(SettingsLines, WhatIsReadIsWrittenAgain) {
    init_constructions_methods();
    struct {
        int type;
        const char* line;
    } const cases[] = {
        {TYPE_POINT, "color:Bl, COLOR 255 0 0, "},
        {TYPE_POINT, "color:R, PLUS, COLOR 1 2 254, "},
        {TYPE_POINT, "default settings, "},
        {TYPE_ANGLE, "marks nb:3, "},
        {TYPE_LINE, "thicker, SL:2 0.5 -1, invisible, trace, sticky, "},
        {TYPE_NUMBER, "NbD:130, FD, cm2, "},
        {TYPE_NUMBER, "NbD:2, nFD, WU, "},
        {TYPE_BUTTON, "fill color:W, FCOLOR 255 255 255, "},
    };
    for (const auto& c : cases) {
        text_cursor in{c.line};
        read_settings read;
        std::string line;
        EXPECT_TRUE(read_obj_settings(in, c.type, read));
        EXPECT_TRUE(in.done());
        settings_to_string(nullptr, read.settings, c.type, false, line);
        EXPECT_EQ(line, c.line);
    }
}

TEST(SettingsLines, ReadsWhatOthersWrite) {
    init_constructions_methods();
    auto read = [](int type, const char* line) {
        text_cursor in{line};
        read_settings s;
        EXPECT_TRUE(read_obj_settings(in, type, s));
        return s.settings;
    };
    EXPECT_EQ(read(TYPE_NUMBER, "NbD:-2, FD, deg, ").nbre_decimales, 130);
    EXPECT_EQ(read(TYPE_POINT, "color:nosuch, ").Color, COLOR_DEFAULT);
    EXPECT_EQ(read(TYPE_POINT, "color:V, thin, ").Color, VIOLET);

    text_cursor in{"Param color:green:4, red:3, "};
    color_numbers numbers;
    EXPECT_TRUE(read_obj_paramcolor(in, numbers));
    EXPECT_EQ(numbers.color, (std::array<std::uint32_t, 3>{0, 4, 0}));  // red comes before green
}

}  // namespace
}  // namespace tirva
