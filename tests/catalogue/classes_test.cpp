// The table of constructions, and the macros that join it.
#include "support/figure_fixture.h"

#include "base/palette.h"
#include "base/screen.h"
#include "editing/attributes.h"
#include "figure/default_settings.h"
#include "figure/types.h"
#include "platform/commands.h"
#include "toolbox/menus.h"
#include "toolbox/profile.h"
#include "toolbox/profile_defaults.h"

namespace tirva {
namespace {

struct Registry : FigureTest {};

// Redefinition offers the tools in this order, and a code that two of them share means the first.
TEST_F(Registry, KeepsTheOrderOfClassesAndMethods) {
    ASSERT_GE(build.Tclasse.size(), 53u);
    const struct {
        std::size_t place;
        construct_class& construction;
        std::size_t methods;
    } cases[] = {
        {0, classe_point, 1},        {1, classe_ptsur, 8},       {9, classe_polygone, 1},
        {21, classe_compas3, 4},     {28, classe_dilatation, 2}, {39, classe_equation, 2},
        {41, classe_calculate_2, 2}, {51, classe_spring, 1},     {52, classe_point_polyreg, 2}};
    for (auto& [place, construction, methods] : cases) {
        EXPECT_EQ(build.Tclasse[place].get(), &construction)
            << construction.name_us << " was at " << place << ", where "
            << build.Tclasse[place]->name_us << " is";
        EXPECT_EQ(construction.methods.size(), methods) << construction.name_us;
    }
    EXPECT_EQ(build.Tclasse.size(), 53u) << "up to " << build.Tclasse.back()->name_us;
}

TEST_F(Registry, CrossesAndNamesEveryKindThatCan) {
    std::vector<unsigned short> crossing, nameable{TYPE_POINT};
    for (const object_type* type : Ttype) {
        if (type->intersection) crossing.push_back(type->number);
        if (type->point_on) nameable.push_back(type->number);
    }
    const auto& types = classe_intersection.methods[0]->types;
    ASSERT_EQ(types.size(), 2 * crossing.size() + 2);
    EXPECT_EQ(types[0], PARENT_ONE_OF + crossing.size());
    EXPECT_TRUE(std::equal(crossing.begin(), crossing.end(), types.begin() + 1));
    const auto& names = classe_label.methods[0]->types;
    EXPECT_TRUE(std::equal(nameable.begin(), nameable.end(), names.begin() + 1, names.end()));
}

TEST_F(Registry, MacrosComeAndGo) {
    const std::size_t tools = build.Tclasse.size();
    auto macro = std::make_shared<construct_class>();
    ajoute_construction(macro);
    for (int i = 0; i < 3; ++i) ajoute_methode(macro.get(), std::make_shared<construct_method>());
    auto last = macro->methods[2];
    supprime_methode(macro.get(), 1);
    supprime_methode(macro.get(), 7);
    EXPECT_EQ(macro->methods.size(), 2u);
    EXPECT_EQ(macro->methods[1], last);
    supprime_construction(macro.get());
    EXPECT_EQ(build.Tclasse.size(), tools);
}

TEST_F(Registry, PreferencesBecomeDefaults) {
    screen.PixelPerCm = 37.8;
    tirva2_profile profile;
    profile.tolerance = 1;
    profile.other_decimals = 0;
    profile.families[SETT_POINT] = {.color = VERT, .dotted = 200, .graph_type = 3};
    profile.families[SETT_LINE].dotted = 2;
    profile.families[SETT_ANGLE].graph_type = 2;
    apply_profile(profile);
    EXPECT_EQ(defaults.TOLERANCE, 3);
    EXPECT_EQ(defaults.def_sett[SETT_EQUATION].settings.nbre_decimales, 2);
    EXPECT_EQ(defaults.def_sett[SETT_LENGTH].settings.unite, 0x21);
    EXPECT_EQ(defaults.def_sett[SETT_ANGLE_MEASURE].settings.unite, 0x81);
    EXPECT_EQ(defaults.def_sett[SETT_ANGLE].angle_mark, 0x12);

    object *a = point(0, 0), *b = point(9, 9);
    EXPECT_EQ(a->settings.Color, VERT);
    EXPECT_EQ(a->settings.graph_type, 3);
    EXPECT_EQ(a->settings.dot_style.lg, 1) << "an unknown style is solid";
    object* segment = make(classe_segment, {a, b});
    EXPECT_EQ(segment->settings.dot_style.lg, 8);
    EXPECT_TRUE(egal_default_settings(segment->settings, segment));
    segment->settings.thickness = 2;
    EXPECT_FALSE(egal_default_settings(segment->settings, segment));
}

TEST_F(Registry, TheSameFillTwiceTakesItAway) {
    object *a = point(0, 0), *b = point(9, 9), *c = point(0, 9);
    object* triangle = make(classe_triangle, {a, b, c});
    global_object_settings slot{.settings = {.FillColor = JAUNE}};
    defaults.current_settings = &slot;
    change_object_settings(dyn_array_object{{triangle}}, ATTR_FILL, 0);
    EXPECT_EQ(triangle->settings.FillColor, JAUNE);
    change_object_settings(dyn_array_object{{triangle}}, ATTR_FILL, 0);
    EXPECT_EQ(triangle->settings.FillColor, BLANC);
    defaults.current_settings = nullptr;
}

}  // namespace
}  // namespace tirva
