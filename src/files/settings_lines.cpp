#include "files/settings_lines.h"

#include "base/numbers.h"
#include "base/palette.h"
#include "figure/codes.h"
#include "figure/default_settings.h"
#include "figure/file_codes.h"
#include "figure/image.h"
#include "figure/macro.h"
#include "figure/object.h"
#include "figure/object_type.h"
#include "figure/reading.h"
#include "files/record_words.h"
#include "texts/locale.h"

#include <algorithm>

namespace tirva {

namespace {

bool shaped(int type) {
    return type == TYPE_POINT || type == TYPE_LOCUS;
}
bool numeric(int type) {
    return type == TYPE_NUMBER || type == TYPE_EQUATION;
}

// Default colour of a kind in files.
TMCOLOR fact_color(int type) {
    switch (type) {
        case TYPE_POINT:
        case TYPE_LOCUS:
            return ROUGE;
        case TYPE_SEGMENT:
        case TYPE_LINE:
        case TYPE_RAY:
            return VERT;
        case TYPE_VECTOR:
            return VIOLET;
        case TYPE_TRIANGLE:
        case TYPE_POLYGON:
            return MAGENTA;
        case TYPE_AXES:
            return GRISfonce;
        case TYPE_CIRCLE:
        case TYPE_CONIC:
            return BLEU;
        case TYPE_ARC:
            return BLEUclair;
        case TYPE_GRID:
            return ORANGE;
        case TYPE_TEXT:
        case TYPE_NUMBER:
        case TYPE_PROPERTY:
        case TYPE_EQUATION:
        case TYPE_FORMULA:
            return BLANC;
        default:
            return NOIR;
    }
}

// Settings that a line without any item stands for.
object_settings line_defaults(int type) {
    object_settings s = search_default_object_settings(type, nullptr).settings;
    s.Color = fact_color(type);
    s.FillColor = type == TYPE_BUTTON ? GRISclair : BLANC;
    s.thickness = 0;
    s.dot_style = {1, 1};
    s.opaque = 0;
    s.smartline_type = 0;
    s.smartline_length[0] = s.smartline_length[1] = -1;
    s.visible = 1;
    s.sticky = s.marked = 0;
    if (shaped(type)) s.graph_type = 1;
    if (type == TYPE_SEGMENT) s.graph_type = 0;
    if (type == TYPE_ANGLE) s.graph_type = 16;
    return s;
}

bool take_item(text_cursor& in, std::string_view word) {
    if (!in.take(word)) return false;
    in.skip_blanks();
    return true;
}

// A negative count is kept with its top bit set.
unsigned char decimals(int count) {
    return static_cast<unsigned char>(count < 0 ? -count | 0x80 : count);
}

unsigned char unit_of(std::string_view word) {
    auto place =
        std::find(unites_abrv_rec.begin(), unites_abrv_rec.end(), word) - unites_abrv_rec.begin();
    return place < 25 ? make_unit(place / 5, place % 5) : 0;
}

void color_numbers_to_string(std::string_view word, const std::array<std::uint32_t, 3>& numbers,
                             std::string_view after, std::string& out) {
    out += word;
    for (int i = 0; i < 3; i++)
        if (numbers[i])
            (out += std::array{"red:", "green:", "blue:"}[i] + std::to_string(numbers[i])) += after;
}

std::array<std::uint32_t, 3> numbers_of(const param_color& colors) {
    auto index = [](const object* obj) { return obj ? obj->index : 0; };
    return {index(colors.red), index(colors.green), index(colors.blue)};
}

void read_mark_and_state(text_cursor& in, object_settings& out) {
    out.graph_type = in.number();
    in.skip_blanks();
    out.visible = in.word(" ,\r\n") != "I";
    in.skip_blanks();
    out.sticky = in.word(" ,\r\n") == "St";
    in.skip_blanks();
}

}  // namespace

std::string_view unit_word(unsigned char unit) {
    int place = family_of(unit) * 5 + place_in_family(unit);
    return (place_in_family(unit)) < 5 && place < 25 && !unites_abrv_rec[place].empty()
               ? unites_abrv_rec[place]
               : "WU";
}

TMCOLOR search_color(std::string_view name) {
    // The old palette's short names are among these.
    for (const palette_entry& entry : palette_tirva)
        if (name == entry.short_name) return entry.color;
    return COLOR_DEFAULT;
}

void exact_color(std::string& out, std::string_view word, TMCOLOR color) {
    out += word;
    for (int shift : {0, 8, 16}) out += " " + std::to_string(color >> shift & 255);
    out += ", ";
}

void settings_to_string(const object* obj, const object_settings& s, int type, bool inside_macro,
                        std::string& out) {
    if (is_default_settings(s)) return item(out, "default settings");
    const object_settings defaults = line_defaults(type);
    // Macros have colours by name only.
    auto as_written = [&](TMCOLOR exact) {
        return inside_macro && exact != COLOR_DEFAULT
                   ? INDHEXCOLORTOTMCOLOR(TMCOLORTOCLOSESTINDEXCOLOR(exact))
                   : exact;
    };
    const TMCOLOR color = as_written(s.Color), fill = as_written(s.FillColor);
    bool colored = color != defaults.Color && color != COLOR_DEFAULT;
    bool filled = canbefilled(nullptr, type) && fill != COLOR_DEFAULT &&
                  (fill != BLANC || defaults.FillColor != BLANC);

    if (obj && obj->image && !obj->image->name.empty()) item(out, "Bitmap:", obj->image->name);
    if (colored) item(out, "color:", TIRVACOLORSHORTNAME(TMCOLORTOCLOSESTINDEXCOLOR(s.Color)));
    if (filled)
        item(out, "fill color:", TIRVACOLORSHORTNAME(TMCOLORTOCLOSESTINDEXCOLOR(s.FillColor)));
    if (s.thickness == 1 || s.thickness == 2) item(out, thickness_words[s.thickness]);
    if (s.dot_style.lg != s.dot_style.cycle)
        item(out, "DS:", std::to_string(s.dot_style.lg) + " " + std::to_string(s.dot_style.cycle));
    if (s.opaque) item(out, "opaque");
    if (shaped(type) && s.graph_type != 1 && s.graph_type < point_shape_words.size())
        item(out, point_shape_words[s.graph_type]);
    if (type == TYPE_SEGMENT && s.graph_type) item(out, "marks nb:", std::to_string(s.graph_type));
    if (type == TYPE_ANGLE && s.graph_type != 16)
        item(out, "marks nb:", std::to_string((s.graph_type & 15) + 1));
    if ((type == TYPE_LINE || type == TYPE_RAY) && s.smartline_type) {
        std::string ends =
            std::to_string(s.smartline_type) + " " + number_text(s.smartline_length[0]);
        if (type == TYPE_LINE) ends += " " + number_text(s.smartline_length[1]);
        item(out, "SL:", ends);
    }
    if (!s.visible) item(out, "invisible");
    if (s.marked) item(out, "trace");
    if (s.sticky) item(out, "sticky");
    if (obj && type == TYPE_BUTTON && obj->display_flags & DISPLAY_PRESSED) item(out, "pushed");
    if (numeric(type)) {
        item(out, "NbD:", std::to_string(s.nbre_decimales));
        item(out, s.contraint ? "FD" : "nFD");
        item(out, unit_word(s.unite));
    }
    if (inside_macro) return;
    if (colored) exact_color(out, "COLOR", s.Color);
    if (filled) exact_color(out, "FCOLOR", s.FillColor);
}

void save_obj_settings(const object* obj, std::string& out) {
    settings_to_string(obj, obj->settings, obj->type->number, false, out);
}

void save_obj_paramcolor(const object* obj, std::string& out) {
    if (obj->param_color)
        color_numbers_to_string("Param color:", numbers_of(*obj->param_color), ", ", out);
    if (obj->param_fillcolor)
        color_numbers_to_string("Param fill:", numbers_of(*obj->param_fillcolor), ", ", out);
}

void save_macro_object_paramcolor(const macro_object& step, std::string& out) {
    const std::array<std::uint32_t, 3> none{};
    if (step.param_color != none)
        color_numbers_to_string("Param color:", step.param_color, "", out);
    if (step.param_fillcolor != none)
        color_numbers_to_string("Param fill:", step.param_fillcolor, "", out);
}

namespace {

// Any word may stand before them. Where the settings are absent, a number's own text stands here.
bool has_decimals(text_cursor in) {
    text_cursor line{in.line()};
    line.integer();
    const bool found = line.at > 0;
    line.skip_blanks();
    return found && (line.text.starts_with("NbD:") || line.begins("FD") || line.begins("nFD"));
}

void read_items(text_cursor& in, int type, read_settings& out) {
    object_settings& s = out.settings;
    if (in.take("Bitmap:")) out.bitmap = in.field();
    read_stroke(in, s);
    if (shaped(type))
        if (int shape = find_word(in.rest(), point_shape_words); shape >= 0) {
            s.graph_type = shape;
            take_item(in, point_shape_words[shape]);
        }
    if ((type == TYPE_SEGMENT || type == TYPE_ANGLE) && in.take("marks nb:")) {
        int marks = in.number();
        s.graph_type = type == TYPE_SEGMENT ? marks : 16 | ((marks - 1) & 15);
        in.skip_blanks();
    }
    if ((type == TYPE_LINE || type == TYPE_RAY) && in.take("SL:")) {
        s.smartline_type = std::min(in.number(), 2u);
        s.smartline_length[0] = in.real();
        if (type == TYPE_LINE) s.smartline_length[1] = in.real();
        s.smartline_pending = s.smartline_type != 0;
        in.skip_blanks();
    }
    if (take_item(in, "invisible")) s.visible = 0;
    if (take_item(in, "trace")) s.marked = 1;
    if (take_item(in, "sticky")) s.sticky = 1;
    if (take_item(in, "pushed")) out.pushed = true;
    if (numeric(type) && has_decimals(in)) {
        s.nbre_decimales = decimals(in.integer());
        in.skip_blanks();
        s.contraint = in.field().starts_with("FD");
        s.unite = unit_of(in.field());
    }
    read_exact_colors(in, s);
}

void Gstring_to_settings(text_cursor& in, object_settings& out) {
    out = {};
    out.Color = search_color(in.field());
    out.FillColor = search_color(in.field());
    std::string_view thickness = in.field();
    out.thickness = thickness == "T" ? 2 : thickness == "tT" ? 1 : 0;
    out.dot_style.lg = in.number();
    out.dot_style.cycle = in.number();
    read_mark_and_state(in, out);
}

// The fixed lines of the previous edition: of drawn objects, and of texts (units: the number's own
// words, or two numbers).
void Sstring_to_settings(text_cursor& in, object_settings& out, bool unit_as_numbers) {
    out = {};
    out.Color = search_color(in.field());
    out.FillColor = search_color(in.field());
    out.nbre_decimales = decimals(in.integer());
    if (unit_as_numbers) {
        out.contraint = in.number();
        out.unite = in.number();
    } else {
        in.skip_blanks();
        out.contraint = in.field() == "FD";
        // Those words hold raised digits and a degree sign.
        std::string unit = text_fromX2Local_system(in.field());
        for (auto [sign, plain] : {std::pair{"²", "2"}, {"³", "3"}, {"°", "deg"}})
            if (std::size_t at = unit.find(sign); at != std::string::npos)
                unit.replace(at, std::string_view(sign).size(), plain);
        out.unite = unit_of(unit);
    }
    read_mark_and_state(in, out);
    if ((out.graph_type & 3) < 2) out.Color = BLANC;
}

void read_old_items(text_cursor& in, int type, object_settings& s) {
    s.opaque = 0;
    if ((type >= TYPE_TEXT && type <= TYPE_TABLE) || type == TYPE_FORMULA) {
        Sstring_to_settings(in, s, !numeric(type));
        if (type == TYPE_TEXT)  // that of its frame stands where others have their decimals
            s.thickness = std::min<unsigned char>(s.nbre_decimales, 2);
        return;
    }
    Gstring_to_settings(in, s);
    if (type == TYPE_LOCUS) s.graph_type = 1;
    if (type == TYPE_POINT && s.graph_type >= 2) {  // sizes came first there
        s.graph_type = s.graph_type == 2 ? 0 : s.graph_type - 1;
        s.thickness = 1;
    }
}

}  // namespace

bool read_obj_settings(text_cursor& in, int type, read_settings& out) {
    std::size_t start = in.at;
    out.settings = line_defaults(type);
    if (in.begins("default settings")) {
        do_default_settings(out.settings);
        in.field();
    } else if (reading.file_version != VERSION_CURRENT) {
        read_old_items(in, type, out.settings);
    } else {
        read_items(in, type, out);
    }
    return in.at != start;
}

void replace_default_marks(object_settings& s, int type) {
    const object_settings own = line_defaults(type);
    if (s.Color == COLOR_DEFAULT) s.Color = own.Color;
    if (s.FillColor == COLOR_DEFAULT) s.FillColor = own.FillColor;
    if (s.thickness == 255) s.thickness = own.thickness;
    if (s.graph_type == 255) s.graph_type = own.graph_type;
}

void choices_to_string(const formula_choices& choices, std::string& out) {
    const formula_choices usual;
    if (choices.angle_unit != usual.angle_unit)
        item(out, "with ", unit_word(make_unit(UNIT_ANGLE, choices.angle_unit)));
    if (choices.length_unit != usual.length_unit)
        item(out, "with ", unit_word(make_unit(UNIT_LENGTH, choices.length_unit)));
    if (choices.digits > 0) item(out, "times ", number_text(choices.digits, "%.15G"));
    if (!choices.letters.empty()) item(out, "letters ", choices.letters);
}

formula_choices read_choices(text_cursor& in) {
    formula_choices choices;
    in.skip_blanks();
    while (in.take("with ")) {
        const unsigned char unit = unit_of(in.field()), place = place_in_family(unit);
        if (family_of(unit) == UNIT_ANGLE) choices.angle_unit = place;
        if (family_of(unit) == UNIT_LENGTH) choices.length_unit = place;
    }
    if (in.take("times ")) {
        text_cursor number{in.field()};
        choices.digits = number.real();
    }
    if (in.take("letters "))
        for (char c : in.field())
            if (c >= 'a' && c <= 'z' && choices.letters.find(c) == std::string::npos)
                choices.letters += c;
    return choices;
}

bool read_obj_paramcolor(text_cursor& in, color_numbers& out) {
    std::size_t start = in.at;
    out = {};
    auto read = [&](std::string_view word, std::array<std::uint32_t, 3>& numbers) {
        if (!take_item(in, word)) return;
        for (int i = 0; i < 3; i++)
            if (in.take(std::array{"red:", "green:", "blue:"}[i])) {
                numbers[i] = in.number();
                in.skip_blanks();
            }
    };
    read("Param color:", out.color);
    read("Param fill:", out.fill);
    return in.at != start;
}

bool is_mistakable(std::string_view row) {
    text_cursor in{row};
    read_settings settings;
    color_numbers numbers;
    read_items(in, TYPE_TABLE, settings);
    return in.at > 0 || read_obj_paramcolor(in, numbers) || in.begins("default settings") ||
           in.begins("TP:");
}

}  // namespace tirva
