#include "toolbox/profile_store.h"

#include "base/files.h"
#include "base/numbers.h"
#include "base/strings.h"
#include "figure/codes.h"
#include "platform/alerts.h"
#include "platform/system.h"
#include "rendering/fonts.h"
#include "toolbox/profile_defaults.h"
#include "toolbox/state.h"

#include <plist/plist.h>

#include <algorithm>
#include <charconv>
#include <cstdlib>
#include <map>
#include <memory>
#include <utility>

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
        if (auto name = find(key + " Font"))  // the system's own is stored under a name too
            style.font = *name == tmGetFontName(0) ? 0 : GetLocalFontIndex(*name, style.size);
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

void update_settings() {
    bars.nv_profiledesc = ReadPrivateSettings();
    apply_profile(bars.nv_profiledesc);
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

// Texts.

std::string profile_text(const tirva2_profile& profile) {
    Writer writer;
    each_key(writer, profile);
    std::string text(heading);
    text += "\r\n";
    for (auto& [key, value] : writer.keys) text += key + "=" + value + "\r\n";
    return text;
}

namespace {

using key_values = std::map<std::string, std::string>;

key_values keys_of_text(std::string_view text) {
    key_values keys;
    for (std::size_t end; !text.empty(); text.remove_prefix(end)) {
        end = std::min(text.find_first_of("\r\n"), text.size());
        if (auto equals = text.substr(0, end).find('='); equals != text.npos)
            keys.emplace(text.substr(0, equals), text.substr(equals + 1, end - equals - 1));
        end = std::min(text.find_first_not_of("\r\n", end), text.size());
    }
    return keys;
}

using property_list = std::unique_ptr<void, decltype(&plist_free)>;

// Of a dictionary, binary or XML. The library would follow deep nesting until the stack is full.
key_values keys_of_list(std::string_view bytes) {
    constexpr std::size_t LARGEST = 1 << 16;
    key_values keys;
    plist_t read = nullptr;
    if (bytes.size() <= LARGEST)
        plist_from_memory(bytes.data(), std::uint32_t(bytes.size()), &read);
    const property_list list(read, plist_free);
    if (plist_get_node_type(read) != PLIST_DICT) return keys;
    plist_dict_iter at = nullptr;
    plist_dict_new_iter(read, &at);
    const std::unique_ptr<void, decltype(&std::free)> iterator(at, std::free);
    for (char* key = nullptr;; std::free(std::exchange(key, nullptr))) {
        plist_t value = nullptr;
        plist_dict_next_item(read, at, &key, &value);
        if (!value) return keys;
        if (plist_get_node_type(value) == PLIST_STRING)
            keys.emplace(key, plist_get_string_ptr(value, nullptr));
    }
}

std::string list_of_profile(const tirva2_profile& profile) {
    Writer writer;
    each_key(writer, profile);
    const property_list list(plist_new_dict(), plist_free);
    for (const auto& [key, value] : writer.keys)
        plist_dict_set_item(list.get(), key.c_str(), plist_new_string(value.c_str()));
    char* bytes = nullptr;
    std::uint32_t size = 0;
    plist_to_bin(list.get(), &bytes, &size);
    const std::unique_ptr<char, decltype(&plist_to_bin_free)> written(bytes, plist_to_bin_free);
    return {bytes, size};
}

}  // namespace

std::optional<tirva2_profile> read_profile(std::string_view bytes) {
    const bool text = bytes.starts_with(heading);
    const key_values keys = text ? keys_of_text(bytes) : keys_of_list(bytes);
    bool known = text;
    auto profile = factory();
    Reader reader{[&](const std::string& key) {
        auto found = keys.find(key);
        known = known || found != keys.end();
        return found == keys.end() ? std::nullopt : std::optional(found->second);
    }};
    each_key(reader, profile);
    return known ? std::optional(profile) : std::nullopt;
}

bool savepreferences(const tirva2_profile& profile) {
    const auto chosen = sys->askFile({.save = true,
                                      .title = preffile_savebox_title_str,
                                      .name = preferences_file_name_str,
                                      .kinds = {{preferences_file_name_str, {"plist"}}}});
    if (!chosen) return false;
    if (write_file(chosen->path, list_of_profile(profile))) return true;
    ShowMessage(filewritefailedstr);
    return false;
}

std::string write_default_attributs() {
    return profile_text(profile_of_defaults());
}

}  // namespace tirva
