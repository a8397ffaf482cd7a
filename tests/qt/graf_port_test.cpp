// Qt's pictures and the ports that draw into them.
#include "qt/qt_graf_port.h"

#include "figure/text_record.h"
#include "qt/qt_system.h"
#include "rendering/fonts.h"
#include "rendering/layers_state.h"

#include <gtest/gtest.h>

#include <ctime>
#include <functional>

using namespace tirva;

namespace {

// What was drawn in black on white: '#' full ink, '+' some, '.' none.
std::string ink(QtBitmap& picture) {
    std::string rows;
    auto& image = picture.image;
    for (int y = 0; y < image.height(); ++y) {
        for (int x = 0; x < image.width(); ++x)
            rows += ".+#"[(qGreen(image.pixel(x, y)) < 255) + (qGreen(image.pixel(x, y)) == 0)];
        rows += '\n';
    }
    return rows;
}

}  // namespace

TEST(GrafPort, PicturesHaveTheSizeAskedForAtAnyDensity) {
    for (double density : {1.0, 1.1, 1.25, 1.35, 2.0})
        for (int size = 1; size < 250; ++size)
            EXPECT_EQ(QtBitmap::create(size, 1, density)->width(), size) << density;
}

TEST(GrafPort, StrokesAtWholeCoordinatesAreSharp) {
    struct Case {
        const char* name;
        double density;
        std::function<void(TMGrafPort&)> draw;
        const char* expected;
    };
    RPoint square[] = {{1, 1}, {5, 1}, {5, 3}, {1, 3}};
    for (auto& c : std::initializer_list<Case>{
             {"thin line with both end pixels", 1, [](auto& p) { p.line(5, 1, 1, 1); },
              ".......\n.#####.\n.......\n.......\n"},
             {"dense screen", 2, [](auto& p) { p.line(1, 0, 1, 1); },
              "..##..\n..##..\n..##..\n..##..\n"},
             {"even width", 1,
              [](auto& p) {
                  p.selectPen({0, 2}), p.line(3, 0, 3, 3);
              },
              "...##..\n...##..\n...##..\n...##..\n"},
             {"diagonal", 1, [](auto& p) { p.line(1, 0, 3, 2); },
              ".+.....\n..#....\n...+...\n.......\n"},
             {"dashes begin at the first pixel", 1,
              [](auto& p) {
                  p.selectPen({0, 1, PEN_DOT}), p.line(0, 1, 6, 1);
              },
              ".......\n#..#..#\n.......\n.......\n"},
             {"and are whole pixels of any screen", 1.5,
              [](auto& p) {
                  p.selectPen({0, 1, PEN_DOT}), p.line(0, 1, 2, 1);
              },
              ".....\n##...\n##...\n"},
             {"outline", 1, [&](auto& p) { p.polygon(square); },
              ".......\n.+###+.\n.#...#.\n.+###+.\n"},
             {"filled rectangle leaves out its far edges", 1,
              [](auto& p) {
                  p.fillRect({1, 1, 5, 3}, 0, true);
              },
              ".......\n.####..\n.####..\n.......\n"},
             {"frame has them", 1,
              [](auto& p) {
                  p.frameRect({1, 1, 5, 3}, 0);
              },
              ".......\n.#####.\n.#...#.\n.#####.\n"},
             {"presentation", 1,
              [](auto& p) {
                  layers.mode_presentation = true, p.selectPen({0, 1, PEN_SOLID, 1}),
                  p.line(1, 1, 4, 1);
              },
              ".......\n.#####.\n.#####.\n.......\n"},
         }) {
        SCOPED_TRACE(c.name);
        auto picture = QtBitmap::create(c.density == 1 ? 7 : 3, c.density == 1 ? 4 : 2, c.density);
        c.draw(*picture->port());
        EXPECT_EQ(ink(*picture), c.expected);
    }
}

TEST(GrafPort, BlendsClipsAndGivesItsStateBack) {
    auto picture = QtBitmap::create(4, 1);
    auto port = picture->port();
    port->drawBackground(0xFF8000);
    port->save();
    port->clip({1, 0, 3, 1});
    port->selectPen({0x00FF00});
    port->fillRect({0, 0, 2, 1}, 0x80FFFF, false);
    port->restore();
    port->line(3, 0, 3, 0);  // the pen from before, unclipped
    EXPECT_EQ(picture->image.pixel(0, 0), 0xFFFF8000);
    EXPECT_EQ(picture->image.pixel(1, 0), 0xFF808000);
    EXPECT_EQ(picture->image.pixel(3, 0), 0xFF000000);
}

TEST(GrafPort, ImagesComeBackAsTheyWere) {
    install_qt_system();
    std::vector<unsigned char> pixels{1,   2, 3, 255, 0, 0,   255, 255,
                                      255, 0, 0, 255, 0, 255, 0,   255};  // bottom row first
    auto image = sys->imageFromPixels(2, 2, pixels);
    ASSERT_TRUE(image);
    EXPECT_EQ(image->pixels(), pixels);
    EXPECT_EQ(sys->decodeImage(image->encoded("png"))->pixels(), pixels);
    EXPECT_FALSE(sys->decodeImage("<html>"));
    EXPECT_FALSE(sys->imageFromPixels(70000, 70000, pixels));

    auto picture = QtBitmap::create(4, 4);
    RPoint quarter_turn[] = {{4, 0}, {4, 4}, {0, 0}};  // top left, top right, bottom left
    picture->port()->drawImage(*image, quarter_turn, true);
    EXPECT_EQ(picture->image.pixel(3, 0), 0xFFFF0000);
    EXPECT_EQ(picture->image.pixel(3, 3), 0xFF00FF00);
    EXPECT_EQ(picture->image.pixel(0, 0), 0xFF010203);
}

