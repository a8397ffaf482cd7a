#include "commands/preferences.h"

#include "base/numbers.h"
#include "base/strings.h"
#include "commands/preference_changes.h"
#include "figure/codes.h"
#include "figure/state.h"
#include "interaction/font_panel.h"
#include "platform/application.h"
#include "platform/messages.h"
#include "toolbox/menus.h"
#include "toolbox/preference_items.h"
#include "toolbox/profile_defaults.h"
#include "toolbox/profile_store.h"
#include "toolbox/selection_profile.h"
#include "toolbox/state.h"

#include <algorithm>

namespace tirva {

namespace {

// Each page's own procedure fills its lists (WM_INITDIALOG), shows what initial_value doesn't
// (WM_PAINT) and takes a control's value (WM_COMMAND). True when that was a choice of the user's.

tirva2_profile& profile = bars.nv_profiledesc;

template <class Texts>
void fill_list(DialogItems& page, int item, Texts texts, int first = 0) {
    for (int i = first; i < texts.size(); ++i) page.addString(item, texts[i]);
}

// The user chose these bits of a field. What no one chose only shows how the selection is.
bool choose(const auto& field, unsigned bits = ~0u) {
    bars.chosen_preferences[&field] |= bits;
    return true;
}

template <class Value>
bool take(Value& field, int value) {
    field = static_cast<Value>(value);
    return choose(field);
}

void show_font(DialogItems& page, int item, const car_info& style) {
    page.setDlgItemInt(item, style.font);
    page.setDlgItemText(item, shown_name(style.font) + " " + std::to_string(style.size));
}

bool font_buttonMac(DialogItems& page, int item, car_info& style) {
    const auto chosen = choose_font(style);
    if (!chosen) return false;
    style = chosen->style;
    choose(style.font, chosen->bits.font);
    choose(style.size, unsigned(chosen->bits.size));
    choose(style.face, chosen->bits.face);
    show_font(page, item, style);
    return true;
}

bool PrecisionUnitsDlgProc(DialogItems& page, unsigned message, int item) {
    if (message == WM_INITDIALOG) {
        fill_list(page, ITEM_LENGTH_DECIMALS, declengthmenstr, 1);
        fill_list(page, ITEM_ANGLE_DECIMALS, decanglemenstr, 1);
        fill_list(page, ITEM_OTHER_DECIMALS, decothermenstr, 1);
        fill_list(page, ITEM_LENGTH_UNIT, lengthmenstr);
        fill_list(page, ITEM_ANGLE_UNIT, anglemenstr);
    }
    const int entry = page.getDlgItemInt(item), decimals = entry > 4 ? 10 : entry;
    switch (item) {
        case ITEM_LENGTH_DECIMALS:
            return take(profile.length_decimals, decimals);
        case ITEM_ANGLE_DECIMALS:
            return take(profile.angle_decimals, decimals);
        case ITEM_OTHER_DECIMALS:
            return take(profile.other_decimals, decimals);
        case ITEM_LENGTH_UNIT:
            return take(profile.length_unit, entry);
        case ITEM_ANGLE_UNIT:
            return take(profile.angle_unit, (entry + 1) % 3);  // radians stand last
        default:
            return false;
    }
}

// Too few may be the beginning of more: they stay in the field until the page is applied.
bool take_locus_objects(DialogItems& page) {
    constexpr double FEWEST = 5, MOST = 5000;
    double typed = 0;
    read_number(page.getDlgItemText(ITEM_LOCUS_OBJECTS), typed);
    if (typed > MOST) page.setDlgItemInt(ITEM_LOCUS_OBJECTS, int(MOST));
    return take(profile.nb_pts, int(std::clamp(typed, FEWEST, MOST)));
}

bool LocusDlgProc(DialogItems& page, unsigned, int item) {
    switch (item) {
        case ITEM_LOCUS_OBJECTS:
            return take_locus_objects(page);
        case ITEM_LINK_POINTS:
            return take(profile.lkpt, page.getDlgItemInt(item));
        case ITEM_ENVELOPE:
            return take(profile.envelop, page.getDlgItemInt(item));
        default:
            return false;
    }
}

// Two pages show it, each with a field of its own.
bool take_axes_kind(const auto& field, int kind) {
    profile.axes_kind = short(kind);
    profile.families[SETT_AXES].graph_type = static_cast<unsigned char>(kind);
    return choose(field);
}

bool take_form(int form, bool second) {
    profile.equation_type =
        short(second ? profile.equation_type | form : profile.equation_type & ~form);
    return choose(profile.equation_type, unsigned(form));
}

bool SystEquationDlgProc(DialogItems& page, unsigned message, int item) {
    if (message == WM_INITDIALOG) {
        fill_list(page, ITEM_COORDINATES, coordsysmenstr, 1);
        fill_list(page, ITEM_LINE_FORM, equlinemenstr, 1);
        fill_list(page, ITEM_CIRCLE_FORM, equcirclemenstr, 1);
        fill_list(page, ITEM_CONIC_FORM, equconicmenstr, 1);
    }
    const int value = page.getDlgItemInt(item);
    switch (item) {
        case ITEM_COORDINATES:
            return take_axes_kind(profile.axes_kind, value);
        case ITEM_LINE_FORM:
            return take_form(1, value);
        case ITEM_CIRCLE_FORM:
            return take_form(2, value);
        case ITEM_CONIC_FORM:
            return take_form(4, value);
        default:
            return false;
    }
}

bool CopyDlgProc(DialogItems& page, unsigned message, int item) {
    if (message == WM_INITDIALOG)
        for (const char* entry : {"1 mm", "2 mm", "4 mm", "8 mm"})
            page.addString(ITEM_TOLERANCE, entry);
    if (message == WM_PAINT) {
        show_font(page, ITEM_CURSOR_FONT, profile.cursor_font);
        show_font(page, ITEM_MENU_FONT, profile.menu_font);
    }
    switch (item) {
        case ITEM_BITMAP_COPY:
            return take(profile.bitmap_copy, page.getDlgItemInt(item));
        case ITEM_TOLERANCE:
            return take(profile.tolerance, 1 << page.getDlgItemInt(item));
        case ITEM_CURSOR_FONT:
            return font_buttonMac(page, item, profile.cursor_font);
        case ITEM_MENU_FONT:
            return font_buttonMac(page, item, profile.menu_font);
        default:
            return false;
    }
}

bool GeometryDlgProc(DialogItems& page, unsigned, int item) {
    if (item == ITEM_POINTS_ON_OBJECTS) return take(profile.manage_ptsur, page.getDlgItemInt(item));
    return item == ITEM_INFINITY && take(profile.manage_infinity, page.getDlgItemInt(item));
}

// The page of the attributes.

// A list of the icons of a menu of the settings bar; without a menu it is hidden.
void init_icons(DialogItems& page, int item, int menu_id, int chosen) {
    const menu* of = find_menu_index(menu_id);
    page.tirvaShowWindow(item, of);
    if (!of) return;
    page.emptyList(item);
    for (std::size_t i = 1; i < of->items.size(); ++i)
        page.addIcon(item, {.icon = of->items[i].icon, .size = 16},
                     menu_id == AXES_KIND_MENU ? coordsysmenstr[int(i)] : "");
    page.setDlgItemInt(item, chosen);
}

std::string margin_text(double length) {
    if (length < 0) return infinite_marginstr;
    std::string text = number_text(std::round(length * 100) / 100);
    std::ranges::replace(text, '.', lang.pt_decimal);
    return text + " cm";
}

void show_family(DialogItems& page) {
    const int k = bars.curr_sel_grobj;
    const family_profile& family = profile.families[std::size_t(k)];
    const bool stroked = k != SETT_GRID, cut = k == SETT_LINE;
    const int graph_types = k < SETT_AXES     ? POINT_SHAPE_MENU
                            : k == SETT_AXES  ? AXES_KIND_MENU
                            : k == SETT_ANGLE ? ANGLE_MARK_MENU
                                              : 0;
    page.setDlgItemInt(ITEM_FAMILY, k);
    page.setDlgItemInt(ITEM_COLOR, int(family.color));
    init_icons(page, ITEM_THICKNESS, stroked ? THICKNESS_MENU : 0, family.thickness);
    init_icons(page, ITEM_DOTTED, stroked && k != SETT_POINT ? DOTTED_MENU : 0, family.dotted);
    init_icons(page, ITEM_GRAPH_TYPE, graph_types, family.graph_type);
    init_icons(page, ITEM_LINE_END, cut ? LINE_END_MENU : 0, family.smartline_type);
    page.setDlgItemText(ITEM_GRAPH_TYPE_LABEL, k < SETT_AXES    ? point_shape_label
                                               : k == SETT_AXES ? coordsysmenstr[0]
                                                                : angle_mark_label);
    for (int item : {ITEM_MARGIN, ITEM_MARGIN_TEXT}) page.tirvaShowWindow(item, cut);
    const double margin = family.smartline_length;
    page.setDlgItemInt(ITEM_MARGIN, margin < 0 ? MARGIN_STEPS : to_pixel(margin / MARGIN_STEP));
    page.setDlgItemText(ITEM_MARGIN_TEXT, margin_text(margin));
}

void show_text_family(DialogItems& page) {
    const car_info& style = profile.texts[std::size_t(bars.curr_sel_text)];
    page.setDlgItemInt(ITEM_TEXT_FAMILY, bars.curr_sel_text);
    page.setDlgItemInt(ITEM_TEXT_COLOR, int(style.color));
    show_font(page, ITEM_TEXT_FONT, style);
}

bool DefTextDlgProc(DialogItems& page, unsigned message, int item) {
    if (message == WM_INITDIALOG) {
        fill_list(page, ITEM_FAMILY, graphobjectliststr);
        fill_list(page, ITEM_TEXT_FAMILY, textliststr);
    }
    const int value = page.getDlgItemInt(item);
    if (item == ITEM_FAMILY) bars.curr_sel_grobj = value;
    if (item == ITEM_TEXT_FAMILY) bars.curr_sel_text = value;
    if (message == WM_PAINT || item == ITEM_FAMILY) show_family(page);
    if (message == WM_PAINT || item == ITEM_TEXT_FAMILY) show_text_family(page);

    family_profile& family = profile.families[std::size_t(bars.curr_sel_grobj)];
    car_info& style = profile.texts[std::size_t(bars.curr_sel_text)];
    switch (item) {
        case ITEM_COLOR:
            return take(family.color, value);
        case ITEM_THICKNESS:
            return take(family.thickness, value);
        case ITEM_DOTTED:
            return take(family.dotted, value);
        case ITEM_GRAPH_TYPE:
            return bars.curr_sel_grobj == SETT_AXES ? take_axes_kind(family.graph_type, value)
                                                    : take(family.graph_type, value);
        case ITEM_LINE_END:
            return take(family.smartline_type, value);
        case ITEM_MARGIN:
            family.smartline_length = value == MARGIN_STEPS ? -1 : value * MARGIN_STEP;
            page.setDlgItemText(ITEM_MARGIN_TEXT, margin_text(family.smartline_length));
            return choose(family.smartline_length);
        case ITEM_TEXT_FONT:
            return font_buttonMac(page, item, style);
        case ITEM_TEXT_COLOR:
            return take(style.color, value);
        default:
            return false;
    }
}

// What all pages share.

struct page_kind {
    unsigned group;
    bool (*proc)(DialogItems&, unsigned message, int item);
    bool selection_profile::*for_selection = nullptr;  // null: it has options, and no Apply
};
constexpr page_kind pages[] = {
    {PREF_PRECISION, PrecisionUnitsDlgProc, &selection_profile::apply_precision_unit_to_sel},
    {PREF_LOCI, LocusDlgProc, &selection_profile::apply_locus_to_sel},
    {PREF_EQUATIONS, SystEquationDlgProc, &selection_profile::apply_equation_syst_to_sel},
    {PREF_SYSTEM, CopyDlgProc},
    {PREF_GEOMETRY, GeometryDlgProc},
    {PREF_ATTRIBUTES, DefTextDlgProc, &selection_profile::apply_style_to_sel},
};

struct opening {
    selection_profile selected;
    unsigned reset = 0;           // PREF_ of the pages that went back to the factory's settings
    bool modifs_applied = false;  // its one step of Undo is recorded
};

void show(const page_kind& kind, DialogItems& page) {
    initial_value(page, kind.group, profile);
    kind.proc(page, WM_PAINT, 0);
}

void default_button_placement(DialogItems& page, bool with_selection) {
    page.enableWindow(ITEM_APPLY, false);
    page.setDlgItemInt(ITEM_NEW_OBJECTS, true);
    page.setDlgItemInt(ITEM_SELECTION, with_selection);
    page.enableWindow(ITEM_SELECTION, with_selection);
}

profile_choice chosen_on(const opening& now, const page_kind& kind) {
    return {profile, now.reset & kind.group ? nullptr : &bars.chosen_preferences};
}

void apply_to_new_objects(const opening& now, const page_kind& kind, const DialogItems& page) {
    if (!kind.for_selection || page.getDlgItemInt(ITEM_NEW_OBJECTS))
        apply_to_defaults(kind.group, chosen_on(now, kind));
}

void apply(opening& now, const page_kind& kind, const DialogItems& page) {
    if (page.getDlgItemInt(ITEM_SELECTION))
        apply_to_selection(kind.group, chosen_on(now, kind), now.modifs_applied);
    apply_to_new_objects(now, kind, page);
    if (page.getDlgItemInt(ITEM_NEW_OBJECTS))
        apply_to_unused_axes(kind.group, chosen_on(now, kind));
}

void command(opening& now, const page_kind& kind, DialogItems& page, int item) {
    if (item == ITEM_APPLY) {
        apply(now, kind, page);
        show(kind, page);  // a number as it was understood
        return page.enableWindow(ITEM_APPLY, false);
    }
    if (item == ITEM_FACTORY_SETTINGS) {
        factory_settings(kind.group, profile);
        now.reset |= kind.group;
        show(kind, page);
    }
    if (kind.proc(page, WM_COMMAND, item) || item == ITEM_FACTORY_SETTINGS ||
        item == ITEM_NEW_OBJECTS || item == ITEM_SELECTION)
        page.enableWindow(ITEM_APPLY, true);
}

dialog_proc page_proc(opening& now, const page_kind& kind) {
    return [&](DialogItems& page, unsigned message, std::intptr_t wparam) {
        if (message == WM_INITDIALOG) {
            kind.proc(page, message, 0);
            default_button_placement(page, kind.for_selection && now.selected.*kind.for_selection);
        }
        if (message == WM_INITDIALOG || message == WM_PAINT) show(kind, page);
        if (message == WM_COMMAND) command(now, kind, page, int(wparam & 0xFFFF));
        return true;
    };
}

void OkAction(opening& now, DialogItems& dialog) {
    for (int i = 0; const page_kind& kind : pages) apply(now, kind, *dialog.page(i++));
    if (dialog.getDlgItemInt(ITEM_KEEP_AS_DEFAULT)) WritePrivateSettings(profile_of_defaults());
}

// The file gets what OK would make of the preferences.
void save_to_file(const opening& now, DialogItems& dialog) {
    const DefaultsState in_force = defaults;
    for (int i = 0; const page_kind& kind : pages)
        apply_to_new_objects(now, kind, *dialog.page(i++));
    const tirva2_profile wanted = profile_of_defaults();
    defaults = in_force;
    savepreferences(wanted);
}

}  // namespace

void DoPreferDialog() {
    opening now{default_pref()};
    bars.chosen_preferences.clear();
    // A selected line that isn't cut has no margin to show.
    if (double& margin = profile.families[SETT_LINE].smartline_length; margin < 0)
        margin = defaults.def_sett[SETT_LINE].settings.smartline_length[0];
    page_procs procs;
    for (const page_kind& kind : pages) procs.push_back(page_proc(now, kind));
    auto proc = [&](DialogItems& dialog, unsigned message, std::intptr_t item) {
        if (message == WM_COMMAND && item == ITEM_SAVE_TO_FILE) save_to_file(now, dialog);
        if (message == WM_COMMAND && item == IDOK) OkAction(now, dialog);
        return true;
    };
    app->runDialog(PREFERENCES_DIALOG, proc, procs);
}

}  // namespace tirva
