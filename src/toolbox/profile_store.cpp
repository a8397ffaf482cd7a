#include "toolbox/profile_store.h"

#include "base/files.h"
#include "base/numbers.h"
#include "base/strings.h"
#include "figure/codes.h"
#include "figure/default_settings.h"
#include "figure/object_type.h"
#include "figure/registry.h"
#include "figure/state.h"
#include "platform/alerts.h"
#include "platform/dialog_items.h"
#include "platform/system.h"
#include "rendering/fonts.h"
#include "rendering/layers.h"
#include "texts/records.h"
#include "toolbox/preference_items.h"
#include "toolbox/state.h"

#include <algorithm>
#include <charconv>
#include <map>
#include <set>

namespace tirva {

namespace {

// Words of the keys. Stored preferences rely on them, and on the two last ones being crossed.
constexpr const char* graphobjectliststrUS[] = {"Points",  "Lines",      "Polygons", "Vectors",
                                                "Circles", "Arcs",       "Axis",     "Grids",
                                                "Loci",    "Angle Marks"};
constexpr const char* textliststrUS[] = {"Text", "Label", "Number",  "Length",
                                         "Area", "Angle", "Equation"};
constexpr const char *cursorfontstrUS = "Menu Items", *menufontstrUS = "Cursor Strings";

constexpr std::string_view heading = "[Prefs Tirva Vexa vers. MS-Windows 1.0]";

// Every key in the order of the store. What happens to it is the visitor's.
template <class Visitor, class Profile>
void each_key(Visitor& visit, Profile& p) {
    visit.flag("BitmapCopyOn", p.bitmap_copy);
    visit.flag("ManageInfinityOn", p.manage_infinity);
    visit.flag("ManagePtOnObjectOn", p.manage_ptsur);
    visit.flag("LinkPointOn", p.lkpt);
    visit.flag("EnvelopOn", p.envelop);
    visit.number("NbLocusObject", p.nb_pts, 5, 5000);
    visit.number("LgthNbreDec", p.length_decimals, 0, 10);
    visit.number("AngleNbreDec", p.angle_decimals, 0, 10);
    visit.number("OtherNbreDec", p.other_decimals, 0, 10);
    visit.number("LengthUnit", p.length_unit, 0, 3);
    visit.number("AngleUnit", p.angle_unit, 0, 2);
    visit.number("EquationType", p.equation_type, 0, 7);
    visit.number("CoordSysts", p.axes_kind, 0, 3);
    visit.number("Tolerance", p.tolerance, 1, 8);
    visit.font(cursorfontstrUS, p.cursor_font);
    visit.font(menufontstrUS, p.menu_font);
    for (std::size_t i = 0; i < p.families.size(); ++i) {
        std::string family = graphobjectliststrUS[i];
        auto& look = p.families[i];
        visit.color(family + " Color", look.color);
        visit.number(family + " Thick", look.thickness, 0, 2);
        visit.number(family + " Dotted", look.dotted, 0, 2);
        visit.number(family + " Graph Type", look.graph_type, 0,
                     i == SETT_AXES    ? 3
                     : i == SETT_ANGLE ? 5
                                       : 4);
        if (i != SETT_LINE) continue;
        visit.number(family + " Smartline Type", look.smartline_type, 0, 2);
        visit.length(family + " Smartline Length", look.smartline_length);
    }
    for (std::size_t i = 0; i < p.texts.size(); ++i) visit.font(textliststrUS[i], p.texts[i]);
}

struct Writer {
    std::vector<std::pair<std::string, std::string>> keys;

    void flag(const std::string& key, bool on) { keys.emplace_back(key, on ? "TRUE" : "FALSE"); }
    void number(const std::string& key, int value, int, int) {
        keys.emplace_back(key, std::to_string(value));
    }
    void length(const std::string& key, double value) {
        keys.emplace_back(key, number_text(value, "%.5f"));
    }
    void color(const std::string& key, TMCOLOR value) {
        keys.emplace_back(key, TIRVACOLORNAME(TMCOLORTOCLOSESTINDEXCOLOR(value)));
    }
    void font(const std::string& key, const car_info& style) {
        color(key + " Color", style.color);
        keys.emplace_back(key + " Font", tmGetFontName(style.font));
        number(key + " Size", style.size, 0, 0);
        number(key + " Face", style.face, 0, 0);
        number(key + " Char Set", style.charset, 0, 0);
    }
};

// Of the palette or the 16 old colours; black for any other.
TMCOLOR strcolor(std::string_view name) {
    for (auto& old : old_16colors)
        if (name == old.name) return old.color;
    return COLORNAMETMCOLOR(name);
}

// Takes over what is stored and lies within its limits.
template <class Find>
struct Reader {
    Find find;

