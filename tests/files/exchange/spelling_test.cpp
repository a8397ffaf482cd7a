// One small figure, spelled by hand in each format. A round trip can't see a mistake that reader
// and writer share; other programs do.
#include "files/exchange/exchange_fixture.h"
#include "files/exchange/ti83_file.h"
#include "files/exchange/ti92_file.h"

#include <algorithm>

namespace tirva {
namespace {

using namespace std::string_literals;

struct Spelling : Exchange {
    Spelling() {
        object *a = point(38, 0), *b = point(190, 0), *c = point(38, -38);
        object *segment = make(classe_segment, {a, b}), *circle = make(classe_cercle, {a, c}, 1);
        crossing(segment, circle, 0);
        make(classe_perpendiculaire, {c, segment});
        make(classe_milieu, {segment}, 1);
        point_on(circle, 38, 38);
    }

    void expect_the_figure_in(const std::string& file) {
        ASSERT_TRUE(open(file));
        EXPECT_TRUE(lies_at(opened_of(classe_ptint).at(0), {76, 0}));
        EXPECT_TRUE(lies_at(opened_of(classe_perpendiculaire).at(0), {38, -38}));
        EXPECT_TRUE(lies_at(opened_of(classe_milieu).at(0), {114, 0}));
        EXPECT_TRUE(lies_at(opened->last, {38, 38}));
    }

