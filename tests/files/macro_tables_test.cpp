// A macro written as source tables.
#include "files/macro_tables.h"

#include "base/palette.h"
#include "figure/macro.h"
#include "files/macro_files.h"
#include "platform/codes.h"
#include "platform/system.h"
#include "support/figure_fixture.h"

namespace tirva {
namespace {

using MacroTables = FigureTest;

TEST_F(MacroTables, AreWhatAltSaves) {
    struct : System {
        bool modifierKeyDown(int mod) override { return mod == MOD_OPTION; }
    } alt_held;
    sys = &alt_held;
    construct_class ratio = classe_Ratio;
    ratio.icon = {};
    ratio.icon[1] = TMCOLORTOINDHEXCOLOR(NOIR);
    ratio.icon[15] = TMCOLORTOINDHEXCOLOR(ROUGE);
    std::string blank_rows;
    for (int row = 1; row < 16; row++) blank_rows += ",\r\n0x00000000, 0x00000000";
    EXPECT_EQ(
        mise_a_plat_macro(&ratio),
        "//Ratio\r\n//Ratio methode n°0\r\n"
        "TMSHORT Ratioind0_0[2]={1, 2};\r\nTMSHORT Ratioind0_1[2]={4, 5};\r\n"
        "TMSHORT Ratioind0_2[2]={7, 8};\r\nTMSHORT Ratioind0_3[0]={};\r\n"
        "static macro_object Ratioobjmth0[4]={\r\n"
        "\t\t{NOTFINAL, 0, 2, 1, Ratioind0_0, &classe_length, 1, {0, NULL}},\r\n"
        "\t\t{NOTFINAL, 0, 2, 1, Ratioind0_1, &classe_length, 1, {0, NULL}},\r\n"
        "\t\t{FINAL, 0, 2, 1, Ratioind0_2, &classe_calculate, 0, {0, \"a / b\"}},\r\n"
        "\t\t{FINAL, 0, 0, 3, Ratioind0_3, &classe_text, 0, {0, NULL}}};\r\n"
        "TMSHORT Ratioinfo0[4]={4, 2, 2, 2};\r\n"
        "static macro_def Ratiodef0={Ratioinfo0, Ratioobjmth0, NULL, 0, NULL};\r\n"
        "TYPEOBJ Ratiotyc0[3]={100, 100, 0};\r\n"
        "construct_method Ratiomth0={&Ratiodef0, NULL, NULL, NULL, identstd, NULL, Ratiotyc0};"
        "\r\n\r\nicone_type Ratio_icon={\r\n0x0F000000, 0x00000003" +
            blank_rows +
            "};\r\n\r\nconstruct_methodptr Ratiomethlist[2]={&Ratiomth0, NULL};\r\n"
            "construct_class classe_Ratio={TRUE, &point_type, \".ratio\", NULL, \"Ratio\", "
            "\"Ratio\", Ratio_icon, 65535, select_macro, fil_prop, Ratiomethlist};\r\n");
    sys = &no_system;
}

TEST_F(MacroTables, KeepMethodsApartAndNamesHarmless) {
    construct_class macro = classe_compas;
    macro.name = "é \"1\\";
    const std::string text = macro_compiled_to_string(macro);
    for (const char* part : {"TMSHORT ____1_ind2_1[2]={2, 3};", "____1_tyc2[3]={NOMBRE, POINT, 0};",
                             "\"CO\", \"é \\\"1\\\\\", "})
        EXPECT_NE(text.find(part), std::string::npos) << part;
}

}  // namespace
}  // namespace tirva
