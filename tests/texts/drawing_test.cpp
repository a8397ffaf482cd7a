// Texts, their frames, and tables as they are drawn.
#include "texts/drawing.h"

#include "base/palette.h"
#include "figure/codes.h"
#include "figure/figure.h"
#include "figure/hit_state.h"
#include "figure/registry.h"
#include "figure/state.h"
#include "figure/types.h"
#include "platform/state.h"
#include "qt/qt_system.h"
#include "rendering/fonts.h"
#include "rendering/layers_state.h"
#include "support/pictures.h"
#include "texts/codes.h"
#include "texts/records.h"
#include "texts/state.h"
#include "texts/tables.h"

#include <gtest/gtest.h>

using namespace tirva;

namespace {

struct TextDrawing : testing::Test {
    tirva_win_info figure;
    object text;

    TextDrawing() {
        build.info = &figure;
        text.type = &text_type;
        text.construction = &classe_text;
        text.texts = {tenew(100, 100, 60, 40, "words")};
        text.texts[0].style = {.size = 12};
        text.settings.Color = text.settings.FillColor = BLANC;
    }
};

}  // namespace

TEST_F(TextDrawing, TheFrameHasHandles) {
    object number;
    number.type = &nombre_type;
    text.included = {{.object = &number,
                      .number = 3,
                      .inc_obj_box = {{5, 2}, {BOX_EDGE, 18}, {BOX_EDGE, 18}, {BOX_EDGE, 18}}}};
    const struct {
        int x, y, part;
    } cases[] = {
        {93, 93, PART_TOP_LEFT},
        {130, 93, PART_TOP},
        {167, 93, PART_TOP_RIGHT},
        {93, 120, PART_LEFT},
        {130, 130, PART_TEXT},
        {167, 124, PART_RIGHT},
        {93, 147, PART_BOTTOM_LEFT},
        {130, 147, PART_BOTTOM},
        {167, 147, PART_BOTTOM_RIGHT},
        {92, 93, 0},    // out of reach
        {110, 95, 0},   // between two handles
        {100, 120, 0},  // on the edge
        {159, 110, PART_TEXT + 3},
        {104, 110, PART_TEXT},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(dist_text(&text, {c.x, c.y}), c.part != 0) << c.x << ' ' << c.y;
        EXPECT_EQ(hit.which_part, c.part) << c.x << ' ' << c.y;
    }
    number.texts = text.texts;
    number.display_flags = DISPLAY_IN_TEXT;
    EXPECT_EQ(dist_text(&number, {130, 130}), 0);
    EXPECT_EQ(dist_name(&text, {130, 130}), 0);
}

TEST_F(TextDrawing, GroundAndFrameOfATextAndOfALabel) {
    QtSystem qt;
    sys = &qt;
    object point = text;
    point.type = &point_type;
    point.construction = &classe_point;
    point.label_settings = {{.Color = BLEU, .FillColor = JAUNE, .opaque = 1, .dot_style = {1, 1}}};
    text.settings.Color = ROUGE;
    text.settings.FillColor = JAUNE;
    text.settings.opaque = 1;

    SmallDevice device(200, 200, false);
    const int left = 100 - 4, right = 160 + 3, y = 138;  // below the words
    auto draw = [&](auto function, object* obj) {
        EraseBitmapDD(&device);
        function(&device, obj);
        return std::array{device.at(left, y), device.at(right - 2, y), device.at(right, y)};
    };
    EXPECT_EQ(draw(DrawTMTexte, &text), (std::array{ROUGE, JAUNE, ROUGE}));
    EXPECT_EQ(draw(DrawTMLabel, &point), (std::array{BLEU, JAUNE, BLEU}));
    EXPECT_EQ(draw(DrawTMLabel, &text), (std::array{BLANC, BLANC, BLANC}));
    EXPECT_EQ(point.settings.Color, BLANC);
    figure.active_text = &text;
    EXPECT_EQ(draw(DrawTMTexte, &text), (std::array{BLANC, BLANC, BLANC}));
    EXPECT_NE(device.text().find_first_of("#x"), std::string::npos);  // its words are there
    MessageTarget box;
    windows.texteditwindow = &box;
    draw(DrawTMTexte, &text);
    EXPECT_EQ(device.text().find_first_of("#x"), std::string::npos);
    sys = &no_system;
}

TEST_F(TextDrawing, TablesOfAnyShapeAreDrawn) {
    QtSystem qt;
    sys = &qt;
    object number, words = text, table = text;
    number.type = &nombre_type;
    words.texts[0].text = "MMMM$1$";
    words.included = {{.object = &number, .number = 1}};
    table.type = &table_type;
    table.construction = &classe_tabulate;
    table.settings.Color = NOIR;
    figure.first = &words;
    table.parents = {&words, &number, nullptr, nullptr, &number};
    table.texts[0] = tenew(0, 0, 1 << 30, 1 << 30);
    table.texts[0].style = {.size = 12};
    table.texts[0].colwidth = {-5, 0, 30};
    table.texts[0].rows = {{"111"}, {"222", "-", "333333333333"}};
    SmallDevice device(300, 60, false);
    SelectFontDD(&device, table.texts[0].style);
    const int numbers = StringWidthDD(&device, "999") + 5, line = device.fi.highline;
    auto ink_in = [&](int left, int top, int right, int bottom) {
        int count = 0;
        for (int y = top; y < bottom; ++y)
            for (int x = left; x < right; ++x) count += device.at(x, y) != BLANC;
        return count;
    };
    DrawTMTable(&device, &table);
    for (int x : {numbers, numbers + 70, numbers + 140, numbers + 170, numbers + 240}) {
        EXPECT_GT(ink_in(x, 2, x + 1, line - 2), 2) << x;  // the dots of a column's line
    }
    EXPECT_GT(ink_in(numbers + 2, 2, numbers + 60, line - 1), 20);     // "MMMM"
    EXPECT_EQ(ink_in(numbers + 72, 2, numbers + 138, line - 1), 0);    // a column without parent
    EXPECT_GT(ink_in(numbers + 142, 2, numbers + 168, line - 1), 20);  // found by its number
    table.texts[0].size.width = 100;
    layers.staticdisplaydevice = &device;
    widen_table(&table);
    EXPECT_EQ(table.texts[0].size.width, numbers + 140);  // for two columns
    textedit.part_of_table_to_draw = TABLE_LAST_ROW;
    EraseBitmapDD(&device);
    DrawTMTable(&device, &table);
    EXPECT_EQ(ink_in(0, 0, 300, 2 * line), 0);
    EXPECT_GT(ink_in(0, 2 * line, 300, 60), 20);
    sys = &no_system;
}
