#include "files/object_reader.h"

#include "base/numbers.h"
#include "base/palette.h"
#include "base/screen.h"
#include "base/utf8.h"
#include "editing/constructor.h"
#include "figure/codes.h"
#include "figure/compute.h"
#include "figure/file_codes.h"
#include "figure/geometry.h"
#include "figure/labels.h"
#include "figure/macro.h"
#include "figure/object.h"
#include "figure/object_type.h"
#include "figure/reading.h"
#include "figure/registry.h"
#include "figure/store.h"
#include "files/exchange/exchange.h"
#include "files/object_writer.h"
#include "files/record.h"
#include "files/record_words.h"
#include "files/settings_lines.h"
#include "files/style_runs.h"
#include "macros/execution.h"
#include "measures/formulas.h"
#include "rendering/layers.h"
#include "texts/active_text.h"
#include "texts/codes.h"
#include "texts/locale.h"
#include "texts/naming.h"
#include "texts/records.h"
#include "texts/text_view.h"
#include "tools/matching.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace tirva {

namespace {

constexpr int max_sides = 1000, max_columns = 1000;

// ---- objects by the numbers of a file

// Brings the list up to date with the objects made since.
void list_new_objects() {
    RecordNumbers& r = reading.numbers;
    object* next = r.listed.empty() ? build.info->first : r.listed.back()->next;
    for (; next; next = next->next) {
        if (next->construction == &classe_intersection && reading.file_version != VERSION_CURRENT)
            continue;
        if (next->index > (r.rising.empty() ? 0 : r.listed[r.rising.back()]->index))
            r.rising.push_back(r.listed.size());
        r.listed.push_back(next);
    }
}

// ---- lists of numbers

std::vector<std::uint32_t> read_numbers(text_cursor& in, std::string_view word) {
    std::vector<std::uint32_t> numbers;
    if (!in.take(word)) return numbers;
    for (in.skip_blanks(); in.peek() >= '0' && in.peek() <= '9'; in.skip_blanks())
        numbers.push_back(in.number());
    return numbers;
}

// ---- which alternative of a construction

// "side:2", "side:from pt" or "axis:x"
void read_part(text_cursor& in, math_info& info, bool second = false) {
    int part = 0;
    if (in.take("side:")) {
        bool number = in.peek() >= '0' && in.peek() <= '9';
        if (number || second)
            part = in.number() & 255;
        else
            info.side_of_point(1);
    } else if (in.take("axis:")) {
        part = in.peek() == 'y' ? 2 : 1;
    } else {
        return;
    }
    second ? info.index2(part) : info.index(part);
    in.field();
}

std::uint32_t read_hexadecimal(text_cursor& in) {
    in.at = std::min(in.text.find_first_of("0123456789\r\n", in.at), in.text.size());
    std::string word(in.word(" ,\r\n"));
    return std::strtoul(word.c_str(), nullptr, 16);
}

// ---- one record

bool find_parents(record& r, const std::vector<std::uint32_t>& numbers) {
    for (std::uint32_t number : numbers) r.parents.push_back(indice2object_read(number));
    return choose_method(r);
}

void read_obj_values(text_cursor& in, record& r) {
    value_masks masks = value_save(r.construction, r.method, r.parents.size());
    if (r.construction == &classe_ptint && !r.claimed && in.begins("Val:"))  // on a locus
        masks = {3}, r.placed = true;
    for (std::size_t i = 0; i < masks.size(); i++) {
        bool stands = r.claimed && i < r.obj->values.size();
        valeur& value = stands ? r.obj->values[i] : build.val_default[i];
        if (masks[i] & 1) value.h = cm2pix(in);
        if (masks[i] & 2) value.v = -cm2pix(in);
        if (masks[i] & 4)
            value.info.rayon = r.construction == &classe_angle ? in.real() : cm2pix(in);
        if (masks[i]) value.infini_inexist_indetermine = 0;
    }
    if (r.placed && in.take(" gone"))
        build.val_default[0].infini_inexist_indetermine = VAL_UNDEFINED;
}

void read_obj_attachedtext_info(text_cursor& in, record& r) {
    // An equation that never had a text has no place either.
    if (!position_save(r.construction) || !in.begins("Val:")) return;
    double scale =
        reading.DocumentPixelPerCm > 0 ? screen.PixelPerCm / reading.DocumentPixelPerCm : 1;
    valeur& place = build.val_default[0];
    place = {};
    place.h = in.integer() * scale;
    place.v = in.integer() * scale;
    // Some programs write "NAN" where there is no value.
    place.info.rayon = text_cursor{in.word(",\r\n")}.real() * scale;
    in.skip_blanks();
    r.placed = true;
    r.attached = in.field() == "A";
    r.stuck = in.field() == "P";
}

bool read_first_line(text_cursor& in, record& r) {
    r.number = in.number();
    if (!reading.used_numbers.insert(r.number).second) return false;
    in.skip(" :");
    if (in.take("Ma R")) {
        r.claimed = true;
        r.obj = claim_result(in.integer());
        in.skip_blanks();
        if (!r.obj) return false;
        r.construction = r.obj->construction;
        r.method = r.obj->method;
        r.parents = r.obj->parents;
    } else {
        dispos_finaux_non_sauve_macro_courante();
        in.skip_blanks();
        r.construction = class_of_word(in.field(" ,\r\n"));
        if (!r.construction) return false;
    }
    std::vector<std::uint32_t> parents = read_numbers(in, "Const:");
    r.included = read_numbers(in, "inc.elmts:");
    r.references = {r.number, read_numbers(in, "ass.elmts:"), {}, {}};
    read_obj_mathinfo(in, r.construction, r.info);
    if (!r.claimed && !find_parents(r, parents)) return false;
    if (!r.parents.empty()) settle_parts(r.construction, type_of(r.parents[0]), r.info);
    if (!sides_are_possible(r.construction, r.method, r.info)) return false;
    build.val_default = {};
    read_obj_values(in, r);
    read_obj_attachedtext_info(in, r);
    r.made_with = read_choices(in);
    read_area_sign(in, r.construction, r.info);
    in.supprendline();
    return true;
}

void read_second_line(text_cursor& in, record& r) {
    color_numbers colors;
    bool settings = read_obj_settings(in, r.construction->type->number, r.settings);
    bool driven = read_obj_paramcolor(in, colors);
    if (settings || driven) in.supprendline();
    r.references.color = colors.color;
    r.references.fill = colors.fill;
}

void give_choices(const record& r) {
    if (object* hidden = calculation_of_plot(r.obj)) {
        hidden->settings.unite = 0;
        take_choices(hidden, r.made_with);
    } else if (has_choices(r.obj)) {
        take_choices(r.obj, r.made_with);
    }
}

// ---- texts

TErec& replace_text(object* obj, TErec text) {
    if (obj->text()) text.style = obj->text()->style;
    obj->texts = {std::move(text)};
    obj->text_shown = 0;
    return obj->texts[0];
}

bool read_obj_name(text_cursor& in, object* obj) {
    TErec name;
    if (of_text_type(obj) || !string_to_name(in, name)) return false;
    replace_text(obj, std::move(name));
    label_settings s = newlabelsettings();
    in.skip_blanks();
    read_stroke(in, s);
    read_exact_colors(in, s);
    obj->label_settings = s;
    return true;
}

bool read_obj_textexpr_content(text_cursor& in, object* obj) {
    int type = type_of(obj);
    if (type != TYPE_TEXT && type != TYPE_FORMULA && type != TYPE_BUTTON) return false;
    std::string text = string_to_text(in);
    if (type == TYPE_FORMULA) formula_fromUS2Lang(text);
    TErec& te = replace_text(obj, tenew(0, 0, 200, 100, std::move(text)));
    if (type != TYPE_FORMULA) te.flags = TE_PROSE;
    if (type == TYPE_BUTTON) te.align = ALIGN_CENTRE;
    te.text = coordsep_fromUS2Lang(std::move(te.text), obj->included);
    return true;
}

// Rows stand on lines of their own; an empty line ends them.
bool read_obj_table_content(text_cursor& in, const record& r) {
    if (type_of(r.obj) != TYPE_TABLE || r.claimed) return false;
    TErec& te = replace_text(r.obj, tenew(0, 0, 100, 200));
    while (!in.done() && !in.begins("TP:") && in.peek() != '\r' && in.peek() != '\n') {
        std::vector<std::string>& row = te.rows.emplace_back();
        do {
            in.skip(" ");
            std::string cell = string_fromXwithPI2Local_system_wo_PI(in.word("\t\r\n"));
            nombre_fromUS2Lang(cell);
            row.push_back(std::move(cell));
        } while (in.take("\t") && row.size() < max_columns);
        in.supprendline();
    }
    // Some programs write the frame right behind the last row.
    return !te.rows.empty() && !in.begins("TP:");
}

bool read_obj_formulanumb_content(text_cursor& in, const record& r) {
    bool number = r.construction == &classe_nombre && !r.claimed;
    if (!number && r.construction != &classe_calculate) return false;
    std::string text = string_fromXwithPI2Local_system_wo_PI(in.line());
    if (number) {
        nombre_fromUS2Lang(text);
        TErec& te = replace_text(r.obj, tenew(0, 0, 200, 200, text));
        te.sel_start = te.sel_end = int(text.size());
    } else {
        formula_fromUS2Lang(text);
        compile_formula(r.obj, text);
    }
    return true;
}

bool read_obj_textrect(text_cursor& in, object* obj) {
    const construct_class* c = obj->construction;
    int type = type_of(obj);
    bool own_place = type == TYPE_TEXT || type == TYPE_FORMULA || type == TYPE_BUTTON ||
                     c == &classe_nombre || c == &classe_calculate;
    bool named = obj->text() && !obj->text()->text.empty() && !of_text_type(obj);
    TErec frame;
    if (!own_place && type != TYPE_TABLE && c != &classe_calculate_2 && !named) return false;
    if (!in.begins("TP:") || !read_text_pos(in, frame)) return false;
    if (!obj->text()) return true;
    obj->text()->pos = frame.pos;
    obj->text()->size = frame.size;
    if (own_place && !obj->values.empty()) {
        obj->values[0].h = frame.pos.h;
        obj->values[0].v = frame.pos.v;
    }
    return true;
}

void read_property_info(text_cursor& in, object* obj) {
    if (type_of(obj) != TYPE_PROPERTY) return;
    obj->texts.resize(2);
    for (TErec& text : obj->texts) {
        read_text_pos(in, text);
        in.supprendline();
        in.skip_lines();
        text.text = string_to_text(in);
        in.supprendline();
        textNeedsRegen(text);  // the usual words were made in the usual style
        read_run_info(in, text);
        text.style_origin = STYLE_VALUE;
        text.style_platform = FRAME_FITS;
    }
    obj->text_shown = 0;
}

void read_styles(text_cursor& in, const record& r) {
    object* obj = r.obj;
    int type = type_of(obj);
    TErec* text = obj->text();
    if (!text || (!r.named && (!of_text_type(obj) || type == TYPE_PROPERTY))) return;
    if (type == TYPE_EQUATION && !in.begins("p:")) return;  // its text is new
    read_run_info(in, *text);
    if (!text->rtf.empty() && (type == TYPE_NUMBER || type == TYPE_TABLE)) {
        regenrtfFromFileInfoStringTextIfNec(*text);  // for the colour of its letters
        textNeedsRegen(*text);                       // or a text would show nothing in its place
    }
    if (type == TYPE_TABLE && !reading.file_OS_MAC) set_color_of(obj, text->style.color);
    if (type == TYPE_NUMBER ||
        type == TYPE_EQUATION) {  // as those made by hand: the frame follows the value
        text->style_origin = STYLE_VALUE;
        text->style_platform = FRAME_FITS;
    }
    if (type == TYPE_NUMBER || (type == TYPE_TEXT && !obj->parents.empty()))
        text->flags |= TE_KEEP_FRAME;
    // What the plain text can't hold stands in the other form only.
    if (!text->rtf.empty() && text->flags & TE_PROSE) {
        regenrtfFromFileInfoStringTextIfNec(*text);
        text->source.text = coordsep_fromUS2Lang(std::move(text->source.text), obj->included);
        text->text = text->source_text = text->source.text;
    }
}

void read_table_info(text_cursor& in, const record& r) {
    if (type_of(r.obj) != TYPE_TABLE || r.claimed || !r.obj->text()) return;
    text_cursor line{in.line()};
    line.at = std::min(line.text.find("TC:"), line.text.size());
    std::vector<int>& widths = r.obj->text()->colwidth;
    for (std::uint32_t column; (column = line.number()) != 0;) {
        int width = std::min(line.number(), 10000u);
        if (column > max_columns) continue;
        if (widths.size() < column) widths.resize(column);
        widths[column - 1] = width;
    }
}

void read_texts(text_cursor& in, record& r) {
    object* obj = r.obj;
    r.named = read_obj_name(in, obj);
    bool filled = read_obj_textexpr_content(in, obj);
    filled |= read_obj_table_content(in, r);
    filled |= read_obj_formulanumb_content(in, r);
    if (r.named || filled) in.supprendline();
    if (read_obj_textrect(in, obj)) in.supprendline();
    if (type_of(obj) == TYPE_EQUATION && obj->method != OF_A_POINT) {
        add_text_to_obj(obj);
        place_text_at_value(obj);
        if (obj->text()->text.empty()) obj->text()->text = " ";
    }
    std::size_t start = in.at;
    read_property_info(in, obj);
    read_styles(in, r);
    read_table_info(in, r);
    if (in.at != start) in.supprendline();
}

// The marks of what isn't there, for which the text itself stands, would show as they are.
void drop_marks_of_nothing(object* text) {
    const auto nothing = [=](const insert_object& shown) { return shown.object == text; };
    if (!text->text() || std::ranges::none_of(text->included, nothing)) return;
    for (int place = int(ListOfRangesAndObjects(text).size()); place > 0; --place)
        if (nothing(*ListOfRangesAndObjects(text)[std::size_t(place - 1)].included))
            suppObjectFromText(text, nullptr, place);
    std::erase_if(text->included, nothing);
}

bool string_to_object_tirva_Vexa(text_cursor& in, object*& made) {
    record_scope scope;
    record r;
    made = nullptr;
    if (!read_first_line(in, r)) return false;
    read_second_line(in, r);
    if (!r.claimed) r.obj = construct(r);
    if (!r.obj) return false;
    apply(r);
    give_choices(r);
    read_texts(in, r);
    drop_marks_of_nothing(r.obj);
    in.supprendline();  // the empty line behind each record
    compute_read_object(r);
    r.obj->flags |= FLAG_READ;
    made = r.obj;
    return true;
}

}  // namespace

