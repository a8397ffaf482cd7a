// The previous edition and the TI-92 family.
#include "base/files.h"
#include "base/numbers.h"
#include "base/palette.h"
#include "figure/macro.h"
#include "files/exchange/exchange_fixture.h"
#include "files/exchange/ti92_file.h"
#include "files/exchange/which_numbers.h"
#include "files/macro_files.h"

namespace tirva {
namespace {

using namespace std::string_literals;

std::string sample(const std::string& name) {
    return read_file(TESTS_DIR "/files/exchange/samples/" + name).value();
}

struct OldRecords : Exchange {
    // Every kind of record that both formats have, and a macro.
    void take_sample() {
        ASSERT_TRUE(open(sample("all_kinds.fig")));
        keep_opened();
    }
    bool open_previous(const std::string& records, const std::string& system = "MS-Windows") {
        return open("FIGURE TirvaZev vers. " + system +
                    " 1.0\n\nWindow center x: 0 y: 0\n\n"
                    "1: Pt, 0, CN:0, VN:1\nR, W, t, DS:1 1, GT:1, V, nSt\nVal: 0 0\n\n"
                    "2: Cir, 0, CN:1, VN:2\nR, W, t, DS:1 1, GT:0, V, nSt\nConst: 1, Val: 2\n\n" +
                    records);
    }
    static construct_class* macro_called(const std::string& name) {
        for (const auto& construction : build.Tclasse)
            if (construction->name == name) return construction.get();
        return nullptr;
    }
};

// What a figure computes: all that a user would see change.
std::string results_of(const tirva_win_info& figure) {
    std::string all;
    for (const object* obj = figure.first; obj; obj = obj->next) {
        if (is_type(obj, TYPE_GRID, TYPE_INTERSECTION)) continue;
        all += "\n" + obj->construction->short_name + (obj->settings.visible ? "" : " hidden");
        if (!is_type(obj, TYPE_TEXT, TYPE_EQUATION, TYPE_LOCUS, TYPE_PROPERTY))
            all += number_text(std::round(value_of(obj).h) + 0., " %g") +
                   number_text(std::round(value_of(obj).v) + 0., " %g") +
                   number_text(value_of(obj).info.rayon + 0., " %.5g");
        if (obj->text() && !is_type(obj, TYPE_NUMBER)) all += " " + obj->text()->text;
        for (const insert_object& shown : obj->included)
            all += " " + shown.object->construction->short_name;
    }
    return all;
}

TEST_F(OldRecords, EveryKindComesBack) {
    take_sample();
    const auto classes = build.Tclasse.size();
    for (bool calculator : {false, true}) {
        EXPECT_TRUE(open(calculator ? save_figure_TI92(SAVE_TI92, "sample")
                                    : mise_a_plat_figure_tirvaZev()));
        EXPECT_EQ(results_of(*opened), results_of(*figure));
        EXPECT_EQ(build.Tclasse.size(), classes) << "the macro is the one that was there";
    }
    EXPECT_TRUE(user.alerts.empty());
}

// Its text shows it, or did: it doesn't stand beside that as well.
TEST_F(OldRecords, AMacrosMeasureIsNotShownTwice) {
    const std::string measured =
        "Figure Tirva Vexa vers. MS-Windows 1.40\r\n\r\nUsed macro\r\n\r\n"
        "Measured, no name\r\nMth: 0\r\nCN:2, ON:2, FN:2, PO:0\r\nCT:\r\n"
        "point, CS 0, default settings, \r\npoint, CS 0, default settings, \r\nConst:\r\n"
        "Lgth, Mth:1, 1, CN:2, VN:1, Const: 1 2, NbD:1, FD, cm, \r\n"
        "Text, Mth:0, 1, CN:0, VN:3, , inc.elmts: 3, \r\n\"\"#\"\r\n\r\nFigure description:\r\n\r\n"
        "Window center x: 0cm y: 0cm\r\nResolution: 38 ppc\r\n\r\n"
        "1: Pt, Val: 0 0\r\n\r\n2: Pt, Val: 4 0\r\n\r\nMa: Measured, Const: 1 i: 0 2 i: 0\r\n"
        "3: Ma R, F No1, Val: 9 9 0, A, P, \r\nNbD:1, FD, cm, \r\n\r\n";
    for (const char* text :
         {"", "4: Ma R, F No2, inc.elmts: 3, Val: 9 9 0, nA, nP, \r\n\r\n\"\"#\"\r\n\r\n"})
        for (bool calculator : {false, true}) {
            ASSERT_TRUE(open(measured + text));
            keep_opened();
            ASSERT_TRUE(open(calculator ? save_figure_TI92(SAVE_TI92, "a")
                                        : mise_a_plat_figure_tirvaZev()));
            ASSERT_EQ(opened_of(classe_length).size(), 1u);
            EXPECT_TRUE(opened_of(classe_length)[0]->display_flags & DISPLAY_IN_TEXT);
            EXPECT_EQ(opened_of(classe_text).size(), *text ? 1u : 0u);
        }
}

TEST_F(OldRecords, NumbersOfCrossings) {
    const struct {
        int first, second;
        std::uint32_t number, previous, calculator;
    } cases[] = {{TYPE_LINE, TYPE_CIRCLE, 0x10000, 256, 256},
                 {TYPE_SEGMENT, TYPE_CIRCLE, 0x10000, 256, 0},
                 {TYPE_AXES, TYPE_CIRCLE, 0x10001, 258, 258},
                 {TYPE_CIRCLE, TYPE_CIRCLE, 0x10000, 1, 1},
                 {TYPE_CIRCLE, TYPE_CONIC, 0x30000, 3, 3},
                 {TYPE_LINE, TYPE_AXES, 0x10000, 512, 512},
                 {TYPE_TRIANGLE, TYPE_POLYGON, 0x30002, 770, 770},
                 {TYPE_CIRCLE, TYPE_SEGMENT, 0, 0, 1},
                 {TYPE_AXES, TYPE_AXES, 0, 0, 0}};
    for (const auto& c : cases)
        for (bool calculator : {false, true})
            EXPECT_EQ(update_math_info(calculator ? c.calculator : c.previous,
                                       {&classe_ptint, 0, {c.first, c.second}, calculator}, 0)
                          .word,
                      c.number)
                << c.first << " with " << c.second;
}

TEST_F(OldRecords, ACommonPointDoesNotHideTheSide) {
    object *a = point(-100, -100), *d = point(-100, 100), *centre = point(-100, 20);
    object* polygon = make(classe_polygone, {a, point(100, -100), point(100, 100), d});
    crossing(polygon, make(classe_cercle, {centre, point(-50, 20)}, 1), 0x10003);
    crossing(polygon, make(classe_cercle, {centre, d}, 1), 0x10003);
    const std::string file = mise_a_plat_figure_tirvaZev();
    EXPECT_NE(file.find(": Int, 259, CN:2, VN:1"), std::string::npos);
    EXPECT_NE(file.find(": Int, 259, CN:3, VN:1"), std::string::npos);
}

TEST_F(OldRecords, ThePreviousEditionKeepsTablesAndTheFormsOfEquations) {
    ASSERT_TRUE(open(sample("previous/table.fig")));
    for (int pass = 0; pass < 2; pass++) {
        const TErec& table = *opened_of(classe_tabulate).at(0)->text();
        EXPECT_EQ(table.rows, (std::vector<std::vector<std::string>>{{"1,5"}, {"2,25"}}));
        EXPECT_EQ(table.colwidth, std::vector{50});
        EXPECT_EQ(opened_of(classe_equation).at(0)->math_info.format(), 2);
        EXPECT_EQ(opened_of(classe_membership).at(0)->math_info.index(), 2);
        EXPECT_EQ(opened->axes->math_info.typeunite(), 3);
        EXPECT_TRUE(called(*opened, "Été"));
        keep_opened();
        ASSERT_TRUE(open(mise_a_plat_figure_tirvaZev()));
    }
}

TEST_F(OldRecords, ThePreviousEditionGetsTheNearestColoursAndFrames) {
    object* filled = make(classe_triangle, {point(0, 0), point(76, 0), point(0, 76)});
    filled->settings.Color = 0x3A62E0;
    filled->settings.FillColor = 0xFFE0A0;
    foreign_record words(&classe_text);
    words.texts = {tenew(0, 99, 100, 20, "words")};
    object* text = build_record(words);
    ASSERT_TRUE(text);
    text->settings.Color = 0xF01010;
    text->settings.thickness = 2;
    text->text()->style.color = 0xFF8000;
    ASSERT_TRUE(open(mise_a_plat_figure_tirvaZev()));
    const object_settings& look = opened_of(classe_triangle).at(0)->settings;
    EXPECT_EQ(look.Color, 0x4169E1u) << "RoyalBlue";
    EXPECT_EQ(look.FillColor, 0xF0E68Cu) << "Khaki";
    EXPECT_EQ(opened_of(classe_text).at(0)->settings.Color, ROUGE) << "its frame";
    EXPECT_EQ(opened_of(classe_text).at(0)->settings.thickness, 2) << "its frame";
    EXPECT_EQ(opened_of(classe_text).at(0)->text()->style.color, ORANGE);
}

TEST_F(OldRecords, OtherSystemsOfThePreviousEdition) {
    const std::string records =
        "\"\x8E\", NP: 30, 60, NS: 30, 12\n3: Pt, 0, CN:0, VN:1\nR, W, t, DS:1 1, GT:1, V, "
        "nSt\nVal: 1 -2\n\n"
        "4: Area, 0, CN:1, VN:1\nB, W, NbD:2, nFD, cm2, GT:0, V, nSt\nConst: 2, Val: 0 0 1, A, "
        "nP\n\n";
    for (auto [system, name, left, attached] : {std::tuple{"MS-Windows", "Z", 30, true},
                                                {"MacOS", "é", 38, false},
                                                {"DOS", "Ä", 38, false}}) {
        ASSERT_TRUE(open_previous(records, system));
        ASSERT_TRUE(called(*opened, name)) << system;
        EXPECT_EQ(called(*opened, name)->text()->pos.h, left);
        EXPECT_EQ(bool(opened->last->display_flags & DISPLAY_IN_TEXT), attached);
    }
}

TEST_F(OldRecords, ABadRecordEndsTheReading) {
    const std::string look = "\nR, W, t, DS:1 1, GT:0, V, nSt\n";
    for (const std::string& record :
         {"3: Nope, 0, CN:0, VN:1" + look + "Val: 0 0",
          "3: Seg, 0, CN:2, VN:0" + look + "Const: 2 2",
          "3: Seg, 0, CN:2, VN:0" + look + "Const: 1 9",
          "3: Seg, 0, CN:4000000000, VN:0" + look + "Const: 1 1",
          "3: Formula, 0, CN:1, VN:1" + look + "Const: 2, Val: 0 0 0, A, P, TP: 0 0 1 1\na",
          "3: PReg, 1, CN:2, VN:2" + look + "Const: 1 1", "3: Ma R, F No1, VN:1" + look,
          "2: Pt, 0, CN:0, VN:1" + look + "Val: 0 0", "3: Pt, 0, CN:0, VN:1" + look + "Val: 0"}) {
        EXPECT_FALSE(open_previous(record + "\n\n4: Pt, 0, CN:0, VN:1" + look + "Val: 1 1\n"))
            << record;
        EXPECT_EQ(opened->count, 2u) << record;
    }
    // The class knows how many values it has.
    ASSERT_TRUE(open_previous("3: Cir, 0, CN:2, VN:0" + look + "Const: 1 1\n"));
    EXPECT_EQ(opened->last->values.size(), 2u);
}

TEST_F(OldRecords, WhatAFormatLacksIsLeftOutWithAllThatNeedsIt) {
    ASSERT_TRUE(open(read_file(PROJECT_DIR "/examples/graph.fig").value()));
    keep_opened();
    named(point_on(make(classe_conic,
                        {point(0, 0), point(9, 0), point(0, 9), point(9, 9), point(12, 4)}),
                   5, 5),
          "C");
    make(classe_button, {});
    named(point(1, 2), "last");
    for (bool calculator : {false, true}) {
        const auto write = [=] {
            return calculator ? save_figure_TI92(SAVE_TI92, "a") : mise_a_plat_figure_tirvaZev();
        };
        user.answer = 0;
        EXPECT_EQ(write(), "");
        user.answer = 1;
        ASSERT_TRUE(open(write()));
        EXPECT_TRUE(called(*opened, "last"));
        EXPECT_EQ(!called(*opened, "C"), calculator);
        for (auto* lacking : {&classe_button, &classe_formule, &classe_calculate_2, &classe_locus})
            EXPECT_TRUE(opened_of(*lacking).empty()) << lacking->short_name;
    }
    EXPECT_EQ(user.alerts.size(), 4u);
}

TEST_F(OldRecords, AFileAsksForNoMoreThanOneOfOurs) {
    take_sample();
    const std::string calculator = save_figure_TI92(SAVE_TI92, "a");
    for (const std::string& file : {calculator, mise_a_plat_figure_tirvaZev()}) {
        tirva_win_info cut;
        current_figure_guard current(&cut);
        ASSERT_EQ(which_file_type(file), FILE_FIGURE);
        identificateur_fichier();
        reading.allowance.size = 20 * SIZE_OF_OBJECT;
        EXPECT_FALSE(file == calculator ? read_figure_by(TI92_read_figure_fromStr, file)
                                        : read_figure_fromStr(file, ""));
        EXPECT_GT(cut.count, 5u);
        EXPECT_LT(cut.count, 25u);
    }
}

TEST_F(OldRecords, AnApplicationThatEndsInWordsIsDamaged) {
    EXPECT_FALSE(open_previous("Ma: Compass, Const: 1 i: 0 1 i: \n0\n"));
    EXPECT_EQ(opened->count, 2u);
}

TEST_F(OldRecords, TI92NumbersAndLetters) {
    const std::pair<double, const char*> numbers[] = {{-32768, "00 80 00"},
                                                      {32768, "FF 40 04 32 76 80 00 00 00 00 00"},
                                                      {-12.5, "FF C0 01 12 50 00 00 00 00 00 00"},
                                                      {1e-3, "FF 3F FD 10 00 00 00 00 00 00 00"}};
    for (auto [value, digits] : numbers) {
        std::string out;
        ecrit_double(value, out);
        EXPECT_EQ(out, from_hex(digits));
        byte_cursor in{out};
        EXPECT_EQ(lit_double(in), value);
    }
    EXPECT_EQ(TI92_text("2pi pipe api é°Ж"), "2\x8C pipe api \xE9\xB0?");
    EXPECT_EQ(TI92convert_to_pcstring("\x8C\xE9\r\x86"), "πé\r\n?");
    EXPECT_EQ(TI92_text("αβθÓù²"), from_hex("80 81 88 D3 F9 B2"));
    EXPECT_EQ(TI92convert_to_pcstring(from_hex("80 81 88 D3 F9 B2")), "αβθÓù²");
}

TEST_F(OldRecords, TI92Files) {
    EXPECT_EQ(
        save_figure_TI92(SAVE_V200, "triangles.v2a"),
        "**TI92P*\x08\0main\0\0TI"s + std::string(40, '\0') + "\1\0R\0\0\0triangle"s +
            from_hex("0E 00 00 00 72 00 00 00 A5 5A 00 00 00 00 00 18 18 73 00 00 00 00 00 00 00 "
                     "00 00 1D 00 00 00 00 00 00 00 FF E3 08 08 E1 93 03"));
    point(-10, 0);
    const std::string file = save_figure_TI92(SAVE_TI89, ".89a");
    EXPECT_EQ(file.substr(64, 7), "figure\0"s);
    EXPECT_NE(file.find(from_hex("FF C0 00 76 31 57 89 47 36 84 21")), std::string::npos);
    for (std::size_t at = 0; at < file.size(); at++) {
        std::string changed = file;
        changed[at] ^= 0x80;
        const bool checked = at < 10 || at == 60 || at == 61 || at == 80 || at == 81 || at >= 86;
        EXPECT_EQ(which_file_type(changed), checked ? FILE_UNKNOWN : FILE_FIGURE) << at;
        EXPECT_EQ(which_file_type(file.substr(0, at)), FILE_UNKNOWN) << at;
    }
    for (int i = 0; i < 2000; i++) point(i + 0.5, 0.5);
    EXPECT_EQ(save_figure_TI92(SAVE_TI89, "a"), "");
    EXPECT_EQ(user.alerts.size(), 1u);
}

TEST_F(OldRecords, ACutVariableKeepsWhatStoodBefore) {
    take_sample();
    const std::string file = save_figure_TI92(SAVE_TI92, "a"), variable(TI92_variable(file));
    std::uint32_t before = 0;
    for (std::size_t size = 0; size < variable.size(); size += 7) {
        open(TI92_file(variable.substr(0, size) + TI92_FIGURE, SAVE_TI92, "a"));
        EXPECT_GE(opened->count, std::exchange(before, opened->count)) << size;
    }
    EXPECT_GT(before, 40u);
}

TEST_F(OldRecords, MacroFilesBecomeTools) {
    take_sample();
    construct_class* original = macro_called("Hauteur");
    const std::string previous = mise_a_plat_macro_tirvaZev(original);
    const std::string calculator = save_macro_TI92(original, "a"),
                      variable(TI92_variable(calculator));
    const auto classes = build.Tclasse.size();
    EXPECT_TRUE(read_macro_from_file(previous) && read_macro_from_file(calculator));
    EXPECT_EQ(build.Tclasse.size(), classes) << "it is there already";

    original->methods[0]->definition->objects[0].final = true;  // now it is another one
    for (std::size_t size = 0; size + 1 < variable.size(); size++)
        EXPECT_FALSE(
            read_macro_from_file(TI92_file(variable.substr(0, size) + TI92_MACRO, SAVE_TI92, "a")));
    EXPECT_EQ(original->name, "Hauteur");
    EXPECT_TRUE(read_macro_from_file(calculator) && read_macro_from_file(calculator));
    EXPECT_EQ(original->name, "Hauteur #1");
    EXPECT_EQ(macro_called("Hauteur"), build.Tclasse.back().get());
    EXPECT_EQ(build.Tclasse.size(), classes + 1);
}

}  // namespace
}  // namespace tirva
