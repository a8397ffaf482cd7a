// What a file can ask for is bounded, and what it loses is told. The bounds are lowered here; the
// figures of tests/fuzz/hostile meet the real ones in tests/fuzz/hostile.txt.
#include "base/files.h"
#include "base/meanwhile.h"
#include "base/numbers.h"
#include "base/strings.h"
#include "conics/loci.h"
#include "conics/state.h"
#include "editing/redraw.h"
#include "figure/file_codes.h"
#include "figure/object_type.h"
#include "figure/reading.h"
#include "figure/state.h"
#include "files/figure_files.h"
#include "files/recognition.h"
#include "qt/qt_system.h"
#include "rendering/codes.h"
#include "rendering/drawing_time.h"
#include "support/figure_fixture.h"
#include "support/pictures.h"

#include <algorithm>
#include <ctime>
#include <functional>

namespace tirva {
namespace {

struct Bounds : FigureTest {
    static std::string hostile(const std::string& name) {
        return read_file(TESTS_DIR "/fuzz/hostile/" + name + ".fig").value();
    }
    // With what is left of the allowance.
    static bool read(const std::string& text) {
        return which_file_type(text) == FILE_FIGURE && read_figure_fromStr(text, "");
    }
    // Three points, then these records.
    static std::string with(const std::string& records) {
        const std::string text = hostile("nested_loci");
        return text.substr(0, text.find("6: Cir")) + records;
    }
};

TEST_F(Bounds, LociShareOneBudgetAndKeepTheirCountOfSamples) {
    const std::int64_t share = 60'000;  // while there are few
    loci.budget = 16 * share;
    SmallDevice device(40, 30, true);
    for (const char* name : {"nested_loci", "families", "crossed_loci"}) {
        ASSERT_TRUE(read_figure_from_file(hostile(name), "")) << name;
        const std::int64_t before = loci.done;
        draw_all_object(&device, LAYER_ALL);
        for (object* o = figure->first; o; o = o->next) o->type->distance(o, {900, 900});
        EXPECT_GT(loci.done - before, share) << name;
        EXPECT_LT(loci.done - before, 6 * share) << name;
        EXPECT_EQ(figure->last->math_info.nb_pts(), 1000) << name;
    }
}

TEST_F(Bounds, ALocusWithFewerSamplesIsStillWhole) {
    loci.budget = 3000;
    ASSERT_TRUE(read_figure_from_file(hostile("nested_loci"), ""));
    const auto& points = lieu_a_jour(ind2ptr(13)).points;
    EXPECT_LT(points.size(), 200u);
    ASSERT_GT(points.size(), 16u);
    EXPECT_EQ(points.back().step, 1000);
    EXPECT_TRUE(std::all_of(points.begin(), points.end() - 1, std::mem_fn(&locus_point::linked)));
}

// The clock goes on by ten milliseconds whenever it is asked.
struct SlowWork : System {
    std::uint32_t now = 0;
    std::uint32_t processorTime() override { return now += 10; }
};

TEST_F(Bounds, ADrawingStopsWhenItsTimeIsUp) {
    std::string
        family =
            "6: Seg, Const: 3, 5, \n\n7: Pt/, Const: 6, Val: 0 3\n\n8: Seg, Const: 7, 4, \n\n"
            "9: Locus, Const: 7, 8, unlk pts, locus, nb pts: 1000, \n\n",
        points;
    for (int i = 6; i < 1000; ++i)
        points += std::to_string(i) + ": Pt, Val: " + number_text(i / 50. - 11) + " -7\n\n";
    for (const std::string& records : {family, points}) {
        ASSERT_TRUE(read_figure_from_file(with(records), ""));
        const std::string before = mise_a_plat_figure();
        const auto inked = [](std::uint32_t time) {
            SmallDevice device(900, 600, false);
            device.portRect = {-450, -300, 450, 300};
            const drawing_time limit(time);
            draw_all_object(&device, LAYER_ALL);
            int count = 0;
            for (int y = 0; y < 600; ++y)
                for (int x = 0; x < 900; ++x) count += device.at(x, y) != BLANC;
            return count;
        };
        const auto whole = inked(drawing_time::ON_PAPER);
        SlowWork slow;
        const meanwhile working(sys, static_cast<System*>(&slow));
        EXPECT_EQ(inked(drawing_time::ON_PAPER), whole);
        const auto part = inked(drawing_time::ON_SCREEN);
        EXPECT_GT(part, whole / 20);
        EXPECT_LT(part, whole / 2);
        EXPECT_LT(slow.now, 13000u);
        EXPECT_EQ(mise_a_plat_figure(), before);
    }
}

TEST_F(Bounds, AStepHasTheValuesThatItsConstructionNeeds) {
    ASSERT_TRUE(read_figure_from_file(hostile("many_values"), ""));
    for (object* o = figure->first; o; o = o->next) ASSERT_LE(o->values.size(), 3u);
}

TEST_F(Bounds, MacrosEndWithTheLastWholeApplication) {
    reading.allowance.size = 1800 * SIZE_OF_OBJECT;
    EXPECT_FALSE(read(hostile("many_steps")));
    EXPECT_EQ(figure->count, 5u + 3 * 501);
    EXPECT_TRUE(read_figure_from_file(mise_a_plat_figure(), ""));
    EXPECT_EQ(figure->count, 5u + 3 * 501);
}

TEST_F(Bounds, AnImageIsUnpackedOnceOrLeftOut) {
    install_qt_system();
    reading.allowance.pixels = 2000 * 2000;
    ASSERT_TRUE(read(hostile("one_image")));
    ASSERT_TRUE(figure->last->image->image);
    EXPECT_EQ(figure->last->image->image, figure->last->prev->image->image);

    identificateur_fichier();
    reading.allowance.pixels = 2000 * 2000 - 1;
    EXPECT_FALSE(read(hostile("one_image")));
    EXPECT_EQ(figure->count, 205u);
    EXPECT_FALSE(figure->last->image->image);
}

TEST_F(Bounds, ImagesLaidIntoPolygonsCountByTheirArea) {
    auto triangles = [](const std::string& corner) {
        std::string records = "6: Pt, Val: " + corner + "\n\n";
        for (int i = 7; i < 207; ++i)
            records += std::to_string(i) + ": Tr, Const: 4, 5, 6, \nBitmap:a.bmp, \n\n";
        return with(records);
    };
    EXPECT_TRUE(read_figure_from_file(triangles("3 3"), ""));
    EXPECT_FALSE(read_figure_from_file(triangles("30 30"), ""));
    EXPECT_LT(figure->count, 100u);
}

// Each goes round its polygon, so that thousands of them would take minutes at every step of a
// drag.
TEST_F(Bounds, WhatIsComputedFromLargeObjectsIsCounted) {
    std::string large;
    for (int i = 0; i < 1000; ++i) large += i % 2 ? " 4" : i % 4 ? " 5" : " 3";
    large = "6: Pol, Const:" + large + ", \n\n";
    const struct {
        const char* record;
        std::int64_t work;
        unsigned objects;
    } cases[] = {
        {"Lgth, Const: 6, ", 100'000, 103},
        {"Area, Const: 6, ", 1'100'000, 102},
        {"Pt/, Const: 6, Val: 1 1", 100'000, 103},
        {"Pt, Val: 1 1", 100'000, 406},
    };
    for (const auto& [record, work, objects] : cases) {
        std::string all = large;
        for (int i = 7; i < 407; ++i) all += std::to_string(i) + ": " + record + "\n\n";
        EXPECT_TRUE(read_figure_from_file(with(all), "")) << record;
        EXPECT_EQ(figure->count, 406u) << record;
        identificateur_fichier();
        reading.allowance.work = work;
        EXPECT_EQ(read(with(all)), objects == 406) << record;
        EXPECT_EQ(figure->count, objects) << record;
    }
}

// They bound their own work, so that no record is dropped for it.
TEST_F(Bounds, CrossingsWithLociAreAllRead) {
    std::string records =
        "6: Cir, Const: 4, 5, \n\n7: Pt/, Const: 6, Val: 4 0\n\n8: Mid, Const: 3, 7, \n\n"
        "9: Locus, Const: 7, 8, lk pts, locus, nb pts: 1000, \n\n";
    for (int i = 10; i < 170; i += 4)
        records += std::to_string(i) + ": Pt, Val: " + number_text(i / 50.) + " 0\n\n" +
                   std::to_string(i + 1) + ": Line, Const: 3, " + std::to_string(i) + ", \n\n" +
                   std::to_string(i + 3) + ": Int, Const: " + std::to_string(i + 1) +
                   ", 9, int ind:0x0, \n\n";
    identificateur_fichier();
    reading.allowance.work = 100'000;
    EXPECT_TRUE(read(with(records)));
    EXPECT_EQ(figure->count, 169u);
}

TEST_F(Bounds, AMeasureWithoutSettingsLeavesTheNextRecordAlone) {
    const std::string segment = "\r\n7: Seg, Const: 3, 4, \r\n\r\n";
    ASSERT_TRUE(read_figure_from_file(
        with("6: Lgth, Const: 3, 4, Val: 0 0 0, nA, nP, \r\n" + segment), ""));
    EXPECT_EQ(figure->last->construction, &classe_segment);
    EXPECT_EQ(figure->last->prev->settings.nbre_decimales & 127, 2);
    ASSERT_TRUE(
        read_figure_from_file(with("6: Num, Val: 0 0 4.5, nA, nP, \r\n4.5\r\n" + segment), ""));
    EXPECT_EQ(figure->last->construction, &classe_segment);
    EXPECT_EQ(figure->last->prev->values[0].info.rayon, 4.5);
}

TEST_F(Bounds, ATextMayQuoteTheLineBeforeTheImages) {
    EXPECT_TRUE(read_figure_from_file(
        with("6: Text, Val: 0 0 0, nA, nP, \r\n\"One\r\n************ BITMAPS ************\r\n"
             "Two\"\r\nTP: 0, 0, TS: 3, 1\r\n\r\n7: Seg, Const: 3, 4, \r\n\r\n"),
        ""));
    EXPECT_EQ(figure->last->construction, &classe_segment);
    const std::string frame = "TP: 1, 2, TS: 3, 1\r\n",
                      style = "p: 0, Arial, S: 12 C: 40 Fa: 0\r\n";
    EXPECT_TRUE(read_figure_from_file(
        with("6: Col?, Const: 3, 4, 5, \r\nTr: " + frame + "\"Yes\"\r\n" + style + "Fa: " + frame +
             "\"No\r\n************ BITMAPS ************\r\n\"\r\n" + style +
             "\r\n7: Seg, Const: 3, 4, \r\n\r\n"),
        ""));
    EXPECT_EQ(figure->last->construction, &classe_segment);
}

TEST_F(Bounds, WhatIsShownOftenIsShort) {
    std::string texts = "6: Text, Val: 0 0 0, nA, nP, \r\n\"" + std::string(60'000, 'w') +
                        "\"\r\nTP: 0, 0, TS: 3, 1\r\n\r\n";
    for (int i = 7; i < 1000; ++i)
        texts += std::to_string(i) +
                 ": Text, inc.elmts: 6, Val: 0 0 0, nA, nP, \r\n\"\"#\"\r\n"
                 "TP: 0, 0, TS: 3, 1\r\n\r\n";
    ASSERT_TRUE(read_figure_from_file(with(texts), ""));
    std::size_t bytes = 0;
    for (object* o = figure->first; o; o = o->next)
        if (o->text()) bytes += o->text()->shown.text.size();
    EXPECT_GE(bytes, 60'000u);
    EXPECT_LT(bytes, 8'000'000u);

    const std::string name = std::string(198, 'n') + "é" + std::string(600'000, 'n');
    ASSERT_TRUE(read_macro_from_file(
        "Macro Tirva Vexa vers. MS-Windows (MAC 1.40)\r\n\r\nM, " + name +
        "\r\nMth: 0\r\nCN:1, ON:1, FN:1, PO:0\r\nCT:\r\npoint, CS 0, \r\nConst:\r\n"
        "Sym, Mth:0, 1, CN:2, VN:1, Const: 1 1\r\n"));
    EXPECT_EQ(build.Tclasse.back()->short_name, name.substr(0, 198));
}

TEST_F(Bounds, AMacroHasNoStepThatCannotBeBuilt) {
    const std::string heading =
        "Macro Tirva Vexa vers. MS-Windows (MAC 1.40)\r\n\r\nM, no name\r\n"
        "Mth: 0\r\nCN:2, ON:1, FN:1, PO:0\r\nCT:\r\n"
        "point, CS 0, \r\nsegment, CS 2, \r\nConst:\r\n";
    const struct {
        const char *name, *step;  // on a point, and on a segment after its ends
        bool good = false;
    } cases[] = {
        {"a midpoint", "Mid, Mth:0, 1, CN:2, VN:1, Const: 1 2\r\n", true},
        {"the middle of any side", "Mid, Mth:1, 1, CN:1, VN:1, Const: 4\r\n", true},
        {"a polygon", "Pol, Mth:0, 1, CN:3, VN:4, Const: 1 2 3\r\n", true},
        {"a text", "Text, Mth:0, 1, CN:0, VN:3, \r\n\"One\"\r\n", true},
        {"a method for other parents", "Mid, Mth:1, 1, CN:2, VN:1, Const: 1 2\r\n"},
        {"a parent of another kind", "Mid, Mth:0, 1, CN:2, VN:1, Const: 1 4\r\n"},
        {"a parent too many", "Mid, Mth:0, 1, CN:3, VN:1, Const: 1 2 3\r\n"},
        {"a polygon without corners", "Pol, Mth:0, 1, CN:0, VN:4, \r\n"},
        {"a spring", "Spr, Mth:0, 1, CN:2, VN:2, Const: 1 2\r\n"},
        {"a button", "Button, Mth:0, 1, CN:0, VN:1, \r\n"},
        {"a table", "Table, Mth:0, 1, CN:0, VN:1, \r\n"},
        {"cut before the parents", "Mid, Mth:0, 1, CN:"},
        {"cut in a parent's place", "Mid, Mth:0, 1, CN:2, VN:1, Const: 1 1"},
        {"cut in a text", "Text, Mth:0, 1, CN:0, VN:3, \r\n\"One"},
    };
    for (const auto& [name, step, good] : cases)
        EXPECT_EQ(read_macro_from_file(heading + step), good) << name;
}

TEST_F(Bounds, DamageIsToldAndWhatCameBeforeStays) {
    const struct {
        const char *name, *records;
        unsigned objects;
    } cases[] = {
        {"a number used before", "6: Seg, Const: 3, 4, \r\n\r\n6: Cir, Const: 4, 5, \r\n\r\n", 6},
        {"cut in a value", "6: Seg, Const: 3, 4, \r\n\r\n7: Pt, Val: 1.5", 6},
        {"cut in a number", "6: Seg, Const: 3, 4, \r\n\r\n7", 6},
        {"cut in the settings", "6: Seg, Const: 3, 4, \r\ncolor:R, th", 5},
        {"cut in a text", "6: Text, Val: 0 0 0, nA, nP, \r\n\"One\r\n\r\nTw", 6},
        {"cut in an image", "************ BITMAPS ************\r\n\r\na.bmp\r\nAAAA\r\n", 5},
    };
    for (const auto& [name, records, objects] : cases) {
        EXPECT_FALSE(read_figure_from_file(with(records), "")) << name;
        EXPECT_EQ(figure->count, objects) << name;
    }
}

// Each is a tool, which takes room in all figures.
TEST_F(Bounds, MacrosOfOneFileAreCountedAndSoonTellApart) {
    const std::string step = "Formula, Mth:0, 1, CN:1, VN:1, Const: 1, formula: a*";
    const auto with_macros = [&](int count) {  // they differ in their last step
        std::string all = "Figure Tirva Vexa vers. MS-Windows (MAC 1.40)\r\n\r\nUsed macro\r\n\r\n";
        for (int i = 1; i <= count; ++i) {
            all +=
                "M, no name\r\nMth: 0\r\nCN:1, ON:6, FN:6, PO:0\r\nCT:\r\nnumber, CS 0, "
                "\r\nConst:\r\n";
            for (int factor : {1, 2, 3, 4, 5, i}) all += step + std::to_string(factor) + "\r\n";
            all += "\r\n";
        }
        const std::string figure = with("");
        return all + "Figure description:\r\n\r\n" + figure.substr(figure.find("Window center"));
    };
    const std::size_t before = build.Tclasse.size();
    const std::clock_t start = std::clock();
    ASSERT_TRUE(read_figure_from_file(with_macros(4000), ""));
    EXPECT_LT(std::clock() - start, 4 * CLOCKS_PER_SEC);
    EXPECT_EQ(build.Tclasse.size(), before + 4000);
    ASSERT_TRUE(read_figure_from_file(with_macros(4000), ""));
    EXPECT_EQ(build.Tclasse.size(), before + 4000) << "they are known";
    EXPECT_FALSE(read_figure_from_file(with_macros(5001), ""));
    EXPECT_EQ(reading.complaint, file_too_large_str);
}

TEST_F(Bounds, ImagesThatAreNotThereAreSoonGivenUp) {
    std::string records;
    for (int i = 6; i < 2006; ++i)
        records +=
            std::to_string(i) + ": Pt, Val: 1 1\r\nBitmap:" + std::to_string(i) + "x.bmp, \r\n\r\n";
    records += "************ BITMAPS ************\r\n\r\n";
    for (int i = 0; i < 300'000; ++i) records += "*\r\n";
    const std::clock_t start = std::clock();
    EXPECT_FALSE(read_figure_from_file(with(records), ""));
    EXPECT_LT(std::clock() - start, 4 * CLOCKS_PER_SEC);
    EXPECT_EQ(figure->count, 2005u);
    EXPECT_EQ(reading.complaint, file_too_large_str);
}

}  // namespace
}  // namespace tirva