bool string_to_object(text_cursor& in, object*& made) {
    made = nullptr;
    if (reading.file_version == VERSION_CURRENT) return string_to_object_tirva_Vexa(in, made);
    return reading.file_version == VERSION_OLD_TEXT && string_to_object_tirva_Zev(in, made);
}

void compute_keeping_values(object* obj) {
    const value_masks masks = value_save(obj);
    std::vector<valeur> stored;
    if (masks != value_masks{}) stored = obj->values;
    TErec* name = can_be_named(obj) ? obj->text() : nullptr;
    const auto place = name ? name->pos : TErec().pos;
    const_obj(obj);
    auto keep = [](auto& now, auto before, double least) {
        if (std::abs(now - before) < least) now = before;
    };
    // A locus is made anew from samples: where it bends, its points come back less exactly.
    const bool on_locus =
        !obj->parents.empty() && obj->parents[0] && type_of(obj->parents[0]) == TYPE_LOCUS;
    const double same = on_locus ? 0.1 : 1e-6;
    for (std::size_t i = 0; i < masks.size() && i < stored.size() && i < obj->values.size(); i++) {
        if (!masks[i]) continue;
        keep(obj->values[i].h, stored[i].h, same);
        keep(obj->values[i].v, stored[i].v, same);
        keep(obj->values[i].info.rayon, stored[i].info.rayon, same);
    }
    if (name) {  // half a pixel is rounded either way
        keep(name->pos.h, place.h, 2);
        keep(name->pos.v, place.v, 2);
    }
    if (obj->construction == &classe_ptsur) {
        // It was not moved since. Where its curve doesn't exist it has no parameter, and a former
        // place that differs will ask for it.
        obj->values[1].h = obj->values[0].h + (obj->flags & FLAG_UNDEFINED ? 1 : 0);
        obj->values[1].v = obj->values[0].v;
    }
}