// A figure may ask for it: one took ten seconds, and nothing can stop the painter.
TEST(GrafPort, AStarOfLongSidesIsFilledInTime) {
    auto picture = QtBitmap::create(900, 700);
    std::vector<RPoint> corners;
    for (int i = 0; i < 40'000; ++i)
        corners.push_back({std::round(450 + 340 * std::cos(3.1411 * i)),
                           std::round(350 + 340 * std::sin(3.1411 * i))});
    const auto port = picture->port();
    port->selectPen({.style = PEN_NONE});
    port->selectBrush(0);
    const std::clock_t start = std::clock();
    port->polygon(corners);
    EXPECT_LT(std::clock() - start, 3 * CLOCKS_PER_SEC);
    EXPECT_NE(picture->image.pixel(450, 600), 0xFFFFFFFF);
    EXPECT_EQ(picture->image.pixel(50, 50), 0xFFFFFFFF);
}

TEST(TextLayout, SaysWhereACaretStandsAndWhatIsMarked) {
    install_qt_system();
    const auto lay_out = [](const char* words, int width) {
        return sys->layout({words, {{0, {.size = 16}}}}, width);
    };
    // Two Hebrew letters, then Latin ones: both are written from the middle outwards.
    const auto mixed = lay_out("\u05D0\u05D1cd ", 0);
    const int hebrew = mixed->range(0, 4).right;
    EXPECT_NEAR(mixed->caret({0}).left, hebrew, 1);
    EXPECT_NEAR(mixed->caret({4}).left, 0, 1);
    EXPECT_EQ(mixed->place({2, 5}).byte, 4);
    const auto marked = mixed->marked(2, 5, 0, 5);
    ASSERT_EQ(marked.size(), 2u);
    EXPECT_NEAR(marked[0].left, 0, 1);
    EXPECT_LT(marked[0].right, hebrew);
    EXPECT_NEAR(marked[1].left, hebrew, 1);

    const auto letters = lay_out("e\u0301\U0001F1EB\U0001F1F7\U0001F469\u200D\U0001F52C ", 0);
    std::vector<int> forth, back;
    for (int at = 0; at < 22;) forth.push_back(at = letters->next_letter(at, true));
    for (int at = 22; at > 0;) back.push_back(at = letters->next_letter(at, false));
    EXPECT_EQ(forth, (std::vector{3, 11, 22}));
    EXPECT_EQ(back, (std::vector{11, 3, 0}));

    // The place at a hyphen where the line breaks belongs to both lines, one at a blank to one.
    const auto broken = lay_out("semi-circle one ", 60);
    const caret_place end = broken->line_edge({0}, true);
    EXPECT_EQ(end.byte, 5);
    EXPECT_LT(broken->caret(end).top, broken->caret({5}).top);
    EXPECT_EQ(broken->line_edge({5}, true).byte, 11);
    EXPECT_EQ(lay_out("a 1\036234 ", 30)->line_edge({0}, true).byte, 1);
}

TEST(TextLayout, PlacesCountInBytes) {
    install_qt_system();
    car_info style{.size = 20};
    rich_text text{"\u00e9a\r\nx2b", {{0, style}, {6, style, 1}, {7, style}}};
    auto layout = sys->layout(text, 0);
    auto second_line = layout->range(5, 6);
    EXPECT_EQ(second_line.left, 0);
    EXPECT_NEAR(second_line.top, layout->height() / 2, 1);
    auto accent = layout->range(0, 2), a = layout->range(2, 3), raised = layout->range(6, 7),
         b = layout->range(7, 8);
    EXPECT_GT(a.left + 1, accent.right - 1);
    EXPECT_LT(raised.right - raised.left, b.right - b.left);  // two thirds of the size
    EXPECT_EQ(layout->position({a.right, 3}), 3);
    EXPECT_EQ(layout->position({1, second_line.top + 3}), 5);
    EXPECT_EQ(layout->position({1000, 1000}), 8);
    EXPECT_GT(sys->layout({"one two three", {{0, style}}}, 50)->height(), 60);

    // As programs for the Mac call it.
    car_info times{.font = addMacFont("Times New Roman", 20), .size = 20},
        times_too{.font = addMacFont("TimesNewRomanPSMT", 20), .size = 20};
    EXPECT_EQ(sys->layout({"words", {{0, times_too}}}, 0)->width(),
              sys->layout({"words", {{0, times}}}, 0)->width());
    car_info symbol{.font = addMacFont("Symbol", 20), .size = 20};
    EXPECT_EQ(sys->layout({"p", {{0, symbol}}}, 0)->width(),
              sys->layout({"π", {{0, style}}}, 0)->width());
}

// Figures come from web pages. Each of these took minutes.
TEST(TextLayout, OddTextsAreLaidOutInTime) {
    install_qt_system();
    rich_text spotted{std::string(100000, 'a'), {}};
    for (int i = 0; i < 100000; ++i) spotted.runs.push_back({i, {.size = 12 + i % 2}});
    const std::clock_t start = std::clock();
    EXPECT_GT(sys->layout({std::string(300000, 'a'), {{0, {.size = 12}}}}, 20)->height(), 10000);
    EXPECT_GT(sys->layout(spotted, 300)->height(), 10000);
    EXPECT_LT(std::clock() - start, 10 * CLOCKS_PER_SEC);
}
