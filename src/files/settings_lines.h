// Graphic settings and colour numbers of an object, as one line of its record. Only what differs
// from the defaults of its kind is written.
#pragma once
#include "base/types.h"
#include "figure/fwd.h"
#include "figure/settings.h"
#include "files/record_words.h"
#include "files/text_cursor.h"

#include <array>
#include <cstdint>
#include <string>
#include <string_view>

namespace tirva {

struct macro_object;

inline constexpr std::array<std::string_view, 25> unites_abrv_rec{
    // units in files, at family x 5 + place
    "",    "",    "",    "",    "",   "mm",  "cm",  "m",  "km",  "su", "mm2", "cm2", "m2",
    "km2", "su2", "mm3", "cm3", "m3", "km3", "su3", "rd", "deg", "gr", "",    ""};

std::string_view unit_word(unsigned char unit);
TMCOLOR search_color(std::string_view name);  // by short name; COLOR_DEFAULT when unknown

// Settings of an object, or of a kind when there is no object. Macros name colours only.
void settings_to_string(const object* obj, const object_settings& settings, int type,
                        bool inside_macro, std::string& out);
void save_obj_settings(const object* obj, std::string& out);
void save_obj_paramcolor(const object* obj, std::string& out);
void save_macro_object_paramcolor(const macro_object& step, std::string& out);

// Settings as read: fields the line does not carry hold the defaults of the kind.
struct read_settings {
    object_settings settings;
    std::string bitmap;   // name of its image
    bool pushed = false;  // a button that stays pressed
};
// False when nothing stood here.
bool read_obj_settings(text_cursor& in, int type, read_settings& out);
// A row of a table that would be read as its settings or its frame.
bool is_mistakable(std::string_view row);

// The fields that objects and their names have in common.
template <class Settings>
void read_stroke(text_cursor& in, Settings& s) {
    if (in.take("color:")) s.Color = search_color(in.field());
    if (in.take("fill color:")) s.FillColor = search_color(in.field());
    if (int place = find_word(in.rest(), thickness_words); place >= 0) {
        s.thickness = place;
        in.take(thickness_words[place]);
        in.skip_blanks();
    }
    if (in.take("DS:")) {
        s.dot_style.lg = in.number();
        s.dot_style.cycle = in.number();
        in.skip_blanks();
    }
    if (in.take("opaque")) {
        s.opaque = 1;
        in.skip_blanks();
    }
}

// The exact colour behind all that older readers know.
void exact_color(std::string& out, std::string_view word, TMCOLOR color);
template <class Settings>
void read_exact_colors(text_cursor& in, Settings& s) {
    for (auto [word, color] : {std::pair{"COLOR", &s.Color}, {"FCOLOR", &s.FillColor}}) {
        if (!in.take(word)) continue;
        *color = 0;
        for (int shift : {0, 8, 16}) *color |= (TMCOLOR(in.integer()) & 255) << shift;
        in.skip_blanks();
    }
}

// What a formula was made with, where it isn't the usual.
void choices_to_string(const formula_choices& choices, std::string& out);
formula_choices read_choices(text_cursor& in);

// Gives an object the settings of its kind where the file has only marks for them.
void replace_default_marks(object_settings& settings, int type);

// Numbers of the objects that drive colours: red, green, blue; 0 for none.
struct color_numbers {
    std::array<std::uint32_t, 3> color{}, fill{};
};
bool read_obj_paramcolor(text_cursor& in, color_numbers& out);

}  // namespace tirva
