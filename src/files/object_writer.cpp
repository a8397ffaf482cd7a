#include "files/object_writer.h"

#include "base/meanwhile.h"
#include "base/numbers.h"
#include "base/palette.h"
#include "base/screen.h"
#include "base/utf8.h"
#include "editing/intersection_sets.h"
#include "editing/springs.h"
#include "figure/codes.h"
#include "figure/labels.h"
#include "figure/macro.h"
#include "figure/object.h"
#include "figure/object_type.h"
#include "figure/registry.h"
#include "files/object_reader.h"
#include "files/recognition.h"
#include "files/record_words.h"
#include "files/settings_lines.h"
#include "files/style_runs.h"
#include "macros/execution.h"
#include "measures/formulas.h"
#include "texts/active_text.h"
#include "texts/locale.h"
#include "texts/naming.h"
#include "texts/records.h"

#include <algorithm>
#include <cmath>

namespace tirva {

namespace {

// Look-alikes of the characters from U+00A0 to U+017F, '?' for none.
// clang-format off
constexpr char plain_letters[] =
    " !c???|??ca'?-r???23'u?.?1o'????AAAAAAACEEEEIIIIDNOOOOOxOUUUUYTs"
    "aaaaaaaceeeeiiiidnooooo/ouuuuytyAaAaAaCcCcCcCcDdDdEeEeEeEeEeGgGg"
    "GgGgHhHhIiIiIiIiIiIiJjKkkLlLlLlLlLlNnNnNnnNnOoOoOoOoRrRrRrSsSsSs"
    "SsTtTtTtUuUuUuUuUuUuWwYyYZzZzZzs";
// clang-format on

void number_item(std::string& out, std::uint32_t number) {
    item(out, " ", std::to_string(number));
}

void parent_item(std::string& out, const object* parent) {
    if (parent) number_item(out, parent->index);
}

bool carries_expression(const object* obj) {
    int type = obj->type->number;
    return type == TYPE_TEXT || type == TYPE_FORMULA || type == TYPE_BUTTON;
}

bool is_named(object* obj) {
    return obj->text() && !obj->text()->text.empty() && !of_text_type(obj);
}

void axis_item(std::string& out, int part) {
    item(out, "axis:", part == 1 ? "x" : "y");
}

void side_item(std::string& out, int side, bool of_point = false) {
    item(out, "side:", of_point ? "from pt" : std::to_string(side));
}

// What a parent says about the part of it that was chosen; nothing for parents without parts.
void part_item(std::string& out, int parent_type, int part, bool side_of_point = false) {
    if (is_polygon(parent_type)) side_item(out, part, side_of_point);
    if (parent_type == TYPE_AXES) axis_item(out, part);
}

// type_of answers the TYPE_ of the n-th parent, from 0, and 0 when there is none.
template <class TypeOf>
void mathinfo_to_string(const construct_class* c, int method, math_info info, TypeOf type_of,
                        std::string& out) {
    int type = c->type->number;
    if (type == TYPE_LOCUS) {
        item(out, info.lkpt() ? "lk pts" : "unlk pts");
        item(out, info.envelop() ? "envelop" : "locus");
        item(out, "nb pts: ", std::to_string(info.nb_pts()));
    } else if (c == &classe_point_polyreg) {
        if (method == POLYREG_CARRIER) item(out, "sides nb: ", std::to_string(info.nbsides()));
        item(out, method == POLYREG_CARRIER ? "density:" : "index:",
             std::to_string(info.polreg_index()));
    } else if (c == &classe_equation || type == TYPE_GRID || type == TYPE_AXES) {
        if (c == &classe_equation) {
            int form = type_of(0) == TYPE_LINE ? 0 : type_of(0) == TYPE_CIRCLE ? 2 : 4;
            item(out, equation_words[form + (info.format() != 0)]);
        }
        item(out, coordinate_words[info.typeunite() & 3]);
    } else if (c == &classe_milieu || c == &classe_mediatrice) {
        if (is_polygon(type_of(0))) side_item(out, info.index(), info.side_of_point());
    } else if (c == &classe_perpendiculaire || c == &classe_parallele ||
               c == &classe_symetriquedr) {
        part_item(out, type_of(1), info.index(), info.side_of_point());
    } else if (c == &classe_length || c == &classe_text || c == &classe_membership) {
        if (type_of(1) == TYPE_AXES) axis_item(out, info.index());
    } else if (c == &classe_compas3) {
        if (type_of(0) == TYPE_AXES) axis_item(out, info.index());
    } else if (c == &classe_parallelism || c == &classe_perpendism) {
        part_item(out, type_of(0), info.index());
        part_item(out, type_of(1), info.index2());
    } else if (c == &classe_ptint) {
        char number[20];
        std::snprintf(number, sizeof number, "%#x", info.word);
        item(out, "int ind:", number);
    } else if (c == &classe_ptsur && type_of(0) == TYPE_AXES) {
        axis_item(out, info.index());
        if (info.force_grad()) item(out, "on mark");
    }
}

// The objects shown in a text in the order of their marks, each as often as it is shown: files
// number them so.
template <class AtMark>
void for_each_mark(std::string_view text, const object* obj, AtMark at_mark) {
    for (std::size_t i = text.find('$'); i != std::string_view::npos; i = text.find('$', i)) {
        int length = 0;
        if (const insert_object* shown = is_insert_object(text.substr(i), obj->included, length))
            at_mark(i, length, *shown);
        i += std::max(length, 1);
    }
}

std::string number_as_text(double v, const char* format) {
    return std::isfinite(v) ? number_text(v, format) : " 0";
}

// A line stands only when something is in it.
template <class Write>
void line(std::string& out, Write write) {
    std::size_t before = out.size();
    write();
    if (out.size() != before) addendline(out);
}

}  // namespace

void pix2cm(int pixels, std::string& out) {
    out += number_text(pixels / screen.PixelPerCm, " %.15G");
}

bool is_whole(double pixels) {
    return std::abs(pixels - std::floor(pixels + 0.5)) < 1e-9 && std::abs(pixels) < 1e9;
}

void sprintfWrac(double pixels, int sign, std::string& out) {
    const double size = std::abs(pixels);
    // Tiny and huge lengths keep all their digits, and a zero its sign.
    if (is_whole(pixels) && (sign ? size >= 0.001 && size <= 1e6 : true))
        return pix2cm((sign ? sign : 1) * to_pixel(pixels), out);
    out += number_as_text((sign ? sign : 1) * pixels / screen.PixelPerCm, " %.15G");
}

void sprintfWracshort(int pixels, int sign, std::string& out) {
    out += number_text(sign * pixels / screen.PixelPerCm, " %.2f");
}

std::string PoorTextForPC(std::string_view text) {
    std::string plain;
    for (std::size_t i = 0; i < text.size(); i += std::max<std::size_t>(_mbclen(text, i), 1)) {
        char32_t c = character_at(text, i);
        if (c < 0x80)
            plain += char(c);
        else if (c >= 0xA0 && c < 0x180)
            plain += plain_letters[c - 0xA0];
        else if (c == U'‘' || c == U'’' || c == U'“' || c == U'”')
            plain += '\'';
        else if (c == U'–' || c == U'—' || c == U'−')
            plain += '-';
        else
            plain += '?';
    }
    return plain;
}

void text_to_string(std::string_view text, const std::vector<insert_object>& included,
                    std::string& out) {
    out += '"';
    for (std::size_t i = 0; i < text.size(); i++) {
        int length = 0;
        if (text[i] == '$' && is_insert_object(text.substr(i), included, length)) {
            out += "\"#";
            i += length - 1;
        } else {
            if (text[i] == '"') out += '"';
            out += text[i];
        }
    }
    out += '"';
}

void write_text_pos(const TErec& text, std::string& out) {
    out += "TP: ";
    pix2cm(text.pos.h, out);
    out += ", ";
    pix2cm(-text.pos.v, out);
    out += ", TS: ";
    pix2cm(text.size.width, out);
    out += ", ";
    pix2cm(text.size.height, out);
}

value_masks value_save(const construct_class* c, int method, std::size_t parents) {
    if (c == &classe_point || c == &classe_ptsur) return {3};
    if ((c == &classe_droite || c == &classe_demidroite) && method == FROM_ONE_POINT) return {0, 3};
    if (c == &classe_cercle && method == FROM_ONE_POINT) return {0, 4};
    if (c == &classe_axe && method == FROM_ONE_POINT) return {0, 3, 3};
    if (c == &classe_angle) return {4, 4};
    if (c == &classe_compas3 && method == TRANSFER_FROM_POINT) return {3};
    if (c == &classe_spring) return parents == 1 ? value_masks{3, 3} : value_masks{3};
    return {};
}

value_masks value_save(const object* obj) {
    auto parents =
        obj->parents.size() - std::count(obj->parents.begin(), obj->parents.end(), nullptr);
    return value_save(obj->construction, obj->method, parents);
}

void write_value(const object* obj, std::size_t place, unsigned char mask, std::string& out) {
    const valeur& value = obj->values[place];
    if (mask & 1) sprintfWrac(value.h, 1, out);
    if (mask & 2) sprintfWrac(value.v, -1, out);
    if (mask & 4 && obj->construction == &classe_angle)
        out += number_as_text(value.info.rayon, " %.2G");
    else if (mask & 4)
        sprintfWrac(value.info.rayon, 0, out);
}

void save_area_sign(const construct_class* c, math_info info, std::string& out) {
    if (c == &classe_aire && info.word) item(out, "signed");
}

bool position_save(const construct_class* c) {
    int type = c->type->number;
    return type == TYPE_NUMBER || type == TYPE_TEXT || type == TYPE_FORMULA ||
           type == TYPE_BUTTON || c == &classe_equation;
}

void save_obj_mathinfo(const construct_method& method, const macro_object& step, std::string& out) {
    auto type_of = [&](std::size_t n) { return parent_type_macro_object(method, step, n); };
    mathinfo_to_string(step.construction, step.method, step.math_info, type_of, out);
}

namespace {

void save_obj_indice(const object* obj, std::string& out) {
    (out += std::to_string(obj->index)) += ": ";
}

void save_obj_final_info(const object* obj, std::string& out) {
    if (obj->macro_application) item(out, "Ma R, F No", std::to_string(obj->final_number));
}

void save_obj_class(const object* obj, std::string& out) {
    if (!obj->macro_application) item(out, obj->construction->short_name);
}

void save_obj_parents(const object* obj, std::string& out) {
    if (obj->macro_application || obj->parents.empty()) return;
    out += "Const:";
    if (obj->type->number == TYPE_LOCUS) {
        parent_item(out, obj->parents.front());
        out.resize(out.size() - 2);  // one comma for both
        parent_item(out, obj->parents.back());
    } else {
        bool crossing = obj->construction == &classe_ptint;
        for (const object* parent : crossing ? obj->parents[0]->parents : obj->parents)
            parent_item(out, parent);
    }
}

void save_obj_included(object* obj, std::string& out) {
    const TErec* text = obj->text();
    if (!text || obj->included.empty()) return;
    std::string numbers;
    for_each_mark(text->text, obj, [&](std::size_t, int, const insert_object& shown) {
        parent_item(numbers, shown.object);
    });
    if (!numbers.empty()) out += "inc.elmts:" + numbers;
}

void save_obj_ass_button(const object* obj, std::string& out) {
    if (obj->button_objects.empty()) return;
    out += "ass.elmts:";
    for (const object* shown : obj->button_objects) parent_item(out, shown);
}

void save_obj_mathinfo(const object* obj, std::string& out) {
    auto type_of = [&](std::size_t n) {
        return n < obj->parents.size() && obj->parents[n] ? int(obj->parents[n]->type->number) : 0;
    };
    mathinfo_to_string(obj->construction, obj->method, obj->math_info, type_of, out);
}

void save_obj_values(object* obj, std::string& out) {
    // Its number depends on how the locus is sampled, and the last digits of its place on where the
    // search for it began.
    if (const valeur* place = place_on_locus(obj)) {
        const auto coordinate = [&](double pixels) {
            out += number_as_text(std::round(1e4 * pixels / screen.PixelPerCm) / 1e4, " %.15G");
        };
        out += "Val:";
        coordinate(place->h);
        coordinate(-place->v);
        if (place->infini_inexist_indetermine & VAL_UNDEFINED) out += " gone";
    }
    if (obj->construction == &classe_spring) follow_number(obj);
    value_masks masks = value_save(obj);
    if (masks == value_masks{} || obj->values.empty()) return;
    out += "Val:";
    for (std::size_t i = 0; i < masks.size() && i < obj->values.size(); i++)
        write_value(obj, i, masks[i], out);
}

void save_obj_attachedtextpos(object* obj, std::string& out) {
    const TErec* text = obj->text();
    if (obj->values.empty() || !text || !position_save(obj->construction)) return;
    const valeur& value = obj->values[0];
    out += "Val: " + std::to_string(text->pos.h) + " " + std::to_string(text->pos.v);
    // The last bits change with every computation: what is left of a difference that should be 0,
    // and which way a half is rounded.
    double rayon = 0;
    if (!(value.infini_inexist_indetermine & VAL_DIRECTION) && std::abs(value.info.rayon) >= 1e-6)
        read_number(number_text(value.info.rayon, "%.12G"), rayon);
    out += number_as_text(rayon, " %G");
    bool attached = obj->display_flags & DISPLAY_IN_TEXT ||
                    (obj->type->number == TYPE_TEXT && obj->display_flags & DISPLAY_ATTACHED);
    out += attached ? ", A, " : ", nA, ";
    out += obj->display_flags & DISPLAY_HAS_TEXT ? "P, " : "nP, ";
}

void save_obj_choices(const object* obj, std::string& out) {
    const object* hidden = calculation_of_plot(obj);
    choices_to_string(choices_to_tell(hidden ? hidden : obj), out);
    save_area_sign(obj->construction, obj->math_info, out);
}

void save_obj_name(object* obj, std::string& out) {
    if (!is_named(obj)) return;
    text_to_string(obj->text()->text, {}, out);
    if (!obj->label_settings) return;
    const label_settings& s = *obj->label_settings;
    bool dotted = s.dot_style.lg != s.dot_style.cycle;
    const TMCOLOR usual = newlabelsettings().Color;  // follows the background
    if (s.Color == usual && s.FillColor == BLANC && !s.thickness && !dotted && !s.opaque) return;
    out += ", ";
    const int color = TMCOLORTOCLOSESTINDEXCOLOR(s.Color),
              fill = TMCOLORTOCLOSESTINDEXCOLOR(s.FillColor);
    if (s.Color != usual) item(out, "color:", TIRVACOLORSHORTNAME(color));
    if (s.FillColor != BLANC) item(out, "fill color:", TIRVACOLORSHORTNAME(fill));
    if (s.thickness == 1 || s.thickness == 2) item(out, thickness_words[s.thickness]);
    if (dotted)
        item(out, "DS:", std::to_string(s.dot_style.lg) + " " + std::to_string(s.dot_style.cycle));
    if (s.opaque) item(out, "opaque");
    if (s.Color != usual && s.Color != INDHEXCOLORTOTMCOLOR(color))
        exact_color(out, "COLOR", s.Color);
    if (s.FillColor != INDHEXCOLORTOTMCOLOR(fill)) exact_color(out, "FCOLOR", s.FillColor);
}

void save_obj_textexpr_content(object* obj, std::string& out) {
    if (!obj->text() || !carries_expression(obj)) return;
    std::string text = coordsep_fromLang2US(obj->text()->text, obj->included);
    if (obj->type->number == TYPE_FORMULA) Conform(text);
    // The rich form of a text keeps its letters; a formula has none.
    text_to_string(obj->type->number == TYPE_FORMULA ? text : PoorTextForPC(text), obj->included,
                   out);
}

void save_obj_table_content(object* obj, std::string& out) {
    if (obj->type->number != TYPE_TABLE || obj->macro_application || !obj->text()) return;
    for (const std::vector<std::string>& row : obj->text()->rows) {
        std::string line;
        for (std::string cell : row) {
            nombre_fromLang2US(cell);
            line += cell + '\t';
        }
        if (!line.empty()) line.pop_back();
        if (is_mistakable(line)) out += ' ';
        out += line.empty() ? "--" : line;  // an empty line ends the table
        addendline(out);
    }
}

void save_obj_formulanumb_content(object* obj, std::string& out) {
    std::string text;
    if (obj->construction == &classe_nombre && !obj->macro_application) {
        if (obj->text()) text = obj->text()->text;
        nombre_fromLang2US(text);
    } else if (obj->construction == &classe_calculate) {
        text = obj->formule_str;
        Conform(text);
    } else {
        return;
    }
    out += text.empty() ? "0" : text;
}

void save_obj_textrect(object* obj, std::string& out) {
    // An undefined text has the frame of what it showed last. It opens with that of its words.
    if (obj->flags & FLAG_UNDEFINED && !obj->included.empty()) FormatNameRect(obj);
    const construct_class* c = obj->construction;
    bool framed = carries_expression(obj) || obj->type->number == TYPE_TABLE ||
                  c == &classe_nombre || c == &classe_calculate || c == &classe_calculate_2;
    if (obj->text() && (framed || is_named(obj))) write_text_pos(*obj->text(), out);
}

void save_property_info(object* obj, std::string& out) {
    if (obj->type->number != TYPE_PROPERTY || obj->texts.size() != 2) return;
    for (unsigned char i = 0; i < 2; i++) {
        const meanwhile shown(obj->text_shown, i);
        FormatNameRect(obj);  // an answer that was never shown has no size yet
        TErec& text = obj->texts[i];
        out += i == 0 ? "Tr: " : "Fa: ";
        write_text_pos(text, out);
        addendline(out);
        text_to_string(text.text, {}, out);
        addendline(out);
        write_run_info(obj, text, out);
        if (i == 0) addendline(out);
    }
}

void save_table_info(object* obj, std::string& out) {
    if (obj->type->number != TYPE_TABLE || obj->macro_application || !obj->text()) return;
    out += ", TC:";
    const std::vector<int>& widths = obj->text()->colwidth;
    std::size_t before = out.size();
    for (std::size_t i = 0; i < widths.size(); i++)
        if (widths[i] != COLUMN_WIDTH && widths[i] != 0)
            out += " " + std::to_string(i + 1) + ":" + std::to_string(widths[i]);
    if (out.size() == before) out += " std";
}

}  // namespace

void object_to_string(object* obj, std::string& out) {
    if (obj->construction == &classe_nombre && obj->text() && obj->text()->text.empty()) {
        object zero = *obj;  // what it opens as, with the frame of that
        zero.text()->text = "0";
        FormatNameRect(&zero);
        return object_to_string(&zero, out);
    }
    save_obj_indice(obj, out);
    save_obj_final_info(obj, out);
    save_obj_class(obj, out);
    save_obj_parents(obj, out);
    save_obj_included(obj, out);
    save_obj_ass_button(obj, out);
    save_obj_mathinfo(obj, out);
    save_obj_values(obj, out);
    save_obj_attachedtextpos(obj, out);
    save_obj_choices(obj, out);
    addendline(out);
    line(out, [&] {
        save_obj_settings(obj, out);
        save_obj_paramcolor(obj, out);
    });
    line(out, [&] {
        save_obj_name(obj, out);
        save_obj_textexpr_content(obj, out);
        save_obj_table_content(obj, out);
        save_obj_formulanumb_content(obj, out);
    });
    line(out, [&] { save_obj_textrect(obj, out); });
    line(out, [&] {
        save_property_info(obj, out);
        TErec* text = obj->text();
        if (text && obj->type->number != TYPE_PROPERTY &&
            (!text->text.empty() || of_text_type(obj)))
            write_run_info(obj, *text, out);
        save_table_info(obj, out);
    });
    addendline(out);
}

}  // namespace tirva
