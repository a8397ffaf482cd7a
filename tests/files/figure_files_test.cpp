// Figures in our own format, read and written again.
#include "files/figure_files.h"

#include "base/files.h"
#include "base/palette.h"
#include "base/screen.h"
#include "editing/deletion.h"
#include "editing/intersection_sets.h"
#include "figure/figure.h"
#include "figure/object.h"
#include "figure/reading.h"
#include "files/recognition.h"
#include "qt/qt_system.h"
#include "support/figure_fixture.h"
#include "texts/codes.h"
#include "texts/records.h"
#include "texts/text_view.h"
#include "toolbox/menus.h"
#include "toolbox/state.h"

#include <gtest/gtest.h>

#include <ctime>
#include <filesystem>

namespace tirva {
namespace {

struct FigureFiles : FigureTest {
    // Reads a figure; answers what saving it again writes.
    std::string reopened(const std::string& text) {
        EXPECT_TRUE(read_figure_from_file(text, ""));
        return mise_a_plat_figure();
    }
};

TEST_F(FigureFiles, SavedAgainIsTheSameText) {
    std::string text =
        "Figure Tirva Vexa vers. MS-Windows (MAC 1.40)\r\n\r\n"
        "Window center x: 0.00cm y: 0.00cm Window size x: 20.00cm y: 15.00cm\r\n"
        "Resolution: 38 ppc\r\n\r\n"
        "1: Pt, Val: 0 -0\r\ninvisible, \r\n\r\n"
        "2: Axes, Const: 1, cart, Val: 1 -0 0 1\r\ninvisible, \r\n\r\n"
        "3: Pt, Val: -4 3\r\n\r\n"
        "4: Pt, Val: 2 -1\r\n\r\n"
        "5: Seg, Const: 3,  4, \r\n\r\n";
    EXPECT_EQ(reopened(text), text);
    const object* a = build.info->first->next->next;
    EXPECT_EQ(a->values[0].h, -152);
    EXPECT_EQ(a->values[0].v, -114);
    EXPECT_EQ(build.info->count, 5u);
}

TEST_F(FigureFiles, WholePixelsComeBackWhole) {
    for (int i = 1; i < 400; ++i) point(i, -i * 7);
    ASSERT_TRUE(read_figure_from_file(mise_a_plat_figure(), ""));
    int i = 0, shifted = 0;
    for (const object* p = build.info->first->next->next; p; p = p->next)
        ++i, shifted += p->values[0].h != i || p->values[0].v != -i * 7;
    EXPECT_EQ(shifted, 0);
}

const std::string heading =
    "Figure Tirva Vexa vers. MS-Windows (MAC 1.40)\r\n\r\n"
    "Window center x: 0.00cm y: 0.00cm Window size x: 20.00cm y: 15.00cm\r\n"
    "Resolution: 38 ppc\r\n\r\n"
    "1: Pt, Val: 0 -0\r\ninvisible, \r\n\r\n"
    "2: Axes, Const: 1, cart, Val: 1 -0 0 1\r\ninvisible, \r\n\r\n"
    "3: Pt, Val: -4 3\r\n\r\n"
    "4: Pt, Val: 2 -1\r\n\r\n"
    "5: Pt, Val: 1.23456789012345 5\r\n\r\n";

// The heading of a figure that uses a macro.
std::string with_macro(const std::string& macro) {
    std::string text = heading;
    return text.insert(text.find("Window center"),
                       "Used macro\r\n\r\n" + macro + "Figure description:\r\n\r\n");
}

TEST_F(FigureFiles, EveryKindOfRecordComesBack) {
    const std::string records[] = {
        "Line, Const: 3, Val: 1 2\r\n\r\n",
        "Line, Const: 3,  4, \r\ncolor:R, thick, DS:5 8, COLOR 0 0 255, \r\n\r\n",
        "Line, Const: 3,  4, \r\nSL:1 0.5 0.25, \r\n\r\n",
        "Ray, Const: 3,  4, \r\nSL:2 0.5, \r\n\r\n",
        "Vec, Const: 3,  4, \r\n\r\n",
        "Tr, Const: 3,  4,  5, \r\nfill color:Y, FCOLOR 0 255 255, \r\n\r\n",
        "Pol, Const: 3,  4,  5, \r\nopaque, trace, sticky, \r\n\r\n",
        "Cir, Const: 3, Val: 2.5\r\n\r\n",
        "Cir, Const: 3,  4, \r\n\r\n",
        "Arc, Const: 3,  4,  5, \r\n\r\n",
        "Mid, Const: 3,  4, \r\nCIRCLE, \r\n\r\n",
        "PBiss, Const: 3,  4, \r\n\r\n",
        "Biss, Const: 3,  4,  5, \r\n\r\n",
        "Perp, Const: 3,  2, axis:y, \r\n\r\n",
        "Sym, Const: 3,  4, \r\n\r\n",
        "Pt/, Const: 2, axis:x, on mark, Val: 3 -0\r\n\r\n",
        "Pt/, Const: 2, axis:x, Val: 3.125 -0\r\n\r\n",         // near a graduation, not on it
        "Pt/, Const: 2, axis:x, on mark, Val: 3.5 -0\r\n\r\n",  // of former graduations
        "Seg, Const: 3,  4, \r\n\"s\"\r\nTP:  -2,  4, TS:  1,  0.5\r\n"  // a name far from it
        "p: 0, Arial, S: 12 C: 40 Fa: 0\r\n\r\n",
        "Grid, Const: 2, pol deg, \r\n\r\n",
        "Axes, Const: 3,  4,  5, pol rad, \r\n\r\n",
        "Angle, Const: 3,  4,  5, Val: 1 1\r\nmarks nb:3, \r\n\r\n",
        // Rows that look like settings and like a frame.
        "Table, \r\n thin\t1.00\r\n TP:\t3.00\r\n7: Pt\r\n\r\nTP:  0,  0, TS:  2,  1\r\n"
        "p: 0, Arial, S: 12 C: 40 Fa: 0, TC: std\r\n\r\n",
    };
    for (const std::string& record : records) {
        std::string text = heading + "6: " + record;
        EXPECT_EQ(reopened(text), text);
    }
}

TEST_F(FigureFiles, AnyColourComesBack) {
    install_qt_system();
    const std::string place = ", Val: 9 9 0, nA, nP, \r\n", frame = "TP:  1,  1, TS:  1,  1\r\n",
                      style = "p: 0, Arial, S: 12 C: 40 Fa: 1", number = "NbD:2, FD, cm, \r\n";
    const std::string records[] = {
        "Pt, Val: 1 1\r\n\"A\"\r\n" + frame + style,
        "Text" + place + "\"words\"\r\n" + frame + style,
        "Num" + place + number + "4.5\r\n" + frame + style,
        "Lgth, Const: 3,  4" + place + number + style,
        "Table, \r\n1\t2\r\n\r\n" + frame + style + ", TC: 2:50",
    };
    for (const std::string& record : records) {
        reopened(heading + "6: " + record + "\r\n\r\n");
        object* obj = build.info->last;
        ASSERT_TRUE(obj->text()) << record;
        car_info letters = obj->text()->style;
        letters.color = 0xF07080;
        obj->text()->style = letters;
        textNeedsRegen(*obj->text());
        if (obj->label_settings) obj->label_settings->Color = 0x123456;
        if (obj->label_settings) obj->label_settings->FillColor = 0xFFE0A0;
        const std::string saved = mise_a_plat_figure();
        EXPECT_EQ(reopened(saved), saved);
        obj = build.info->last;
        EXPECT_EQ(obj->text()->style, letters) << saved;
        if (!obj->label_settings) continue;
        EXPECT_EQ(obj->label_settings->Color, 0x123456u);
        EXPECT_EQ(obj->label_settings->FillColor, 0xFFE0A0u);
    }
    EXPECT_EQ(build.info->last->text()->colwidth[1], 50);
}

TEST_F(FigureFiles, TextsShowTheirNumbersInAnyColour) {
    install_qt_system();
    const std::string frame = "TP:  1,  1, TS:  2,  1\r\n",
                      style = "p: 0, Arial, S: 12 C: 40 Fa: 0";
    const std::string text = "7: Text, inc.elmts: 6, Val: 9 9 0, nA, nP, \r\n\"n = \"#\"\r\n" +
                             frame + style + "\r\n\r\n";
    for (TMCOLOR colour : {NOIR, TMCOLOR(0xF07080)}) {
        reopened(heading + "6: Num, Val: 9 9 4, A, P, \r\nNbD:0, nFD, WU, \r\n4\r\n" + frame +
                 style + "\r\n\r\n" + text);
        build.info->last->prev->text()->style.color = colour;
        reopened(mise_a_plat_figure());
        refreshAllNeededDatas(build.info->last);
        EXPECT_EQ(build.info->last->text()->shown.text, "n = 4");
        EXPECT_EQ(build.info->last->prev->text()->style.color, colour);
    }
}

TEST_F(FigureFiles, RecordsOfOtherProgramsAreReadToTheirEnd) {
    const char* style = "\r\np: 0, Arial, S: 12 C: 40 Fa: 0";
    const std::string package =  // "rtfd", its size, 4 other bytes, "{\rtf1 a\n{\b b}}"
        "rtfd0000001800000000"
        "7B5C7274663120610A7B5C6220627D7D";
    const std::pair<std::string, std::string> rows[] = {
        // no style
        {"Pt, Val: 1 1\r\n\"A\"\r\nTP:  1,  1, TS:  1,  0.5", std::string("\"A\"")},
        {"Text, Val: 9 9 0, nA, nP, \r\n\"t\"\r\nTP:  1,  1, TS:  1,  0.5", "\"t\"\r\n"},
        // no empty line between the last row and the frame
        {std::string("Table, \r\n1\t2\r\n3\t4\r\nTP:  1,  3, TS:  5,  2") + style + ", TC: std",
         "3\t4\r\n\r\nTP:  1,  3, "},
        // marks for the settings of the kind
        {"Pt, Val: 1 1\r\ndefault settings, ", "6: Pt, Val: 1 1\r\n\r\n"},
        // no value
        {std::string(
             "Num, Val: 9 9 NAN, nA, nP, \r\nNbD:3, FD, cm, \r\n4.5\r\nTP:  1,  1, TS:  1,  1") +
             style,
         "\r\nNbD:3, FD, cm, \r\n4.5\r\n"},
        // single line ends in a text
        {std::string("Text, Val: 9 9 0, nA, nP, \r\n\"a\nb\"\r\nTP:  1,  1, TS:  1,  1") + style,
         "\"a\r\nb\"\r\n"},
        // line ends in a package
        {std::string("Text, Val: 9 9 0, nA, nP, \r\n\"ab\"\r\nTP:  1,  1, TS:  1,  1") + style +
             package,
         "\\b b}"},
    };
    for (const auto& [record, expected] : rows) {
        std::string text =
            reopened(heading + "6: " + record + "\r\n\r\n7: Seg, Const: 3,  4, \r\n\r\n");
        EXPECT_NE(text.find(expected), std::string::npos) << text;
        EXPECT_TRUE(text.ends_with("7: Seg, Const: 3,  4, \r\n\r\n")) << text;
    }
}

// Other systems tell the style of each part by an entry of its own.
TEST_F(FigureFiles, AnswersInSeveralStylesHaveTheirWords) {
    std::string text = heading;
    install_qt_system();
    lang.strings_table[237] = "collinear";  // what a new one says
    text.replace(text.find("(MAC 1.40)"), 10, "1.2");
    const std::string frame = "TP:  1,  1, TS:  5,  0.6\r\n",
                      style = "p: 0, Arial, S: 12 C: 40 Fa: 0";
    reopened(text + "6: Col?, Const: 3,  3,  3, \r\nTr: " + frame + "\"in line\"\r\n" + style +
             ", p: 3, Arial, S: 16 C: 7 Fa: 1\r\nFa: " + frame + "\"not so\"\r\n" + style +
             "\r\n\r\n");
    refreshAllNeededDatas(build.info->last);
    EXPECT_EQ(build.info->last->text()->shown.text, "in line");
    EXPECT_EQ(build.info->last->text()->shown.runs.size(), 2u);

    reopened(mise_a_plat_figure());
    refreshAllNeededDatas(build.info->last);
    EXPECT_EQ(build.info->last->text()->shown.runs.size(), 2u);
}

// The axis belongs to the second object, since the first has no parts.
TEST_F(FigureFiles, RelationsKeepTheirParts) {
    std::string text = reopened(heading +
                                "6: Seg, Const: 3,  4, \r\n\r\n"
                                "7: Par?, Const: 6,  2, axis:x, \r\n\r\n");
    EXPECT_EQ(build.info->last->math_info.index2(), 1);
    EXPECT_EQ(reopened(text), text);
}

// What can't be computed when a figure opens has its text where it was.
TEST_F(FigureFiles, EquationsOfNothingKeepTheirPlaces) {
    reopened(heading +
             "6: Line, Const: 3,  3, \r\n\r\n"
             "7: Eq/Co, Const: 6,  2, YEGAX_B, cart, Val: 35 52 0, nA, nP, \r\nNbD:2, FD, WU, "
             "\r\n\r\n");
    EXPECT_EQ(build.info->last->text()->pos.h, 35);
}

// Texts without a rich form hold their letters themselves.
TEST_F(FigureFiles, AnswersOfPropertiesKeepTheirLetters) {
    object* property = make(classe_alignement, {point(0, 0), point(10, 10), point(20, 30)});
    ASSERT_EQ(property->texts.size(), 2u);
    property->texts[1].text = "Non alignés, α";
    reopened(mise_a_plat_figure());
    EXPECT_EQ(build.info->last->texts[1].text, "Non alignés, α");
}

TEST_F(FigureFiles, CrossingsConicsAndLociComeBack) {
    std::string text = heading +
                       "6: Pt, Val: 3 3\r\n\r\n"
                       "7: Pt, Val: -3 1\r\n\r\n"
                       "8: Con, Const: 3,  4,  5,  6,  7, \r\n\r\n"
                       "9: Line, Const: 3,  4, \r\n\r\n"
                       "10: Cir, Const: 4,  5, \r\n\r\n"
                       "12: Int, Const: 9,  10, int ind:0x10000, \r\n\r\n"
                       "13: Int, Const: 9,  10, int ind:0, \r\n\r\n"
                       "14: Pt/, Const: 10, Val: 2 5.0486268123294\r\n\r\n"
                       "15: Mid, Const: 14,  3, \r\n\r\n"
                       "16: Locus, Const: 14 15, lk pts, locus, nb pts: 50, \r\n\r\n";
    EXPECT_EQ(reopened(text), text);
}

// A point at a distance from another one keeps its direction; an equation that never existed has no
// text in the file.
TEST_F(FigureFiles, WhatOnlyAPlaceTellsComesBack) {
    lang.pt_decimal = '.';
    object *a = point(0, 0), *number = make(classe_nombre, {});
    number->text()->text = "-2";
    compute();
    build.nb_needed_val = 2;
    build.val_default[1] = {3, 4};
    make(classe_compas3, {a, number}, 2);
    make(classe_equation, {make(classe_droite, {a, a}, 1), figure->axes}, 1);
    point(7, 7);
    EXPECT_TRUE(read_figure_from_file(mise_a_plat_figure(), ""));
    ASSERT_EQ(figure->count, 8u);
    EXPECT_NEAR(ind2ptr(5)->values[0].h, -2 * 38 * 0.6, 1e-9);
    move(ind2ptr(3), 100, 0);
    EXPECT_NEAR(ind2ptr(5)->values[0].h, 100 - 2 * 38 * 0.6, 1e-9);
    EXPECT_NEAR(ind2ptr(5)->values[0].v, -2 * 38 * 0.8, 1e-9);
}

TEST_F(FigureFiles, WhatIsInfinitelyFarKeepsItsDirection) {
    const std::string text =
        reopened(heading +
                 "6: Formula, Val: 0 0 0, nA, nP, \r\nNbD:2, nFD, WU, \r\nln(0)\r\n\r\n"
                 "7: Transf, Const: 3,  6, Val: 1 2\r\n\r\n");
    EXPECT_NE(text.find("Val: 1 2\r\n"), std::string::npos);
}

// The hidden set of two curves keeps its number when its first point was deleted.
TEST_F(FigureFiles, CrossingsLeftAfterADeletionKeepTheirNumbers) {
    object *a = point(0, 0), *b = point(100, 0), *c = point(50, 50);
    object *line = make(classe_droite, {a, b}, 1), *circle = make(classe_cercle, {a, c}, 1);
    object* set = search_create_intersection(line, circle);
    object* first = make(classe_ptint, {set});
    accroit_nb_intersection(set, 0, first->values[0], first);
    make(classe_segment, {a, c});
    object* second = make(classe_ptint, {set});
    accroit_nb_intersection(set, 0x10000, second->values[0], second);
    second->math_info.word = 0x10000;
    supp_select_object(first);
    std::string text = mise_a_plat_figure();
    EXPECT_NE(text.find("9: Seg"), std::string::npos);
    EXPECT_EQ(reopened(text), text);
}

TEST_F(FigureFiles, MacroResultsAreBuiltAgain) {
    std::string text = heading +
                       "Ma: Compass, Const: 3 i: 0 4 i: 0 5 i: 0\r\n"
                       "8: Ma R, F No1, \r\ncolor:R, COLOR 0 0 255, \r\n\r\n"
                       "9: Pt/, Const: 8, Val: 8.44567044105143 5\r\n\r\n";
    EXPECT_EQ(reopened(text), text);
}

// In no menu, but figures of calculators use it.
TEST_F(FigureFiles, TheAngleOfAnArcIsKnownFromTheStart) {
    std::string text =
        reopened(heading +
                 "6: Arc, Const: 3,  4,  5, \r\n\r\n"
                 "Ma: ArcAngle, Const: 6 i: 0\r\n12: Ma R, F No1, Val: 9 9 0, nA, nP, \r\n"
                 "NbD:2, FD, rad, \r\na/b\r\n\r\n");
    EXPECT_NE(text.find("Ma: ArcAngle, "), std::string::npos);
}

TEST_F(FigureFiles, MacroResultsKeepAColourChosenLater) {
    std::string text = with_macro(
        "Tinted, no name\r\nMth: 0\r\nCN:2, ON:1, FN:1, PO:0\r\nCT:\r\n"
        "point, CS 0, default settings, \r\nnumber, CS 0, default settings, \r\nConst:\r\n"
        "Sym, Mth:0, 1, CN:2, VN:1, Const: 1 1, Param color:red:2\r\n\r\n");
    reopened(text +
             "6: Num, Val: 9 9 0, nA, nP, \r\nNbD:0, nFD, WU, \r\n7\r\n\r\n"
             "Ma: Tinted, Const: 3 i: 0 6 i: 0\r\n7: Ma R, F No1, \r\ncolor:G, \r\n\r\n");
    ASSERT_TRUE(build.info->last->macro_application);
    EXPECT_FALSE(build.info->last->param_color);
}

TEST_F(FigureFiles, HiddenNumbersOfMacrosDriveColours) {
    std::string text = with_macro(
        "Hued, no name\r\nMth: 0\r\nCN:2, ON:2, FN:1, PO:1\r\nCT:\r\n"
        "point, CS 0, default settings, \r\npoint, CS 0, default settings, \r\nConst:\r\n"
        "Lgth, Mth:1, 0, CN:2, VN:1, Const: 1 2\r\n"
        "Sym, Mth:0, 1, CN:2, VN:1, Const: 1 2, Param color:red:3\r\n\r\n");
    text += "Ma: Hued, Const: 3 i: 0 4 i: 0\r\n7: Ma R, F No1, \r\nParam color:red:6, \r\n\r\n";
    EXPECT_EQ(reopened(text), text);
}

TEST_F(FigureFiles, AreasKeepTheirSign) {
    std::string text = with_macro(
        "Spanned, no name\r\nMth: 0\r\nCN:1, ON:3, FN:2, PO:1\r\nCT:\r\n"
        "polygon, CS 0, default settings, \r\nConst:\r\n"
        "Area, Mth:0, 0, CN:1, VN:1, Const: 1, signed\r\n"
        "Area, Mth:0, 1, CN:1, VN:1, Const: 1, NbD:2, FD, cm2, signed\r\n"
        "Formula, Mth:0, 1, CN:1, VN:1, Const: 2, NbD:2, FD, cm2, formula: a\r\n\r\n");
    text = reopened(text +
                    "6: Pol, Const: 3,  5,  4, \r\n\r\n"
                    "7: Area, Const: 6, Val: 0 0 0, nA, nP, signed, \r\nNbD:2, FD, cm2, \r\n\r\n"
                    "Ma: Spanned, Const: 6 i: 0\r\n"
                    "9: Ma R, F No1, Val: 0 0 0, nA, nP, signed, \r\nNbD:2, FD, cm2, \r\n\r\n"
                    "10: Ma R, F No2, Val: 0 0 0, nA, nP, \r\nNbD:2, FD, cm2, \r\na\r\n\r\n");
    EXPECT_EQ(reopened(text), text);
    int areas = 0;
    for (const object* area = ind2ptr(7); area; area = area->next) {
        ++areas;
        EXPECT_LT(area->values[0].info.rayon, 0);
    }
    EXPECT_EQ(areas, 4);
}

// The text that a macro showed its number in was deleted.
TEST_F(FigureFiles, NumbersOfMacrosStayWithoutTheirTexts) {
    std::string text = with_macro(
        "Measured, no name\r\nMth: 0\r\nCN:2, ON:2, FN:2, PO:0\r\nCT:\r\n"
        "point, CS 0, default settings, \r\npoint, CS 0, default settings, \r\nConst:\r\n"
        "Lgth, Mth:1, 1, CN:2, VN:1, Const: 1 2, NbD:1, FD, cm, \r\n"
        "Text, Mth:0, 1, CN:0, VN:3, , inc.elmts: 3, \r\n\"\"#\"\r\n\r\n");
    text = reopened(text +
                    "Ma: Measured, Const: 3 i: 0 4 i: 0\r\n"
                    "6: Ma R, F No1, Val: 9 9 0, nA, nP, \r\nNbD:1, FD, cm, \r\n\r\n");
    EXPECT_NE(text.find("\r\n6: Ma R, F No1, "), std::string::npos);
}

// What the user deleted of an application is made and deleted again at each reading.
TEST_F(FigureFiles, ManyLostResultsOpenQuickly) {
    std::string text = with_macro(
        "Round, no name\r\nMth: 0\r\nCN:2, ON:3, FN:3, PO:0\r\nCT:\r\n"
        "point, CS 0, default settings, \r\npoint, CS 0, default settings, \r\nConst:\r\n"
        "Seg, Mth:0, 1, CN:2, VN:2, Const: 1 2, default settings, \r\n"
        "Mid, Mth:0, 1, CN:2, VN:1, Const: 1 2, default settings, \r\n"
        "Cir, Mth:1, 1, CN:2, VN:2, Const: 4 1, default settings, \r\n\r\n");
    for (int number = 6; number < 10000; number += 3) {
        const std::string point = std::to_string(number), middle = std::to_string(number + 1);
        text += point + ": Pt, Val: " + point + " 1\r\n\r\nMa: Round, Const: 3 i: 0 " + point +
                " i: 0\r\n" + middle + ": Ma R, F No2, \r\n\r\n" + std::to_string(number + 2) +
                ": Seg, Const: " + point + ",  " + middle + ", \r\n\r\n";
    }
    const std::clock_t start = std::clock();
    EXPECT_EQ(reopened(text), text);
    EXPECT_LT(std::clock() - start, 4 * CLOCKS_PER_SEC);
}

TEST_F(FigureFiles, TextsKeepStylesValuesAndLetters) {
    lang.pt_decimal = '.';
    build.nb_needed_val = 1;
    object *one = make(classe_nombre, {}), *two = make(classe_nombre, {});
    one->text()->text = "1.5";
    two->text()->text = "25";
    object* text = make(classe_text, {});
    compute();
    new_insert_object(one, text->included);
    new_insert_object(two, text->included);
    TErec& te = *text->text();
    te.text = "α \"é\" $2$ < $1$\r\n{\\}";
    car_info bold = te.style;
    bold.face = FACE_BOLD;
    bold.color = 0x123456;
    regenrtfFromFileInfoStringTextIfNec(te);
    te.source.runs = {{0, te.style, 0}, {3, bold, 0}, {int(te.text.size()) - 2, te.style, 1}};

    std::string file = mise_a_plat_figure();
    EXPECT_NE(file.find("inc.elmts: 4,  3, "), std::string::npos);
    EXPECT_NE(file.find("\"? \"\"e\"\" \"# < \"#"), std::string::npos);
    ASSERT_TRUE(read_figure_from_file(file, ""));
    text = build.info->last;
    refreshAllNeededDatas(text);
    const TErec& read = *text->text();
    EXPECT_EQ(read.text, "α \"é\" $1$ < $2$\r\n{\\}");
    EXPECT_EQ(read.shown.text, "α \"é\" 25 < 1.5\r\n{}");
    ASSERT_EQ(read.source.runs.size(), 3u);
    EXPECT_EQ(read.source.runs[1].start, 3);
    EXPECT_EQ(read.source.runs[1].style.face, FACE_BOLD);
    EXPECT_EQ(read.source.runs[1].style.color, 0x123456u);
    EXPECT_EQ(read.source.runs[2].level, 1);
    EXPECT_EQ(mise_a_plat_figure(), file);
}

// Hidden steps have no records, yet something may be built on them: the number tells which.
TEST_F(FigureFiles, HiddenStepsOfMacrosAreFound) {
    std::string text = heading +
                       "6: Exp_num, Val: 10 20 0, nA, nP, \r\n\"x^2\"\r\nTP:  1,  2, TS:  2,  1\r\n"
                       "p: 0, Arial, S: 12 C: 40 Fa: 0\r\n\r\n"
                       "Ma: Expression, Const: 2 i: 0 6 i: 0\r\n"
                       "15: Ma R, F No1, lk pts, locus, nb pts: 50, \r\n\r\n"
                       "16: Par, Const: 3,  11, \r\n\r\n";
    ASSERT_TRUE(read_figure_from_file(text, ""));
    const object* hidden = build.info->last->parents[1];
    EXPECT_EQ(hidden->index, 11u);
    EXPECT_EQ(hidden->construction, &classe_parallele);
    EXPECT_EQ(hidden->final_number, 0);
}

// Every kind of object there is, in files of several hands: once saved, they don't change any more.
TEST_F(FigureFiles, WhatWasSavedOnceStaysTheSame) {
    for (const auto& file : std::filesystem::directory_iterator(TESTS_DIR "/fuzz/corpus")) {
        SCOPED_TRACE(file.path().filename());
        std::string text = reopened(read_file(file.path()).value());
        EXPECT_EQ(reopened(text), text);
    }
}

// In memory coordinates are written as the user does, in files as everyone does.
TEST_F(FigureFiles, CoordinatesInStyledTextsFollowTheLanguage) {
    const std::string place = "\r\nTP:  0,  0, TS:  1,  1\r\np: 0, Arial, S: 12 C: 40 Fa: 0",
                      text = heading + "6: Num, Val: 0 0 1.5, nA, nP, \r\nNbD:2, nFD, WU, \r\n1.5" +
                             place +
                             "\r\n\r\n7: Text, inc.elmts: 6,  6, Val: 0 0 0, nA, nP, \r\n"
                             "\"e (\"#,\"#)\"" +
                             place +
                             "{\\rtf1\\ansi\\deff0{\\fonttbl{\\f0 Arial;}}"
                             "{\\colortbl;\\red0\\green0\\blue0;}"
                             "{\\f0\\fs24\\cf1 \\u233? ($1$,$2$)}}{}\r\n\r\n";
    lang.pt_decimal = ',';
    lang.sep_coord = ';';
    EXPECT_EQ(reopened(text), text);
    EXPECT_EQ(build.info->last->text()->text, "é ($1$;$2$)");
    EXPECT_EQ(build.info->last->text()->source.text, "é ($1$;$2$)");
}

TEST_F(FigureFiles, TextsLoseTheMarksOfWhatIsMissing) {
    const std::string place = "TP:  0,  0, TS:  1,  1\r\np: 0, Arial, S: 12 C: 40 Fa: 0\r\n\r\n";
    ASSERT_TRUE(read_figure_from_file(
        heading + "6: Num, Val: 0 0 1.5, nA, nP, \r\nNbD:1, nFD, WU, \r\n1.5\r\n" + place +
            "7: Text, inc.elmts: 99,  6,  7, Val: 0 0 0, nA, nP, \r\n\"a\"#b\"#c\"#d\"\r\n" + place,
        ""));
    const object* read = build.info->last;
    EXPECT_EQ(read->texts[0].text, "ab$1$cd");
    ASSERT_EQ(read->included.size(), 1u);
    EXPECT_EQ(read->included[0].object->index, 6u);
}

// A damaged record ends the reading: what stands before it stays, and everything is in order for
// the next figure.
TEST_F(FigureFiles, DamagedRecordsEndTheReading) {
    const std::string records[] = {
        "6: Nosuch, Const: 3,  4, \r\n\r\n",          // no such construction
        "6: , Const: 3,  4, \r\n\r\n",                // none at all
        "6: Seg, Const: 3, \r\n\r\n",                 // a parent too few
        "6: Seg, Const: 3,  99, \r\n\r\n",            // no such object
        "6: Int, Const: 3,  4, int ind:0, \r\n\r\n",  // points don't cross
        "6: Ma R, F No1, \r\n\r\n",                   // no macro was applied
        "6: PReg, Const: 3,  4, sides nb: 0, density:1, \r\n\r\n",
        "Ma: Nosuch, Const: 3 i: 0\r\n6: Ma R, F No1, \r\n\r\n",
        "Ma: Compass, Const: 3 i: 0\r\n6: Ma R, F No1, \r\n\r\n",
        "noise\r\n",
    };
    for (const std::string& record : records) {
        SCOPED_TRACE(record);
        EXPECT_FALSE(read_figure_from_file(heading + record + "7: Pt, Val: 1 1\r\n\r\n", ""));
        EXPECT_EQ(build.info->count, 5u);
        EXPECT_EQ(build.default_const, nullptr);
        EXPECT_FALSE(reading.en_lecture);
        EXPECT_TRUE(build.info->constituents.empty());
    }
    EXPECT_TRUE(read_figure_from_file(heading + "noise behind all records", ""));
}

// A number shown twice, and a crossing that a damaged figure has twice.
TEST_F(FigureFiles, WhatIsNamedTwiceIsDeletedWhole) {
    const std::string place =
        "\r\nTP:  0,  0, TS:  1,  1\r\np: 0, Arial, S: 12 C: 40 Fa: 0\r\n\r\n";
    reopened(heading +
             "6: Line, Const: 3,  4, \r\n\r\n"
             "7: Cir, Const: 4,  5, \r\n\r\n"
             "9: Int, Const: 6,  7, int ind:0x10000, \r\n\r\n"
             "10: Int, Const: 6,  7, int ind:0x10000, \r\n\r\n"
             "11: Num, Val: 0 0 5, nA, nP, \r\nNbD:2, nFD, WU, \r\n5" +
             place + "12: Text, inc.elmts: 11,  11, Val: 0 0 0, nA, nP, \r\n\"HG = \"# GO = \"#\"" +
             place);
    object* text = build.info->last;
    object *number = text->prev, *second = number->prev, *first = second->prev;
    ASSERT_EQ(text->included.size(), 2u);
    supp_select_object(number);
    EXPECT_TRUE(text->included.empty());
    EXPECT_EQ(text->text()->text, "HG =  GO = ");
    supp_select_object(second);
    ASSERT_EQ(first->parents[0]->inter_points.back().point, first);
}

TEST_F(FigureFiles, ADamagedMacroLeavesTheObjects) {
    const std::size_t header = heading.find("Window center");
    std::string text = heading.substr(0, header) +
                       "Used macro\r\n\r\nHalf, H\r\nMth: 0\r\nCN:1, ON:9, FN:1, PO:0\r\n\r\n"
                       "Figure description:\r\n\r\n" +
                       heading.substr(header);
    EXPECT_FALSE(read_figure_from_file(text, ""));
    EXPECT_EQ(build.info->count, 5u);
}

TEST_F(FigureFiles, CutAnywhereStaysAFigure) {
    std::string text = heading +
                       "Ma: Compass, Const: 3 i: 0 4 i: 0 5 i: 0\r\n8: Ma R, F No1, \r\n\r\n"
                       "9: Pt, Val: 3 4\r\n\"A\"\r\nTP:  3,  4, TS:  1,  0.5\r\n"
                       "p: 0, Arial, S: 12 C: 40 Fa: 0{\\rtf1\\ansi A}{}\r\n\r\n";
    std::uint32_t most = 0;
    for (std::size_t length = 0; length <= text.size(); length++) {
        (void)read_figure_from_file(text.substr(0, length), "");
        EXPECT_EQ(mise_a_plat_figure().empty(), build.info->count == 0);
        most = std::max(most, build.info->count);
    }
    EXPECT_EQ(most, 9u);
}

// A situation brings the tools back as they were arranged, and the figure.
TEST_F(FigureFiles, SituationsKeepTheToolMenus) {
    init_operations();
    load_menu();
    bars.menu_password = "two words";
    menu& lines = *find_menu_index(130);
    lines.gap = 1;
    std::swap(lines.items[1], lines.items[2]);
    lines.items.pop_back();  // into the trash
    point(38, 38);
    std::string text = mise_a_plat_situation();

    load_menu();
    bars.menu_password.clear();
    ASSERT_TRUE(read_situation_fromStr(text, ""));
    EXPECT_EQ(bars.menu_password, "two words");
    EXPECT_EQ(find_menu_index(130)->items[1].construction, &classe_segment);
    EXPECT_EQ(find_menu_index(130)->gap, 1);
    EXPECT_EQ(bars.trash_menu->items.back().construction, &classe_polyreg);
    EXPECT_EQ(build.info->count, 3u);
    EXPECT_EQ(mise_a_plat_situation(), text);
}

}  // namespace
}  // namespace tirva