    void expect_records(const std::string& file, const ti83_format& format,
                        const std::vector<std::string>& spelled) {
        ti83_figure expected{&format, {}};
        for (const std::string& digits : spelled)
            std::ranges::copy(from_hex(digits), expected.records.emplace_back().begin());
        const auto written = TI83_records(file).records;
        ASSERT_EQ(written.size(), spelled.size());
        for (std::size_t i = 0; i < written.size(); i++)
            EXPECT_EQ(written[i], expected.records[i]) << "record " << i;
        expect_the_figure_in(TI83_file(expected, "A"));
    }
};

// clang-format off
TEST_F(Spelling, TI83Format2) {
    expect_records(save_figure_TI83_v2("a"), ti83_format_2, {
        "01 00 FF FF FF 0D 00 2F 00 00 1F 00",                    // origin
        "01 01 FF FF FF 01 00 4F 00 00 1F 00",                    // guides of the axes
        "01 01 FF FF FF 01 00 2F 00 00 FF FF",
        "04 01 00 01 FF 0D 00 1F 5F 1F 00 00 00 00 00 00 00 01",  // axes
        "04 02 00 02 FF 0D 2F 00 2F 3F 00 00 00 00 00 00 00 04",
        "01 00 FF FF FF 0F 00 39 00 00 1F 00",                    // 5 to 7: points
        "01 00 FF FF FF 0F 00 61 00 00 1F 00",
        "01 00 FF FF FF 0F 00 39 00 00 15 00",
        "02 00 05 06 FF 0E 00 00 00 00 00 00 00 00 00 00 00 01",  // segment
        "10 00 05 07 FF 0E",                                      // circle
        "01 0A 08 09 FF 06 00 43 00 00 1F 00",                    // crossing
        "01 01 05 06 07 01 00 39 00 00 ED FF 00 00 00 00 00 14",  // guide of the perpendicular
        "04 00 07 0B 08 06",
        "01 0D 05 06 08 06 00 4D 00 00 1F 00",                    // midpoint
        "01 06 05 07 09 0E 00 39 00 00 29 00 00 00 00 08 07"});   // half a turn along the circle
}

TEST_F(Spelling, TI83Format1) {
    expect_records(save_figure_TI83("a"), ti83_format_1, {
        "01 00 FF FF FF 23 2F 1F 00 00 F0 02 F0 01",              // origin
        "04 01 00 00 FF 23 2F 1F 7F 1F F0 02 F0 01 F0 07 F0 01",  // axes
        "04 01 00 01 FF 23 2F 1F 2F 98 F0 02 F0 01 F0 02 85 F9",
        "01 00 FF FF FF 27 39 1F 00 00 90 03 F0 01",              // 3 to 5: points
        "01 00 FF FF FF 27 61 1F 00 00 10 06 F0 01",
        "01 00 FF FF FF 27 39 15 00 00 90 03 50 01",
        "02 00 03 04 FF 26 39 1F 61 1F 90 03 F0 01 10 06 F0 01",  // segment
        "10 00 03 05 FF 26",                                      // circle
        "01 06 06 07 FF 24 00 00 00 00 30 04 F0 01",              // crossing
        "04 08 06 05 FF 24 00 00 00 00 90 03 50 01 90 03 D0 03",  // perpendicular
        "01 0A 03 04 FF 24",                                      // midpoint
        "01 01 07 FF FF 26 39 29 00 00 90 03 90 02 5A"});         // at 90 degrees on the circle
}

TEST_F(Spelling, TI92) {
    // Which number, counts of parents and of values, look; then parents and values.
    const std::string variable =
        from_hex("18 73 00 00 00 00 00 00 00 00 00 1D 00 00 00 00 00 00 00 FF E3 08 08") +
        "PL\0"s + from_hex("00 00 00 00 00 00 00 01 00 00 01 00 00 1D 00 00 00") +
        "PL\0"s + from_hex("00 00 00 00 00 00 00 01 00 00 01 00 00 91 00 00 00") +
        "PL\0"s + from_hex("00 00 00 00 00 00 00 01 00 00 01 00 00 1D 00 FF E3") +
        "SE\0"s + from_hex("00 00 00 00 00 02 00 00 00 00 01 00 04 00 05") +
        "CE\0"s + from_hex("00 00 00 00 00 02 00 02 00 00 01 00 04 00 06") +
        "PI\0"s + from_hex("00 00 01 00 00 02 00 01 00 00 01 00 07 00 08") +
        "PE\0"s + from_hex("00 00 00 00 00 02 00 04 00 00 01 00 06 00 07") +
        "MI\0"s + from_hex("00 00 00 00 00 01 00 01 00 00 01 00 07") +
        "PS\0"s + from_hex("00 00 00 00 00 01 00 03 00 00 01 00 08 00 00 1D 00 00 1D E1");
    EXPECT_EQ(TI92_variable(save_figure_TI92(SAVE_TI92, "a")), variable);
    expect_the_figure_in(TI92_file(variable, SAVE_TI92, "a"));
}
// clang-format on

TEST_F(Spelling, PreviousEdition) {
    const auto record = [](const char* first, const char* look, const char* details) {
        return first + "\r\n"s + look + ", V, nSt\r\n" + details + "\r\n\r\n";
    };
    const char *dot = "R, W, t, DS:1 1, GT:1", *line = "G, W, t, DS:1 1, GT:0",
               *circle = "Bl, W, t, DS:1 1, GT:0";
    const std::string records = record("3: Pt, 0, CN:0, VN:1", dot, "Val: 1 -0") +
                                record("4: Pt, 0, CN:0, VN:1", dot, "Val: 5 -0") +
                                record("5: Pt, 0, CN:0, VN:1", dot, "Val: 1 1") +
                                record("6: Seg, 0, CN:2, VN:0", line, "Const: 3 4") +
                                record("7: Cir, 0, CN:2, VN:2", circle, "Const: 3 5") +
                                record("8: Int, 0, CN:2, VN:1", dot, "Const: 6 7") +
                                record("9: Perp, 0, CN:2, VN:4", line, "Const: 5 6") +
                                record("10: Mid, 0, CN:1, VN:1", dot, "Const: 6") +
                                record("11: Pt/, 0, CN:1, VN:3", dot, "Const: 7, Val: 1 -1");
    const std::string file = mise_a_plat_figure_tirvaZev();
    EXPECT_TRUE(file.starts_with("FIGURE TirvaZev vers. MS-Windows 1.0\r\n\r\nWindow center x: "));
    EXPECT_EQ(file.substr(file.find("3: Pt")), records);
    expect_the_figure_in(file);
}

}  // namespace
}  // namespace tirva
