// What the pages of the preferences do to the selection.
#include "commands/preference_changes.h"

#include "editing/undo.h"
#include "kinds/lines.h"
#include "support/figure_fixture.h"
#include "texts/codes.h"
#include "texts/records.h"
#include "texts/text_view.h"
#include "toolbox/profile_defaults.h"
#include "toolbox/profile_store.h"
#include "toolbox/selection_profile.h"

namespace tirva {
namespace {

struct PreferenceChanges : FigureTest {
    tirva2_profile profile;
    bool recorded = false;
    object *a = point(0, 0), *b = point(38, 0), *c = point(0, 38);

    void apply(unsigned group, dyn_array_object selected, const chosen_fields* only = nullptr) {
        figure->own_selection = std::move(selected);
        apply_to_selection(group, {profile, only}, recorded);
    }
    object* text_showing(object* number) {
        object* text = make(classe_text, {});
        text->text()->text =
            "is " + mark_object_str(new_insert_object(number, text->included)) + "!";
        return text;
    }
};

TEST_F(PreferenceChanges, EachMeasureTakesItsOwnDecimalsAndUnit) {
    object* length = make(classe_length, {make(classe_segment, {a, b})});
    object* area = make(classe_aire, {make(classe_triangle, {a, b, c})});
    object* angle = make(classe_angleMes, {b, a, c});
    object* equation = make(classe_equation, {make(classe_cercle, {a, b}, 1), figure->axes}, 1);
    apply(PREF_PRECISION, {{length}, {angle}});
    EXPECT_FALSE(recorded);  // the step before can still be undone

    profile.length_decimals = 3, profile.other_decimals = 0, profile.angle_decimals = 4;
    profile.length_unit = profile.angle_unit = 0;
    apply(PREF_PRECISION, {{text_showing(length)}, {area}, {angle}, {equation}});
    EXPECT_EQ(length->text()->text, "10,000");
    EXPECT_EQ(area->text()->text, "50");
    EXPECT_EQ(angle->text()->text, "1,5708");
    EXPECT_EQ(equation->settings.nbre_decimales, 2);
    EXPECT_TRUE(figure->modified);
}

TEST_F(PreferenceChanges, UndoGetsTheLocusAsItWas) {
    build.val_default[0] = {0, 38};
    object* driving = make(classe_ptsur, {make(classe_cercle, {a, b}, 1)}, 3);
    object* locus = make(classe_locus, {driving, make(classe_mediatrice, {driving, b})});
    profile.nb_pts = 5000, profile.envelop = true;
    apply(PREF_LOCI, {{a}, {locus}});
    EXPECT_EQ(locus->math_info.nb_pts(), 1000);
    EXPECT_TRUE(locus->math_info.envelop());
    Undo1();
    EXPECT_EQ(figure->last->math_info.nb_pts(), 50);
    EXPECT_FALSE(figure->last->math_info.envelop());
}

TEST_F(PreferenceChanges, AnEquationTakesTheFormOfItsCurve) {
    object* equation = make(classe_equation, {make(classe_cercle, {b, a}, 1), figure->axes}, 1);
    ASSERT_TRUE(equation->text()->text.starts_with("(x"));
    profile.equation_type = 5;  // the second form for all but circles
    apply(PREF_EQUATIONS, {{equation}});
    EXPECT_TRUE(equation->text()->text.starts_with("x")) << equation->text()->text;
}

TEST_F(PreferenceChanges, AnEquationAloneIsOfferedOtherDecimals) {
    object* equation = make(classe_equation, {make(classe_cercle, {b, a}, 1), figure->axes}, 1);
    figure->own_selection = {{equation}};
    EXPECT_TRUE(default_pref().apply_precision_unit_to_sel);
}

TEST_F(PreferenceChanges, AnEndlessMarginFromAFileCutsNoLine) {
    profile.families[SETT_LINE] = {.smartline_type = 2, .smartline_length = -1};
    apply_profile(*read_profile(profile_text(profile)));
    EXPECT_EQ(make(classe_droite, {a, b}, 1)->settings.smartline_type, 0);
}

TEST_F(PreferenceChanges, ALineIsCutToTheMarginChosenUnlessThatIsEndless) {
    object* line = make(classe_droite, {a, b}, 1);
    for (auto [chosen, margin, end] : {std::tuple{2.5, 2.5, 2}, {0., 0.01, 2}, {-1., 0.01, 0}}) {
        profile.families[SETT_LINE] = {.smartline_type = 2, .smartline_length = chosen};
        apply(PREF_ATTRIBUTES, {{line}});
        apply_to_defaults(PREF_ATTRIBUTES, profile);
        for (object* cut : {line, make(classe_droite, {a, point(chosen, 9)}, 1)}) {
            EXPECT_EQ(cut->settings.smartline_type, end);
            cut->settings.smartline_type = 2;  // the margin counts once the line is cut
            settle_line_ends(cut);
            EXPECT_NEAR(cut->settings.smartline_length[1], margin, 1e-9);
        }
    }
}

// Two objects that differ in everything, and one field of each kind.
TEST_F(PreferenceChanges, WhatWasNotChosenStays) {
    object *ray = make(classe_demidroite, {a, b}), *line = make(classe_droite, {a, c}, 1);
    object* words[] = {make(classe_text, {}), make(classe_text, {})};
    ray->settings.Color = ROUGE;
    ray->settings.smartline_type = 1;
    ray->settings.smartline_length[0] = 2;
    line->settings.dot_style = {3, 4};
    words[0]->text()->style = {.size = 9, .face = FACE_ITALIC, .color = BLEU};
    words[1]->text()->style = {.size = 30};
    const object_settings usual = defaults.def_sett[SETT_LINE].settings;

    family_profile& lines = profile.families[SETT_LINE];
    car_info& texts = profile.texts[0];
    lines = {.color = NOIR, .thickness = 2, .smartline_type = 2, .smartline_length = 0.5};
    texts = {.size = 12, .face = FACE_BOLD};
    const chosen_fields only{{&lines.thickness, ~0u}, {&texts.face, FACE_BOLD}};
    apply(PREF_ATTRIBUTES, {{ray}, {line}, {words[0]}, {words[1]}}, &only);
    apply_to_defaults(PREF_ATTRIBUTES, {profile, &only});

    EXPECT_EQ(ray->settings.thickness + line->settings.thickness, 4);
    EXPECT_EQ(ray->settings.Color, ROUGE);
    EXPECT_EQ(ray->settings.smartline_type, 1);
    EXPECT_EQ(ray->settings.smartline_length[0], 2);
    EXPECT_EQ(line->settings.dot_style.cycle, 4);
    EXPECT_EQ(words[0]->text()->style,
              (car_info{.size = 9, .face = FACE_ITALIC | FACE_BOLD, .color = BLEU}));
    EXPECT_EQ(words[1]->text()->style, (car_info{.size = 30, .face = FACE_BOLD}));
    EXPECT_EQ(defaults.def_sett[SETT_LINE].settings.thickness, 2);
    EXPECT_EQ(defaults.def_sett[SETT_LINE].settings.Color, usual.Color);
    EXPECT_EQ(defaults.def_sett[SETT_LINE].settings.smartline_length[0], usual.smartline_length[0]);

    object* areas[] = {make(classe_aire, {make(classe_triangle, {a, b, c})}),
                       make(classe_length, {a, b})};
    areas[0]->settings.nbre_decimales = 7;
    const chosen_fields unit{{&profile.length_unit, ~0u}};
    profile.length_unit = 0;
    apply(PREF_PRECISION, {{areas[0]}, {areas[1]}}, &unit);
    EXPECT_EQ(place_in_family(areas[0]->settings.unite), 0);
    EXPECT_EQ(areas[0]->settings.nbre_decimales, 7);
}

// Both coordinates of a point are polar, or none.
TEST_F(PreferenceChanges, CoordinatesStayAPair) {
    object* x = make(classe_equation, {b, figure->axes}, OF_A_POINT);
    build.default_const = &classe_equation;
    build.info->constituents = {{b}, {figure->axes}};
    object* y = construct_object({.method = OF_A_POINT, .always_new = true});
    y->math_info.format(1);
    profile.axes_kind = 1;
    apply(PREF_EQUATIONS, {{x}});
    EXPECT_EQ(x->math_info.typeunite(), 1);
    EXPECT_EQ(y->math_info.typeunite(), 1);
}

TEST_F(PreferenceChanges, ANumberInAStyledTextChangesAlone) {
    object* text = text_showing(make(classe_length, {make(classe_segment, {a, b})}));
    TErec& te = *text->text();
    regenrtfFromFileInfoStringTextIfNec(te);
    te.source.runs = {{0, {.size = 9}}, {1, {.size = 10}}};
    profile.texts[SETT_LENGTH - SETT_TEXT].size = 30;
    apply(PREF_ATTRIBUTES, {{text, PART_TEXT + 1}});
    EXPECT_EQ(te.source.text, "is $1$!");
    EXPECT_EQ(te.source.runs,
              (std::vector<text_run>{
                  {0, {.size = 9}}, {1, {.size = 10}}, {3, {.size = 30}}, {6, {.size = 10}}}));
}

}  // namespace
}  // namespace tirva