int determine_method(construct_class* c, const std::vector<object*>& parents) {
    if (c == &classe_calculate_2)
        return std::any_of(parents.begin(), parents.end(),
                           [](const object* parent) { return type_of(parent) == TYPE_AXES; });
    if (c == &classe_locus) return parents.size() == 2 ? 0 : -1;
    if (c == &classe_ptint || c == &classe_tabulate || c == &classe_text || c == &classe_formule ||
        c == &classe_calculate)
        return 0;
    if (parents.empty()) return c == &classe_button || c->methods[0]->types.empty() ? 0 : -1;
    bool first = c != &classe_droite && c != &classe_demidroite && c != &classe_cercle;
    bool along_polygon = c == &classe_length && parents.size() == 3;
    short method = -1;
    const temporary_marks marks(c);
    for (std::size_t i = 0; i < parents.size() - along_polygon; i++)
        method = search_method(c, parents[i], 0, first, false);
    if (c == &classe_spring && parents.size() == 1 && !(c->methods[0]->types[0] & PARENT_RULED_OUT))
        method = 0;
    return method;
}

unsigned short count_values(const construct_class* c, int method, std::size_t parents,
                            int first_parent_type, math_info info) {
    if (c == &classe_text) return first_parent_type == TYPE_NUMBER ? 1 : 3;
    if (c == &classe_compas3) return method == TRANSFER_FROM_POINT ? 2 : 1;
    if (c == &classe_tabulate) return 0;
    if (c == &classe_point_polyreg) return method == POLYREG_VERTEX ? 1 : info.nbsides() + 2;
    return static_cast<unsigned short>(parents + 1);
}