    void flag(const std::string& key, bool& on) {
        if (auto text = find(key)) on = *text == "TRUE";
    }
    template <class Number>
    void number(const std::string& key, Number& value, int lowest, int highest) {
        auto text = find(key);
        if (!text) return;
        int read = 0;
        std::from_chars(text->data(), text->data() + text->size(), read);
        if (read >= lowest && read <= highest) value = Number(read);
    }
    void length(const std::string& key, double& value) {
        double read = 0;
        if (auto text = find(key);
            text && read_number(*text, read) && (read == -1 || (read >= 0 && read <= 1000)))
            value = read;
    }
    void color(const std::string& key, TMCOLOR& value) {
        if (auto text = find(key)) value = strcolor(*text);
    }
    void font(const std::string& key, car_info& style) {
        color(key + " Color", style.color);
        number(key + " Size", style.size, 1, 500);
        number(key + " Face", style.face, 0, 255);
        number(key + " Char Set", style.charset, 0, 255);
        if (auto name = find(key + " Font")) style.font = GetLocalFontIndex(*name, style.size);
    }
};
template <class Find>
Reader(Find) -> Reader<Find>;

tirva2_profile factory() {
    tirva2_profile profile;
    auto arial = GetLocalFontIndex("Arial", 12);
    for (auto& style : profile.texts) style.font = arial;
    profile.cursor_font.font = arial;
    for (auto* style : {&profile.cursor_font, &profile.menu_font})
        style->charset = GetFontCharset(style->font);
    for (auto& style : profile.texts) style.charset = GetFontCharset(style.font);
    return profile;
}

// The text kinds have their defaults in slots of their own.
void apply_text_kinds(const tirva2_profile& profile) {
    auto& slots = defaults.def_sett;
    auto numbers = [&](int slot, int decimals, int constrained, int unit) {
        object_settings& s = slots[std::size_t(slot)].settings;
        s.nbre_decimales = static_cast<unsigned char>(decimals);
        s.contraint = static_cast<unsigned char>(constrained);
        s.unite = static_cast<unsigned char>(unit);
    };
    const int general = profile.other_decimals;
    numbers(SETT_TEXT, general, 1, 1);
    numbers(SETT_LENGTH, profile.length_decimals, 1, make_unit(UNIT_LENGTH, profile.length_unit));
    numbers(SETT_AREA, general, 1, make_unit(UNIT_AREA, profile.length_unit));
    numbers(SETT_ANGLE_MEASURE, profile.angle_decimals | 0x80, 1,
            make_unit(UNIT_ANGLE, profile.angle_unit));
    numbers(SETT_EQUATION, std::max(general, 2), 1, 0);
    slots[SETT_EQUATION].math_info.format(profile.equation_type);
    for (std::size_t i = 0; i < profile.texts.size(); ++i) {
        slots[SETT_TEXT + i].settings.Color = BLANC;
        slots[SETT_TEXT + i].style = profile.texts[i];
    }
}

}  // namespace

void factory_settings(unsigned groups, tirva2_profile& profile) {
    using p = tirva2_profile;
    const auto fresh = factory();
    auto reset = [&](unsigned group, auto... fields) {
        if (groups & group) ((profile.*fields = fresh.*fields), ...);
    };
    reset(PREF_PRECISION, &p::length_decimals, &p::angle_decimals, &p::other_decimals,
          &p::length_unit, &p::angle_unit);
    reset(PREF_EQUATIONS, &p::equation_type, &p::axes_kind);
    reset(PREF_LOCI, &p::lkpt, &p::envelop, &p::nb_pts);
    reset(PREF_ATTRIBUTES, &p::families, &p::texts, &p::axes_kind);
    if (groups & PREF_EQUATIONS)  // both pages show the kind of axes
        profile.families[SETT_AXES].graph_type = fresh.families[SETT_AXES].graph_type;
    reset(PREF_GEOMETRY, &p::manage_infinity, &p::manage_ptsur);
    reset(PREF_SYSTEM, &p::bitmap_copy, &p::tolerance, &p::cursor_font, &p::menu_font);
}

// The store.

tirva2_profile ReadPrivateSettings() {
    auto profile = factory();
    Reader reader{[](const std::string& key) { return sys->GetUserDefault(key); }};
    each_key(reader, profile);
    if (sys->GetUserDefault("Toolbar Icon Size") == "16x16") bars.toolIconSize = 16;
    return profile;
}

bool WritePrivateSettings(const tirva2_profile& profile) {
    Writer writer;
    each_key(writer, profile);
    for (auto& [key, value] : writer.keys) sys->SetUserDefault(key, value);
    return save_preferences();
}

bool save_preferences() {
    if (sys->saveUserDefaults()) return true;
    ShowMessage(preferences_file_name_str + "\n" + filewritefailedstr);
    return false;
}

void WritetoolIconSize() {
    sys->SetUserDefault("Toolbar Icon Size", bars.toolIconSize == 16 ? "16x16" : "32x32");
}

// Texts.

std::string profile_text(const tirva2_profile& profile) {
    Writer writer;
    each_key(writer, profile);
    std::string text(heading);
    text += "\r\n";
    for (auto& [key, value] : writer.keys) text += key + "=" + value + "\r\n";
    return text;
}

std::optional<tirva2_profile> read_profile_text(std::string_view text) {
    if (!text.starts_with(heading)) return {};
    std::map<std::string, std::string> keys;
    for (std::size_t end; !text.empty(); text.remove_prefix(end)) {
        end = std::min(text.find_first_of("\r\n"), text.size());
        if (auto equals = text.substr(0, end).find('='); equals != text.npos)
            keys.emplace(text.substr(0, equals), text.substr(equals + 1, end - equals - 1));
        end = std::min(text.find_first_not_of("\r\n", end), text.size());
    }
    auto profile = factory();
    Reader reader{[&](const std::string& key) {
        auto found = keys.find(key);
        return found == keys.end() ? std::nullopt : std::optional(found->second);
    }};
    each_key(reader, profile);
    return profile;
}

bool savepreferences() {
    const auto chosen = sys->askFile({.save = true,
                                      .title = preffile_savebox_title_str,
                                      .kinds = {{preferences_file_name_str, {"plist"}}}});
    if (!chosen) return false;
    if (write_file(chosen->path, profile_text(bars.nv_profiledesc))) return true;
    ShowMessage(filewritefailedstr);
    return false;
}

// The defaults in force and the selection.

namespace {

int which_predef_dotted_style(dot style) {
    auto& styles = defaults.predef_dotted_style;
    for (int i = 1; i < int(styles.size()); ++i)
        if (styles[std::size_t(i)].lg == style.lg && styles[std::size_t(i)].cycle == style.cycle)
            return i;
    return 0;
}

}  // namespace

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
                               .dotted = static_cast<unsigned char>(
                                   which_predef_dotted_style(slot.settings.dot_style)),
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

std::optional<std::size_t> slot_of(const object& obj) {
    auto& slots = defaults.def_sett;
    auto* slot = &search_default_object_settings(obj.type->number, obj.construction);
    auto found = std::find_if(slots.begin(), slots.end(), [=](auto& s) { return &s == slot; });
    return found == slots.end() ? std::nullopt : std::optional(std::size_t(found - slots.begin()));
}

namespace {

// What the selected objects have in common: the first one sets a field, a later one that differs
// puts the default back.
struct Common {
    tirva2_profile& profile;
    const tirva2_profile before = profile;
    std::set<const void*> seen;

