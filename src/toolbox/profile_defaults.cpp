#include "toolbox/profile_defaults.h"

#include "base/numbers.h"
#include "base/screen.h"
#include "figure/codes.h"
#include "figure/state.h"
#include "toolbox/profile_store.h"

#include <algorithm>

namespace tirva {

namespace {

object_settings& of(int slot) {
    return defaults.def_sett[std::size_t(slot)].settings;
}

unsigned char capped(int decimals) {
    return decimals < 5 ? static_cast<unsigned char>(decimals) : 10;
}

void default_precision(const profile_choice& choice) {
    const tirva2_profile& p = choice.profile;
    if (choice.bits(p.length_decimals)) {
        of(SETT_LENGTH).nbre_decimales = capped(p.length_decimals);
        of(SETT_AREA).nbre_decimales = capped(p.length_decimals) | 0x80;
    }
    if (choice.bits(p.length_unit)) {
        of(SETT_LENGTH).unite = make_unit(UNIT_LENGTH, p.length_unit);
        of(SETT_AREA).unite = make_unit(UNIT_AREA, p.length_unit);
    }
    if (choice.bits(p.angle_decimals))
        of(SETT_ANGLE_MEASURE).nbre_decimales = capped(p.angle_decimals) | 0x80;
    if (choice.bits(p.angle_unit))
        of(SETT_ANGLE_MEASURE).unite = make_unit(UNIT_ANGLE, p.angle_unit);
    if (choice.bits(p.other_decimals))
        of(SETT_EQUATION).nbre_decimales = of(SETT_NUMBER).nbre_decimales =
            capped(p.other_decimals);
}

// Unlike the dialog, this gives areas the decimals of other numbers.
void first_precision(const tirva2_profile& p) {
    auto numbers = [](int slot, int decimals, int unit) {
        of(slot).nbre_decimales = static_cast<unsigned char>(decimals);
        of(slot).contraint = 1;
        of(slot).unite = static_cast<unsigned char>(unit);
    };
    numbers(SETT_TEXT, p.other_decimals, 1);
    numbers(SETT_LENGTH, p.length_decimals, make_unit(UNIT_LENGTH, p.length_unit));
    numbers(SETT_AREA, p.other_decimals, make_unit(UNIT_AREA, p.length_unit));
    numbers(SETT_ANGLE_MEASURE, p.angle_decimals | 0x80, make_unit(UNIT_ANGLE, p.angle_unit));
    numbers(SETT_EQUATION, std::max<int>(p.other_decimals, 2), 0);
}

void default_loci(const profile_choice& choice) {
    const tirva2_profile& p = choice.profile;
    math_info& locus = defaults.def_sett[SETT_LOCUS].math_info;
    if (choice.bits(p.lkpt)) locus.lkpt(p.lkpt);
    if (choice.bits(p.envelop)) locus.envelop(p.envelop);
    if (choice.bits(p.nb_pts)) locus.nb_pts(p.nb_pts);
}

void default_axes_kind(int kind) {
    defaults.def_sett[SETT_AXES].math_info.typeunite(kind);
}

void default_equations(const profile_choice& choice) {
    const tirva2_profile& p = choice.profile;
    math_info& equations = defaults.def_sett[SETT_EQUATION].math_info;
    int forms = equations.format();
    choice.give(forms, p.equation_type);
    equations.format(forms);
    if (choice.bits(p.axes_kind)) default_axes_kind(p.axes_kind);
}

void default_attributes(const profile_choice& choice) {
    const tirva2_profile& p = choice.profile;
    auto& slots = defaults.def_sett;
    for (std::size_t i = 0; i < p.texts.size(); ++i)
        choice.give(slots[SETT_TEXT + i].style, p.texts[i]);
    for (std::size_t i = 0; i < p.families.size(); ++i) {
        set_stroke(slots[i].settings, p.families[i], choice);
        if (i < SETT_AXES) choice.give(slots[i].point_shape, p.families[i].graph_type);
    }
    const family_profile &lines = p.families[SETT_LINE], &axes = p.families[SETT_AXES],
                         &angles = p.families[SETT_ANGLE];
    set_line_end(slots[SETT_LINE].line_end, lines, choice);
    if (choice.bits(lines.smartline_length) && lines.smartline_length >= 0)
        std::fill_n(slots[SETT_LINE].settings.smartline_length, 2, margin_of(lines));
    if (choice.bits(axes.graph_type)) default_axes_kind(axes.graph_type);
    unsigned char& mark = slots[SETT_ANGLE].angle_mark;
    if (choice.bits(angles.graph_type)) mark = (mark & 0xF0) | angles.graph_type;
}

void default_geometry(const profile_choice& choice) {
    choice.give(defaults.manage_infinity, choice.profile.manage_infinity);
    choice.give(defaults.manage_ptsur, choice.profile.manage_ptsur);
}

void default_system(const profile_choice& choice) {
    const tirva2_profile& p = choice.profile;
    choice.give(defaults.bitmap_copy, p.bitmap_copy);
    if (choice.bits(p.tolerance))
        defaults.TOLERANCE = short(to_int(p.tolerance * screen.PixelPerCm / 10));
    choice.give(defaults.cursor_font, p.cursor_font);
    choice.give(defaults.menu_font, p.menu_font);
}

}  // namespace

void apply_to_defaults(unsigned groups, const profile_choice& choice) {
    if (groups & PREF_PRECISION) default_precision(choice);
    if (groups & PREF_LOCI) default_loci(choice);
    if (groups & PREF_ATTRIBUTES) default_attributes(choice);
    if (groups & PREF_EQUATIONS) default_equations(choice);  // its kind of axes counts
    if (groups & PREF_GEOMETRY) default_geometry(choice);
    if (groups & PREF_SYSTEM) default_system(choice);
}

void apply_profile(const tirva2_profile& profile) {
    defaults.predef_dotted_style = DefaultsState().predef_dotted_style;
    const global_object_settings ordinary{
        .settings = {.FillColor = BLANC,
                     .dot_style = {1, 1},
                     .smartline_length = {1, 1},
                     .visible = 1,
                     .nbre_decimales = static_cast<unsigned char>(profile.other_decimals)},
        .point_shape = 1,
        .angle_mark = 0x10};
    defaults.def_sett.fill(ordinary);
    for (int slot = SETT_TEXT; slot <= SETT_EQUATION; ++slot) of(slot).Color = BLANC;
    first_precision(profile);
    apply_to_defaults(PREF_ALL & ~PREF_PRECISION, profile);

    defaults.def_button_sett = ordinary;
    defaults.def_button_sett.settings.FillColor = GRISclair;
    defaults.def_button_sett.style = defaults.def_sett[SETT_TEXT].style;
}

tirva2_profile profile_of_defaults() {
    tirva2_profile profile;
    auto& slots = defaults.def_sett;
    profile.manage_infinity = defaults.manage_infinity;
    profile.manage_ptsur = defaults.manage_ptsur;
    profile.bitmap_copy = defaults.bitmap_copy;
    auto& locus = slots[SETT_LOCUS].math_info;
    profile.lkpt = locus.lkpt();
    profile.envelop = locus.envelop();
    profile.nb_pts = static_cast<unsigned short>(locus.nb_pts());
    profile.length_decimals = slots[SETT_LENGTH].settings.nbre_decimales & 127;
    profile.angle_decimals = slots[SETT_ANGLE_MEASURE].settings.nbre_decimales & 127;
    profile.other_decimals = slots[SETT_NUMBER].settings.nbre_decimales & 127;
    profile.length_unit = place_in_family(slots[SETT_LENGTH].settings.unite);
    profile.angle_unit = place_in_family(slots[SETT_ANGLE_MEASURE].settings.unite);
    profile.equation_type = short(slots[SETT_EQUATION].math_info.format() & 7);
    profile.axes_kind = short(slots[SETT_AXES].math_info.typeunite() & 3);
    for (std::size_t i = 0; i < profile.families.size(); ++i) {
        auto& slot = slots[i];
        profile.families[i] = {.color = slot.settings.Color,
                               .thickness = slot.settings.thickness,
                               .dotted = which_predef_dotted_style(slot.settings),
                               .graph_type = slot.point_shape,
                               .smartline_type = slot.line_end,
                               .smartline_length = slot.settings.smartline_length[0]};
    }
    profile.families[SETT_AXES].graph_type = static_cast<unsigned char>(profile.axes_kind);
    profile.families[SETT_ANGLE].graph_type = slots[SETT_ANGLE].angle_mark & 15;
    for (std::size_t i = 0; i < profile.texts.size(); ++i)
        profile.texts[i] = slots[SETT_TEXT + i].style;
    profile.cursor_font = defaults.cursor_font;
    profile.menu_font = defaults.menu_font;
    int tolerance = int(std::floor(defaults.TOLERANCE * 10 / screen.PixelPerCm + 0.5));
    profile.tolerance = tolerance <= 1 ? 1 : tolerance <= 3 ? 2 : tolerance <= 6 ? 4 : 8;
    return profile;
}

double margin_of(const family_profile& family) {
    return std::max(family.smartline_length, 0.01);
}

// An endless margin leaves the whole line.
void set_line_end(unsigned char& end, const family_profile& family, const profile_choice& choice) {
    choice.give(end, family.smartline_type);
    if (choice.bits(family.smartline_length) && family.smartline_length < 0) end = 0;
}

void set_stroke(object_settings& settings, const family_profile& family,
                const profile_choice& choice) {
    choice.give(settings.Color, family.color);
    choice.give(settings.thickness, family.thickness);
    if (choice.bits(family.dotted) && family.dotted < defaults.predef_dotted_style.size())
        settings.dot_style = defaults.predef_dotted_style[family.dotted];
}

unsigned char which_predef_dotted_style(const object_settings& settings) {
    const dot style = settings.dot_style;
    const auto& styles = defaults.predef_dotted_style;
    for (unsigned char i = 1; i < styles.size(); ++i)
        if (styles[i].lg == style.lg && styles[i].cycle == style.cycle) return i;
    return 0;
}

}  // namespace tirva