bool sides_are_possible(const construct_class* c, int method, math_info info) {
    return c != &classe_point_polyreg || method == POLYREG_VERTEX ||
           (info.nbsides() >= 3 && info.nbsides() <= max_sides);
}

object* listed_object(std::uint32_t place) {
    list_new_objects();
    const std::vector<object*>& listed = reading.numbers.listed;
    return place > 0 && place <= listed.size() ? listed[place - 1] : nullptr;
}

void forget_numbers(const object* since) {
    auto& [listed, rising] = reading.numbers;
    for (const object* o = build.info->last; o != since->prev; o = o->prev)
        if (!listed.empty() && listed.back() == o) listed.pop_back();
    while (!rising.empty() && rising.back() >= listed.size()) rising.pop_back();
}

object* indice2object_read(std::uint32_t index) {
    list_new_objects();
    const auto& [listed, rising] = reading.numbers;
    if (index == 0) return nullptr;
    auto found = std::lower_bound(
        rising.begin(), rising.end(), index,
        [&](std::size_t place, std::uint32_t wanted) { return listed[place]->index < wanted; });
    if (found == rising.end()) return listed_object(index);
    // Hidden steps of macros have no records, so their numbers are missing before the next one.
    std::uint32_t back = listed[*found]->index - index;
    return back <= *found ? listed[*found - back] : nullptr;
}