    template <class Value>
    void settle(Value& field, const Value& fallback, const Value& value) {
        if (seen.insert(&field).second)
            field = value;
        else if (!same(field, value))
            field = fallback;
    }
    template <class Value>
    void take(Value tirva2_profile::*field, int value) {
        settle(profile.*field, before.*field, Value(value));
    }
    template <class Value>
    void take(std::size_t family, Value family_profile::*field, Value value) {
        settle(profile.families[family].*field, before.families[family].*field, value);
    }
    void take_style(std::size_t slot, const car_info& style) {
        settle(profile.texts[slot - SETT_TEXT], before.texts[slot - SETT_TEXT], style);
    }

    static bool same(const car_info& a, const car_info& b) {
        return EqualCarInfo(a, b) && a.color == b.color;
    }
    static bool same(double a, double b) { return std::abs(a - b) <= 0.05; }
    static bool same(auto a, auto b) { return a == b; }
};

void take_look(Common& common, const object& obj, std::size_t family) {
    auto& look = obj.settings;
    common.take(family, &family_profile::color, get_color_of(&obj));
    common.take(family, &family_profile::thickness, look.thickness);
    common.take(family, &family_profile::dotted,
                static_cast<unsigned char>(which_predef_dotted_style(look.dot_style)));
    common.take(family, &family_profile::smartline_type, look.smartline_type);
    for (double length : look.smartline_length)
        if (family == SETT_LINE)
            common.take(family, &family_profile::smartline_length,
                        look.smartline_type ? length : -1);
    if (family == SETT_POINT) common.take(family, &family_profile::graph_type, look.graph_type);
    if (family == SETT_ANGLE)
        common.take(family, &family_profile::graph_type,
                    static_cast<unsigned char>(look.graph_type & 15));
    if (family == SETT_AXES)
        common.take(family, &family_profile::graph_type,
                    static_cast<unsigned char>(obj.math_info.typeunite()));
    if (family == SETT_LOCUS) {
        common.take(&tirva2_profile::nb_pts, obj.math_info.nb_pts());
        common.take(&tirva2_profile::lkpt, obj.math_info.lkpt());
        common.take(&tirva2_profile::envelop, obj.math_info.envelop());
    }
}

void take_number(Common& common, const object& obj, std::size_t slot, int& other_unit) {
    int decimals = obj.settings.nbre_decimales & 127, unit = place_in_family(obj.settings.unite);
    if (slot == SETT_LENGTH || slot == SETT_AREA) {
        common.take(&tirva2_profile::length_decimals, decimals);
        common.take(&tirva2_profile::length_unit, unit);
    } else if (slot == SETT_ANGLE_MEASURE) {
        common.take(&tirva2_profile::angle_decimals, decimals);
        common.take(&tirva2_profile::angle_unit, unit);
    } else {
        common.take(&tirva2_profile::other_decimals, decimals);
        common.settle(other_unit, place_in_family(defaults.def_sett[SETT_NUMBER].settings.unite),
                      unit);
    }
}

// Each object adds what can be changed of it.
void allow_changes(selection_profile& selected, const object& obj, std::size_t slot) {
    const int type = obj.type->number;
    selected.apply_style_to_sel = true;
    selected.apply_locus_to_sel |= type == TYPE_LOCUS;
    selected.apply_equation_syst_to_sel |=
        type == TYPE_AXES || type == TYPE_GRID || slot == SETT_EQUATION;
    selected.apply_precision_unit_to_sel |=
        type == TYPE_NUMBER && obj.construction != &classe_nombre;
}

}  // namespace

selection_profile default_pref() {
    selection_profile selected;
    auto& profile = bars.nv_profiledesc = profile_of_defaults();
    if (!build.info) return selected;
    Common common{profile, profile, {}};
    std::array<int, 3> forms;  // of the equations of lines, circles and conics
    for (int i = 0; i < 3; ++i) forms[std::size_t(i)] = profile.equation_type & 1 << i;
    const auto usual = forms;
    for (auto [chosen, part] : *build.info->selection) {
        if (!chosen) continue;
        auto& obj = *included_object_selected(chosen, part);
        if (&obj != chosen && chosen->text()) common.take_style(SETT_TEXT, chosen->text()->style);
        selected.selection_vide = false;
        const auto slot = slot_of(obj);
        if (!slot) continue;
        allow_changes(selected, obj, *slot);
        const int type = obj.type->number;
        if (*slot <= SETT_ANGLE) take_look(common, obj, *slot);
        if (type == TYPE_NUMBER) take_number(common, obj, *slot, selected.nv_OtherUnits);
        for (const insert_object& shown : obj.included) {  // a measure is a number in a text
            if (!shown.object || shown.object->type->number != TYPE_NUMBER) continue;
            allow_changes(selected, *shown.object, *slot_of(*shown.object));
            take_number(common, *shown.object, *slot_of(*shown.object), selected.nv_OtherUnits);
        }
        if (type == TYPE_EQUATION && !obj.parents.empty() && obj.parents[0]) {
            const int curve = obj.parents[0]->type->number;
            const std::size_t i = curve == TYPE_CIRCLE ? 1 : curve == TYPE_CONIC ? 2 : 0;
            common.settle(forms[i], usual[i], obj.math_info.format());
            common.take(&tirva2_profile::other_decimals, obj.settings.nbre_decimales & 127);
        }
        if (obj.text())
            common.take_style(*slot <= SETT_ANGLE ? std::size_t(SETT_LABEL) : *slot,
                              obj.text()->style);
    }
    profile.equation_type = short(forms[0] + forms[1] + forms[2]);
    profile.axes_kind = profile.families[SETT_AXES].graph_type;
    return selected;
}

std::string write_default_attributs() {
    return profile_text(profile_of_defaults());
}

// The dialog.

void initial_value(DialogItems& page, unsigned groups, const tirva2_profile& profile) {
    if (groups & PREF_PRECISION) {
        page.setDlgItemInt(ITEM_LENGTH_DECIMALS, std::min<int>(profile.length_decimals, 5));
        page.setDlgItemInt(ITEM_ANGLE_DECIMALS, std::min<int>(profile.angle_decimals, 5));
        page.setDlgItemInt(ITEM_OTHER_DECIMALS, std::min<int>(profile.other_decimals, 5));
        page.setDlgItemInt(ITEM_LENGTH_UNIT, profile.length_unit);
        page.setDlgItemInt(ITEM_ANGLE_UNIT,
                           (profile.angle_unit + 2) % 3);  // degrees first, radians last
    }
    if (groups & PREF_EQUATIONS) {
        page.setDlgItemInt(ITEM_COORDINATES, profile.axes_kind);
        page.setDlgItemInt(ITEM_LINE_FORM, profile.equation_type & 1);
        page.setDlgItemInt(ITEM_CIRCLE_FORM, profile.equation_type >> 1 & 1);
        page.setDlgItemInt(ITEM_CONIC_FORM, profile.equation_type >> 2 & 1);
    }
    if (groups & PREF_LOCI) {
        page.setDlgItemInt(ITEM_LINK_POINTS, profile.lkpt);
        page.setDlgItemInt(ITEM_ENVELOPE, profile.envelop);
        page.setDlgItemInt(ITEM_LOCUS_OBJECTS, profile.nb_pts);
    }
    if (groups & PREF_GEOMETRY) {
        page.setDlgItemInt(ITEM_POINTS_ON_OBJECTS, profile.manage_ptsur);
        page.setDlgItemInt(ITEM_INFINITY, profile.manage_infinity);
    }
    if (groups & PREF_SYSTEM) {
        page.setDlgItemInt(ITEM_TOLERANCE,
                           profile.tolerance >= 8 ? 3 : profile.tolerance / 2);  // 1, 2, 4 and 8 mm
        page.setDlgItemInt(ITEM_BITMAP_COPY, profile.bitmap_copy);
    }
}

void update_settings() {
    bars.nv_profiledesc = ReadPrivateSettings();
    apply_profile(bars.nv_profiledesc);
}

void apply_options(unsigned groups, const tirva2_profile& profile) {
    if (groups & PREF_GEOMETRY) {
        defaults.manage_infinity = profile.manage_infinity;
        defaults.manage_ptsur = profile.manage_ptsur;
    }
    if (groups & PREF_SYSTEM) {
        defaults.bitmap_copy = profile.bitmap_copy;
        defaults.TOLERANCE = short(to_int(profile.tolerance * screen.PixelPerCm / 10));
        defaults.cursor_font = profile.cursor_font;
        defaults.menu_font = profile.menu_font;
    }
}

void apply_profile(const tirva2_profile& profile) {
    defaults.predef_dotted_style = DefaultsState().predef_dotted_style;
    apply_options(PREF_ALL, profile);

    const global_object_settings ordinary{
        .settings = {.FillColor = BLANC,
                     .dot_style = {1, 1},
                     .smartline_length = {1, 1},
                     .visible = 1,
                     .nbre_decimales = static_cast<unsigned char>(profile.other_decimals)},
        .point_shape = 1,
        .angle_mark = 0x10};
    auto& slots = defaults.def_sett;
    slots.fill(ordinary);
    for (std::size_t i = 0; i < profile.families.size(); ++i) {
        const family_profile& family = profile.families[i];
        slots[i].settings.Color = family.color;
        slots[i].settings.thickness = family.thickness;
        if (i < SETT_AXES) slots[i].point_shape = family.graph_type;
        if (family.dotted < defaults.predef_dotted_style.size())
            slots[i].settings.dot_style = defaults.predef_dotted_style[family.dotted];
    }
    const family_profile& lines = profile.families[SETT_LINE];
    slots[SETT_LINE].line_end = lines.smartline_type;
    std::fill_n(slots[SETT_LINE].settings.smartline_length, 2, lines.smartline_length);
    slots[SETT_AXES].math_info.typeunite(profile.axes_kind);
    slots[SETT_LOCUS].math_info.lkpt(profile.lkpt);
    slots[SETT_LOCUS].math_info.envelop(profile.envelop);
    slots[SETT_LOCUS].math_info.nb_pts(profile.nb_pts);
    slots[SETT_ANGLE].angle_mark |= profile.families[SETT_ANGLE].graph_type & 0x0F;
    apply_text_kinds(profile);

    defaults.def_button_sett = ordinary;
    defaults.def_button_sett.settings.FillColor = GRISclair;
    defaults.def_button_sett.style = slots[SETT_TEXT].style;
}

}  // namespace tirva
