// Figures on their way to the TI-83 Plus and back.
#include "base/strings.h"
#include "files/exchange/exchange_fixture.h"
#include "files/exchange/ti83_file.h"

#include <algorithm>

namespace tirva {
namespace {

struct TI83 : Exchange {
    std::string file;  // written last
    std::vector<ti83_object> written() {
        file = save_figure_TI83_v2("a");
        return TI83_records(file).records;
    }
    // The records of an empty figure, and these behind them.
    std::string file_with(const ti83_format& format, std::vector<std::string> records) {
        ti83_figure made =
            TI83_records(format.number == 1 ? save_figure_TI83("a") : save_figure_TI83_v2("a"));
        for (const std::string& digits : records)
            std::ranges::copy(from_hex(digits), made.records.emplace_back().begin());
        return TI83_file(made, "A");
    }
    object* length(object* a, object* b, bool shown = true) {
        object* measure = make(classe_length, {a, b}, 1);
        foreign_record text = text_of_measures({measure}, tenew(0, 0, 50, 20, "$1$"));
        EXPECT_TRUE(!shown || build_record(text));
        return measure;
    }
};

// Format 2: records 5 and 6, a centimetre to the right of the centre and two below it.
const std::string right = "01 00 FF FF FF 0F 00 39 00 00 1F 00",
                  below = "01 00 FF FF FF 0F 00 2F 00 00 33 00";

TEST_F(TI83, ANamedPointGoesToTheCalculator) {
    lang.strings_table[771] = "as %1";
    named(point(76, -38), "Où");
    file = save_figure_TI83_v2("Où est-il.8xv");
    EXPECT_EQ(user.alerts, std::vector<std::string>{"as OESTIL"});
    ASSERT_EQ(file.size(), 212u);
    EXPECT_EQ(file.substr(53, 31),
              from_hex("9B 00 0D 00 8A 00 15 4F 45 53 54 49 4C 00 00 00 00 8A 00 88 00 "
                       "51 7A 4D 6F 66 02 00 2F 1F 07"));
    EXPECT_EQ(file.substr(84 + 5 * 18, 12), from_hex("01 00 FF FF FF 0F 00 43 00 00 15 00"));
    EXPECT_EQ(file[84 + 6 * 18 + 8], 9);
    EXPECT_EQ(file.substr(84 + 6 * 18 + 11, 3), from_hex("4F AF 00"));
    defaults.current_settings = &defaults.current_settings_tool;  // the pointer is in hand
    ASSERT_TRUE(open(file));
    ASSERT_TRUE(lies_at(called(*opened, "Où"), {76, -38}));
    EXPECT_EQ(called(*opened, "Où")->settings.graph_type, 1);

    for (std::size_t at = 0; at < file.size(); at++) {
        std::string changed = file;
        changed[at] ^= 1;
        EXPECT_EQ(which_file_type(changed), at >= 8 && at < 55 ? FILE_FIGURE : FILE_UNKNOWN) << at;
        EXPECT_EQ(which_file_type(file.substr(0, at)), FILE_UNKNOWN) << at;
    }
}

TEST_F(TI83, NamesAndLetters) {
    const std::tuple<const char*, const char*, bool> names[] = {{"Abc2.8xv", "ABC2", false},
                                                                {"2abc", "ABC", true},
                                                                {"triangles.8xv", "TRIANGLE", true},
                                                                {"123.8xv", "FIGURE", true},
                                                                {".8xv", "FIGURE", true}};
    for (auto [title, variable, warns] : names) {
        bool changed = false;
        EXPECT_EQ(TI83_variable_name(title, changed), variable);
        EXPECT_EQ(changed, warns) << title;
    }
    const std::string codes = to_TI83_text("[Ãéü€α-");
    EXPECT_EQ(codes, from_hex("C1 41 96 B1 C0 3F 2D"));
    EXPECT_EQ(from_TI83_text(std::vector<unsigned char>{0xC1, 0x41, 0x96, 0x1A, 0xF0, 0, 'x'}),
              "[Aé-?");
}

TEST_F(TI83, WhatIsRefusedIsListedAndTheFigureStays) {
    object *a = point(0, 0), *b = point(38, 0), *c = point(0, 38);
    point_on(named(make(classe_arc, {a, b, c}), "k"), 20, 20);
    for (int i = 0; i < 10; i++) make(classe_arc, {a, b, point(i, 50)});
    user.answer = 0;
    EXPECT_EQ(save_figure_TI83_v2("2abc"), "");
    ASSERT_EQ(user.alerts.size(), 1u) << "no word about the name";
    EXPECT_NE(user.alerts[0].find("\n\n\t\tk => "), std::string::npos);
    EXPECT_EQ(std::ranges::count(user.alerts[0], '\n'), 12);
    EXPECT_TRUE(user.alerts[0].ends_with("\n\t\t[...]"));
    user.answer = 1;
    EXPECT_EQ(written().size(), 5u + 13);
}

TEST_F(TI83, LacksCrossingsWithALocus) {
    object *a = point(0, 0), *b = point(76, 0), *c = point(0, 76);
    object *circle = make(classe_cercle, {a, b}, 1), *line = make(classe_droite, {a, c}, 1),
           *driving = point_on(circle, 76, 0);
    object* locus = make(classe_locus, {driving, make(classe_milieu, {driving, c})});
    ASSERT_TRUE(locus);
    for (object* curve : {line, circle}) named(crossing(locus, curve, 0), "X");
    named(crossing(line, circle, 0), "Y");
    for (const auto write : {save_figure_TI83, save_figure_TI83_v2}) {
        user.alerts.clear();
        EXPECT_TRUE(open(write("a"))) << reading.complaint;
        EXPECT_EQ(user.alerts.size(), 1u);
        EXPECT_TRUE(called(*opened, "Y"));
        EXPECT_FALSE(called(*opened, "X"));
    }
}

TEST_F(TI83, HoldsNoMoreThan256Records) {
    lang.strings_table[769] = "too large";
    for (int i = 0; i < 251; i++) point(i, 0);
    EXPECT_EQ(written().size(), 256u);
    EXPECT_TRUE(user.alerts.empty());
    ASSERT_TRUE(open(file));
    point(0, 38);
    EXPECT_EQ(written().size(), 256u);
    EXPECT_EQ(user.alerts, std::vector<std::string>{"too large"});
}

TEST_F(TI83, AMeasureServesOnceItsTextHasARecord) {
    object *a = point(38, 0), *b = point(114, 0), *c = point(38, 19);
    named(make(classe_dilatation, {c, a, length(a, b)}), "P");
    named(make(classe_dilatation, {b, a, length(a, c, false)}), "Q");
    written();
    EXPECT_EQ(user.alerts.size(), 1u);
    ASSERT_TRUE(open(file));
    EXPECT_TRUE(lies_at(called(*opened, "P"), {38, 38}));
    EXPECT_FALSE(called(*opened, "Q"));
}

TEST_F(TI83, EachMeasureOfATextHasARecord) {
    object *a = point(38, 0), *b = point(114, 0), *c = point(38, 57);
    foreign_record text = text_of_measures({length(a, b, false), length(a, c, false)},
                                           tenew(0, 0, 90, 20, "$1$ and $2$"));
    ASSERT_TRUE(build_record(text));
    written();
    EXPECT_TRUE(user.alerts.empty());
    ASSERT_TRUE(open(file));
    const std::vector<object*> lengths = opened_of(classe_length);
    ASSERT_EQ(lengths.size(), 2u);
    EXPECT_NEAR(value_of(lengths[0]).info.rayon, 76, 0.1);
    EXPECT_NEAR(value_of(lengths[1]).info.rayon, 57, 0.1);
}

TEST_F(TI83, TurnedAxesGiveNoUnit) {
    put(figure->axes->values[1], {0, -38});
    put(figure->axes->values[2], {-38, 0});
    named(point(76, -38), "A");
    named(point_on(figure->axes, 0, -76, 1), "B");  // it would fall on an upright one
    written();
    EXPECT_EQ(user.alerts.size(), 1u);
    ASSERT_TRUE(open(file));
    EXPECT_TRUE(lies_at(called(*opened, "A"), {76, -38}));
    EXPECT_FALSE(called(*opened, "B"));
}

TEST_F(TI83, SharesSidesAndAnglesAndTellsWherePointsLie) {
    object *a = point(0, 0), *b = point(76, 0), *c = point(0, 76);  // records 5 to 7
    object* side = make(classe_segment, {b, a});
    make(classe_triangle, {a, b, c});
    point_on(side, 19, 0);
    point_on(make(classe_droite, {a, b}, 1), -38, 0);
    object* turned = make(classe_rotation, {b, c, a, b, c}, 1);
    object* twice = named(make(classe_rotation, {turned, c, a, b, c}, 1), "T");
    const auto records = written();
    ASSERT_EQ(records.size(), 19u);
    EXPECT_EQ(records[11].field(6, 3), 0x0A0908);
    EXPECT_EQ(records[12].field(15, 2), 192);
    EXPECT_EQ(records[14].field(15, 2), -128);
    EXPECT_EQ(records[17][4], 15);
    ASSERT_TRUE(open(file));
    EXPECT_TRUE(lies_at(called(*opened, "T"), at(value_of(twice)), 1e-6));
}

TEST_F(TI83, LongTextsAreCutAndContinued) {
    foreign_record text(&classe_text);
    text.place_text(0, 338);  // row 120
    text.texts = {tenew(0, 338, 100, 20, "Une parabole verte\r\n2\r\n3")};
    ASSERT_TRUE(build_record(text));
    const auto words = [&] {
        EXPECT_TRUE(open(file));
        std::string all;
        for (const object* piece : opened_of(classe_text))
            all += piece->text()->text + (piece->settings.visible ? "|" : " hidden|");
        return all;
    };
    written();
    EXPECT_EQ(words(), "Une para|bole ver|te|2|");
    file = save_figure_TI83("a");
    EXPECT_EQ(words(), "Une parabole verte|2|");  // 'o' stands where flags do
}

TEST_F(TI83, NumbersMeasuresAndCoordinatesAreLive) {
    ASSERT_TRUE(open(file_with(
        ti83_format_2,
        {right, below,
         "40 00 FF FF FF 0F 00 00 00 00 19 00",  // 7: a number
         "40 C1 05 06 FF 0F",                    // 8: a distance
         "40 8A 07 08 FF 0F",                    // 9: their product
         "40 94 06 FF FF 0F", "04 00 05 06 FF 0E", "40 95 05 06 0B 0F", "40 87 05 06 0B 0F",
         "10 00 05 06 FF 0E", "01 06 05 06 0E 0E 00 2F 00 00 33 00 00 00 00 00 00 64",  // a spring
         "01 0D 05 0F FF 06", "80 06 10 0F 0E 06"})));
    std::string shown;
    for (const object* obj = opened->first; obj; obj = obj->next)
        if (is_type(obj, TYPE_NUMBER)) shown += obj->text()->text.substr(0, 3) + "|";
    EXPECT_EQ(shown, "2,5|2,2|5,6|0,0|-2,|2,0|");
    EXPECT_EQ(opened_of(classe_text).size(), 4u);
    EXPECT_EQ(opened_of(classe_equation).back()->math_info.format(), 1);
    EXPECT_EQ(opened_of(classe_locus).at(0)->parents[0],
              opened_of(classe_spring).at(0)->parents[0]);
    EXPECT_TRUE(opened->animate_on_open);

    const auto count = opened->count;
    keep_opened();
    written();
    EXPECT_TRUE(user.alerts.empty());
    ASSERT_TRUE(open(file));
    EXPECT_EQ(opened->count, count);
}

// Earlier editions named the polygon where the calculator names the side.
TEST_F(TI83, AMidpointFindsItsSideByItsEnds) {
    ASSERT_TRUE(
        open(file_with(ti83_format_2, {right, below, "08 00 00 05 06 06", "01 0D 05 06 07 06"})));
    EXPECT_TRUE(lies_at(opened->last, {19, 38}));
}

TEST_F(TI83, ABadRecordEndsTheReading) {
    const struct {
        const char *what, *record;
        bool whole;
        unsigned objects;
    } cases[] = {{"its own parent", "02 00 05 07 FF 06", false, 4},
                 {"a segment on an axis", "02 00 05 03 FF 06", false, 4},
                 {"two categories", "03 00 05 06 FF 06", false, 4},
                 {"an unknown subtype", "01 1F 05 06 FF 06", false, 4},
                 {"the slope of an axis", "40 07 00 01 03 06", true, 5},
                 {"a guide becomes a point", "02 00 05 01 FF 06", true, 7}};
    for (const auto& c : cases) {
        EXPECT_EQ(open(file_with(ti83_format_2, {right, below, c.record, right})), c.whole)
            << c.what;
        EXPECT_EQ(opened->count, c.objects) << c.what;
        EXPECT_EQ(reading.complaint, "");
    }
    EXPECT_FALSE(open(file_with(ti83_format_1, {"03 07 FF FF FF 04"})));
    EXPECT_EQ(reading.complaint,
              "Unknown imported object type.\n\n    Index: 3\n        Type: 3\n        Method: 7");
    // The equation of an axis takes the next record along.
    EXPECT_TRUE(open(file_with(ti83_format_1, {"20 03 01 FF FF 04", "03 07 FF FF FF 04"})));
}

}  // namespace
}  // namespace tirva