std::string string_to_text(text_cursor& in) {
    in.take("\"");
    std::string raw;
    int marks = 0;
    for (; !in.done() && in.peek() != '\0'; in.at++) {
        char c = in.peek();
        if (c == '"') {
            char next = in.peek(1);
            if (next != '"' && next != '#') break;
            raw += next == '"' ? "\"" : mark_object_str(++marks);
            in.at++;
        } else if (c == '\x01' && !reading.file_OS_MAC) {  // an exponent in texts of this program
            break;
        } else if (c == '\r' || c == '\n') {
            raw += "\r\n";
            if (in.peek(1) == (c == '\r' ? '\n' : '\r')) in.at++;
        } else {
            raw += c;
        }
    }
    if (!in.done()) in.at++;
    return string_fromXwithPI2Local_system_wo_PI(raw);
}

bool string_to_name(text_cursor& in, TErec& name) {
    if (in.peek() != '"') return false;
    name = tenew(0, 0, 0, 20, string_to_text(in));
    if (reading.file_version != VERSION_CURRENT) {
        name.pos.h = to_int(in.integer());
        name.pos.v = to_int(in.integer());
        name.size.width = to_int(in.integer());
        in.integer();
        in.supprendline();
        in.skip_lines();
    }
    if (reading.file_OS == OS_DOS)
        for (int* n : {&name.pos.h, &name.pos.v, &name.size.width, &name.size.height})
            *n = to_pixel(*n * screen.PixelPerCm / 30);
    return true;
}

