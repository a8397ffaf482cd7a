// Files of the old DOS and Mac programs.
#include "base/memory.h"
#include "base/palette.h"
#include "files/exchange/exchange_fixture.h"
#include "files/macro_files.h"

namespace tirva {
namespace {

struct old {
    int code;
    std::vector<int> parents{};
    std::vector<TMPOINT> points{};
    std::string label{};
    int kind = 0;  // Mac: of construction; DOS: hidden
};

std::string words(std::vector<int> values, std::size_t count = 0) {
    values.resize(std::max(count, values.size()));
    std::string out;
    for (int value : values) append_big_endian(out, std::int16_t(value));
    return out;
}

std::string padded(std::string text, std::size_t size) {
    text.resize(size);
    return text;
}

std::string dos_figure(std::vector<old> objects) {
    std::string out =
        "junk\nfigure version 1.7\r\n" + from_hex("C0 00 00 00 7F C0 00 00");  // -2, no number
    for (old& o : objects) {
        out +=
            words({1, 3, 0, 0, o.code}) + padded(o.label, 6) + words({100, 200, 0, 0, o.kind, 0});
        o.points.resize(4);
        for (TMPOINT p : o.points)
            for (int value : {p.x, p.y, p.y}) append_big_endian(out, std::int32_t(value * 256));
        out += words(o.parents, 4);
    }
    return out;
}

std::string mac_figure(const std::string& version, std::vector<old> objects) {
    const bool first = version == "1.0";
    std::string out =
        "Tirva-mestrane version " + version + '\0' + words({-20, -10, int(objects.size())});
    for (old& o : objects) {
        out += std::string(first ? 0 : 4, '\0') + char(o.kind) + char(o.code) +
               char(o.label.size()) + padded(o.label, first ? 4 : 6) + words({200, 100, 0, 0}) +
               std::string(3, '\0') + (version == "2,20" ? "\3" : "");
        o.points.resize(4);
        for (TMPOINT p : o.points) out += words({p.y, p.x});
        out += words(o.parents, 4) + (first ? words({2, 7, 7}) : "") + words({0});
    }
    return out;
}

// From a segment: the two apexes of equilateral triangles.
std::string dos_macro(int last_reference = 10002, int kind = 1) {
    const std::string steps = words({6, 2, 0, 0, 0, 100, 101}, 9) +
                              words({6, 2, 0, 0, 0, 101, 100}, 9) +
                              words({15, 0, 0, 0, 0, 10002, 10001}, 9) +
                              words({16, 0, 0, 0, 0, 10003, last_reference, 10001}, 9);
    return "macro version 1.6\r\n" + padded("Somm\x82", 30) + words({1, kind}, 11) + words({4}) +
           padded(steps, 900) + padded("Un segment", 256);
}

const std::vector<old> labelled_segment = {{0, {}, {{0, 0}}},
                                           {0, {}, {{30, 40}}},
                                           {3, {0, 1}, {{0, 0}, {30, 40}}, "2.5"},
                                           {0, {}, {{10, 10}}, "A"}};

using OldBinaries = Exchange;

TEST_F(OldBinaries, ALabelledSegmentGivesTheScale) {
    for (const std::string& file :
         {dos_figure(labelled_segment), mac_figure("2.04", labelled_segment)}) {
        ASSERT_TRUE(open(file));
        const object* a = called(*opened, "A");
        ASSERT_TRUE(lies_at(a, {19, 19}));
        EXPECT_EQ(a->text()->pos.h, 19);
        EXPECT_EQ(a->text()->pos.v, 38);
        EXPECT_NEAR(value_of(opened_of(classe_text).at(0)->included.at(0).object).info.rayon,
                    2.5 * 38, 1e-9);
    }
    for (const char* label : {"x", "0", "-1"}) {
        std::vector<old> objects = labelled_segment;
        objects[2].label = label;
        ASSERT_TRUE(open(dos_figure(objects)));
        EXPECT_TRUE(lies_at(called(*opened, "A"), {30, 30})) << label;
    }
}

TEST_F(OldBinaries, ADosFigureIsLive) {
    const std::string file = dos_figure({{2, {}, {{10, 0}, {0, 5}}},  // a circle, radius 5
                                         {99},
                                         {1, {}, {{0, 0}, {1, 0}}},
                                         {12, {0}, {}, "\x82", 1},
                                         {13, {1, 0}, {}, "I"},
                                         {14, {1, 0, 3}, {}, "J"},
                                         {7, {2, 4}, {}, "M"}});
    opened = std::make_unique<tirva_win_info>();
    current_figure_guard current(opened.get());
    ASSERT_TRUE(read_figure_from_file(file + "\x1A", ""));
    EXPECT_EQ(reading.saved_origin.x, -60);
    EXPECT_EQ(reading.saved_origin.y, 0);
    object* centre = called(*opened, "é");
    ASSERT_TRUE(lies_at(centre, {30, 0}));
    EXPECT_FALSE(centre->settings.visible);
    EXPECT_EQ(opened->last->settings.Color, BLEU);
    EXPECT_EQ(opened->last->settings.thickness, 1);
    centre->values[0].h = 60;
    for (object* obj = opened->first; obj; obj = obj->next) const_obj(obj);
    EXPECT_TRUE(lies_at(called(*opened, "I"), {45, 0}));
    EXPECT_TRUE(lies_at(called(*opened, "M"), {67.5, 0}));
}

TEST_F(OldBinaries, ABadRecordEndsTheReading) {
    const old point{0}, circle{2, {}, {{0, 0}, {0, 5}}};
    for (const old& bad : {old{3, {1, 1}}, old{12, {0}}, old{3, {0, 2}}, old{7, {0, -1}}}) {
        EXPECT_FALSE(open(dos_figure({point, circle, bad, point}))) << bad.code;
        EXPECT_EQ(opened->count, 5u);
    }
    EXPECT_FALSE(open(dos_figure(std::vector<old>(1001, point))));
    EXPECT_EQ(opened->count, 1002u);
    const std::string file = mac_figure("2.1", {point, point});
    EXPECT_FALSE(open(file.substr(0, file.size() - 1)));
    EXPECT_EQ(opened->count, 3u);
}

TEST_F(OldBinaries, MacVersions) {
    const old point{0}, bisector{29, {0, 0, 0}};
    const struct {
        const char* version;
        old second;
        const char* complaint;
        unsigned objects;
    } cases[] = {{"2.01", bisector, "", 4},
                 {"2.005", point, "Vieux Fichier", 0},
                 {"3.0", point, "Vieux Fichier", 0},
                 {"1.0", bisector, "Vieux Fichier", 0},
                 {"1.5", bisector, "Probleme bissectrice", 3},
                 {"2.03", {31}, "Classe externe", 3},
                 {"2,20", point, "", 4}};
    for (const auto& c : cases) {
        EXPECT_EQ(open(mac_figure(c.version, {point, c.second})), !*c.complaint) << c.version;
        EXPECT_EQ(reading.complaint, c.complaint);
        EXPECT_EQ(opened->count, c.objects) << c.version;
    }
    EXPECT_EQ(opened->last->settings.Color, ROUGE);

    // A triangle stood before its sides.
    ASSERT_TRUE(open(mac_figure("1.0", {point,
                                        {0, {}, {{9, 0}}},
                                        {0, {}, {{0, 9}}},
                                        {.code = 5, .kind = 3},
                                        {3, {0, 1}},
                                        {3, {1, 2}},
                                        {3, {2, 0}}})));
    ASSERT_TRUE(is_type(opened->last, TYPE_TRIANGLE));
    EXPECT_TRUE(lies_at(opened->last->parents[2], {0, 9}));
}

TEST_F(OldBinaries, ADosMacroBecomesATool) {
    const auto classes = build.Tclasse.size();
    for (const std::string& bad : {dos_macro(10000), dos_macro(0), dos_macro(11),
                                   dos_macro(10002, 7), dos_macro().substr(0, 1228)})
        EXPECT_FALSE(read_macro_from_file(bad));
    ASSERT_EQ(build.Tclasse.size(), classes);
    ASSERT_TRUE(read_macro_from_file(dos_macro()));
    construct_class* macro = build.Tclasse.back().get();
    EXPECT_EQ(macro->name, "Sommé");
    EXPECT_EQ(macro->help_text, "Un segment");

    ASSERT_TRUE(apply_macro(macro, {{make(classe_segment, {point(0, 0), point(20, 0)})}}));
    init_indice();
    ASSERT_TRUE(open(mise_a_plat_figure()));
    const std::vector<object*> apexes = opened_of(classe_ptint);
    EXPECT_TRUE(lies_at(apexes.at(0), {10, -value_of(apexes.at(1)).v}));
    EXPECT_NEAR(std::abs(value_of(apexes[0]).v), std::sqrt(300), 1e-9);
    EXPECT_TRUE(apexes[0]->settings.visible);
}

TEST_F(OldBinaries, AMacroOfAnyStraightObjectStaysOneInOurFiles) {
    ASSERT_TRUE(read_macro_from_file("macro version 1.7\r\n" + padded("P", 30) +
                                     words({2, 0, 6}, 11) + words({1}) +
                                     padded(words({11, 0, 0, 0, 0, 10, 11}), 900 + 256)));
    object* a = point(0, 0);
    ASSERT_TRUE(
        apply_macro(build.Tclasse.back().get(), {{a}, {make(classe_segment, {a, point(20, 0)})}}));
    init_indice();
    EXPECT_TRUE(open(mise_a_plat_figure()));
    EXPECT_EQ(opened_of(classe_perpendiculaire).size(), 1u);
}

}  // namespace
}  // namespace tirva