bool read_text_pos(text_cursor& in, TErec& text) {
    std::size_t start = in.at;
    text.pos.h = cm2pixI(in);
    text.pos.v = -cm2pixI(in);
    text.size.width = std::abs(cm2pixI(in));
    text.size.height = std::abs(cm2pixI(in));
    return in.at != start;
}

double cm2pix(text_cursor& in) {
    in.at = std::min(in.text.find_first_of("0123456789+-", in.at), in.text.size());
    in.take("+");
    double value = in.real();
    if (in.peek() == '_') {  // a third or two thirds, cut after two digits
        value += std::copysign(in.text[in.at - 1] == '3' ? 1 / 300.0 : 1 / 150.0, value);
        in.at++;
    }
    const double pixels = value * screen.PixelPerCm;
    return std::abs(pixels) >= 0.001 && is_whole(pixels) ? std::round(pixels) : pixels;
}

int cm2pixI(text_cursor& in) {
    return to_pixel(cm2pix(in));
}

void read_obj_mathinfo(text_cursor& in, const construct_class* c, math_info& info) {
    info = {};
    int type = c->type->number;
    if (type == TYPE_LOCUS) {
        in.skip_blanks();
        info.lkpt(in.field().starts_with("lk pts"));
        info.envelop(in.field().starts_with("envelop"));
        info.nb_pts(std::clamp(in.integer(), 5, 1000));
    } else if (c == &classe_point_polyreg) {
        if (in.take("sides nb:")) info.nbsides(std::min(in.number(), 0xFFFFu));
        info.polreg_index(std::min(in.number(), 0xFFFFu));
    } else if (c == &classe_equation || type == TYPE_GRID || type == TYPE_AXES) {
        constexpr int forms[] = {0, 1, 0, 2, 0, 4};
        if (c == &classe_equation)
            if (int form = find_word(in.field(), equation_words); form >= 0)
                info.format(forms[form]);
        info.typeunite(std::max(find_word(in.field(), coordinate_words), 0));
    } else if (c == &classe_parallelism || c == &classe_perpendism) {
        read_part(in, info);
        read_part(in, info, true);
    } else if (c == &classe_ptint) {
        info.word = read_hexadecimal(in);
    } else if (c == &classe_ptsur) {
        read_part(in, info);
        if (in.take("on mark")) info.force_grad(1);
    } else if (c == &classe_milieu || c == &classe_mediatrice || c == &classe_perpendiculaire ||
               c == &classe_parallele || c == &classe_length || c == &classe_text ||
               c == &classe_membership || c == &classe_compas3 || c == &classe_symetriquedr) {
        read_part(in, info);
    }
    in.skip_blanks();
}

void read_area_sign(text_cursor& in, const construct_class* c, math_info& info) {
    if (c == &classe_aire) info.word = in.take("signed");
}

void settle_parts(const construct_class* c, int first_parent_type, math_info& info) {
    if (c != &classe_parallelism && c != &classe_perpendism) return;
    if (first_parent_type == TYPE_AXES || is_polygon(first_parent_type)) return;
    info.index2(info.index());
    info.index(0);
}

int parent_type_macro_object(const construct_method& method, const macro_object& step,
                             std::size_t n) {
    if (n >= step.parents.size()) return 0;
    const macro_def& macro = *method.definition;
    std::size_t place = step.parents[n], initial = 0;
    // A group of accepted types stands for one initial object.
    for (std::size_t i = 0; i < macro.nb_suppl.size(); i++) {
        int type = initial < method.types.size() ? method.types[initial] & PARENT_TYPE : 0;
        if (type & PARENT_ONE_OF) {
            initial += type & 0xFFF;
            type = initial < method.types.size() ? method.types[initial] & PARENT_TYPE : 0;
        }
        initial++;
        std::size_t own = std::size_t(macro.nb_suppl[i]) + 1;
        if (place <= own) return place == own ? type : TYPE_POINT;
        place -= own;
    }
    if (place - 1 >= macro.objects.size()) return 0;
    const macro_object& made = macro.objects[place - 1];
    const bool coordinate = made.construction == &classe_equation && made.method == OF_A_POINT;
    return coordinate ? int(TYPE_NUMBER) : made.construction->type->number;
}

}  // namespace tirva
