#include "files/macro_files.h"

#include "base/lists.h"
#include "base/numbers.h"
#include "base/palette.h"
#include "base/strings.h"
#include "editing/constructor.h"
#include "editing/deletion.h"
#include "editing/identity.h"
#include "figure/codes.h"
#include "figure/file_codes.h"
#include "figure/macro.h"
#include "figure/object.h"
#include "figure/object_type.h"
#include "figure/reading.h"
#include "figure/registry.h"
#include "figure/store.h"
#include "files/exchange/building.h"
#include "files/figure_files.h"
#include "files/macro_tables.h"
#include "files/object_reader.h"
#include "files/object_writer.h"
#include "files/recognition.h"
#include "files/record.h"
#include "files/settings_lines.h"
#include "files/state.h"
#include "macros/definition.h"
#include "macros/execution.h"
#include "platform/codes.h"
#include "platform/system.h"
#include "texts/locale.h"
#include "texts/records.h"
#include "tools/handlers.h"

#include <algorithm>
#include <array>
#include <set>

namespace tirva {

namespace {

constexpr int max_steps = 100000;

// The name of a result, of which each one keeps a copy.
std::string_view shortened(std::string_view name) {
    std::size_t most = std::min<std::size_t>(name.size(), 199);
    if (name.size() > most)
        while (most > 0 && (name[most] & 0xC0) == 0x80) --most;  // within a character
    return name.substr(0, most);
}

constexpr std::array<std::string_view, 22> type_words{"point",     "segment", "vector",
                                                      "triangle",  "polygon", "regular polygon",
                                                      "line",      "ray",     "coordinate system",
                                                      "circle",    "arc",     "conic",
                                                      "grid",      "locus",   "angle",
                                                      "text",      "number",  "property",
                                                      "equation",  "table",   "spring",
                                                      "expression"};

// After "line": a segment, a side, a ray or an axis will do, too.
constexpr std::string_view any_straight_word = "any straight";

// ---- writing

void pixels_to_string(const unsigned char* pixels, int size, std::string& out) {
    out += size == 16 ? "16x16" : "32x32";
    addendline(out);
    for (int i = 0; i < size * size; i++) {
        if (pixels[i] < 10) out += ' ';
        out += std::to_string(pixels[i]) + " ";
        if (i % size == size - 1) addendline(out);
    }
}

void save_macro_icon(const tool_icon& icon, std::string& out) {
    tool_icon expected = default_macro_icon();
    bool own_small = !std::equal(icon.begin(), icon.begin() + 256, expected.begin());
    if (own_small) double_small_icon(expected = icon);
    bool own_large = icon != expected;
    if (!own_small && !own_large) return;
    out += "Icon:";
    addendline(out);
    if (own_small) pixels_to_string(icon.data(), 16, out);
    if (own_large) pixels_to_string(icon.data() + 256, 32, out);
}

// One line for each initial object: its type, how many parents come along, its settings.
void parameters_to_string(const construct_method& method, bool with_defaults, std::string& out) {
    const macro_def& macro = *method.definition;
    auto slots = build.info ? build.info->method_slots.find(&method)
                            : decltype(build.info->method_slots.find(&method)){};
    bool defaults = with_defaults && build.info && slots != build.info->method_slots.end();
    for (std::size_t i = 0; i < macro.nb_suppl.size() && i < method.types.size(); i++) {
        int code = method.types[i] & PARENT_TYPE;
        (out += type_word(code)) += ", CS " + std::to_string(macro.nb_suppl[i]) + ", ";
        if (i < macro.settings.size())
            settings_to_string(nullptr, macro.settings[i], code, true, out);
        if (code == PARENT_STRAIGHT) item(out, any_straight_word);
        if (defaults && i < slots->second.size() && slots->second[i].obj)
            out += "DEF " + std::to_string(slots->second[i].obj->index) + ", ";
        addendline(out);
    }
}

void places_to_string(const std::vector<std::uint32_t>& places, std::string& out) {
    for (std::uint32_t place : places) out += " " + std::to_string(place);
}

void step_to_string(const construct_method& method, const macro_object& step,
                    const object_settings& settings, std::string& out) {
    out += step.construction->short_name + ", Mth:" + std::to_string(step.method) + ", " +
           std::to_string(step.final);
    out += ", CN:" + std::to_string(step.parents.size()) +
           ", VN:" + std::to_string(step.nb_values) + ", ";
    save_obj_mathinfo(method, step, out);
    if (has_angle(step)) out += "VAng: " + number_text(step.value, "%G") + ", ";
    if (!step.parents.empty()) places_to_string(step.parents, out += "Const:");
    if (!step.included.empty()) places_to_string(step.included, out += ", inc.elmts:");
    if (step.final) {
        out += ", ";
        settings_to_string(nullptr, settings, step.construction->type->number, true, out);
        save_macro_object_paramcolor(step, out);
    }
    std::string choices;
    choices_to_string(step.made_with.value_or(formula_choices()), choices);
    save_area_sign(step.construction, step.math_info, choices);
    if (!choices.empty()) out += ", " + choices.substr(0, choices.size() - 2);
    if (step.construction == &classe_angle && step.value != 0)
        out += ", VAng: " + number_text(step.value, "%G");
    if (step.construction == &classe_calculate) out += ", formula: " + step.formule_str;
    addendline(out);
    if (step.construction == &classe_text && !step.text.empty()) {
        std::vector<insert_object> marks(step.included.size());
        for (std::size_t i = 0; i < marks.size(); i++)
            marks[i].number = static_cast<unsigned short>(i + 1);
        text_to_string(step.text, marks, out);
        addendline(out);
    }
}

void method_to_string(const construct_method& method, std::size_t number, bool with_defaults,
                      std::string& out) {
    const macro_def& macro = *method.definition;
    auto finals = std::count_if(macro.objects.begin(), macro.objects.end(),
                                [](const macro_object& step) { return step.final; });
    out += "Mth: " + std::to_string(number);
    addendline(out);
    out += "CN:" + std::to_string(macro.nb_suppl.size()) +
           ", ON:" + std::to_string(macro.objects.size());
    out += ", FN:" + std::to_string(finals) + ", PO:" + std::to_string(macro.first_final);
    addendline(out);
    out += "CT:";
    addendline(out);
    parameters_to_string(method, with_defaults, out);
    out += "Const:";
    addendline(out);
    std::size_t next = macro.nb_suppl.size();
    for (const macro_object& step : macro.objects) {
        const object_settings& settings =
            step.final && next < macro.settings.size() ? macro.settings[next++] : object_settings();
        step_to_string(method, step, settings, out);
    }
}

// ---- reading

void read_pixels(text_cursor& in, std::string_view word, unsigned char* pixels, int count) {
    in.take(word);
    for (int i = 0; i < count; i++)
        pixels[i] = static_cast<unsigned char>(std::min(in.number(), 255u));
    in.skip_lines();
}

// Sixteen lines of sixteen digits, in the old colours.
void read_old_icon(text_cursor& in, tool_icon& icon) {
    if (!in.begins("Icon:")) return;
    in.supprendline();
    in.skip_lines();
    for (int row = 0; row < 16; row++, in.skip_lines()) {
        std::string_view digits = in.line();
        for (std::size_t i = 0; i < 16 && i < digits.size(); i++) {
            std::size_t color = std::string_view("0123456789ABCDEF").find(digits[i]);
            if (color < 16)
                icon[row * 16 + i] = static_cast<unsigned char>(
                    TMCOLORTOINDHEXCOLOR(INDCOLOR16TOTMCOLOR(int(color))));
        }
    }
}

tool_icon read_macro_icon(text_cursor& in) {
    tool_icon icon = default_macro_icon();
    if (in.take("lettrine list")) in.supprendline();
    in.skip_lines();
    if (reading.file_version != VERSION_CURRENT)
        read_old_icon(in, icon);
    else if (in.take("Icon:"))
        in.skip_lines();
    if (in.begins("16x16")) read_pixels(in, "16x16", icon.data(), 256);
    double_small_icon(icon);
    if (in.begins("32x32")) read_pixels(in, "32x32", icon.data() + 256, 1024);
    return icon;
}

bool read_parameter(text_cursor& in, const std::shared_ptr<construct_method>& method) {
    in.skip_blanks();
    auto type =
        std::find(type_words.begin(), type_words.end(), in.field()) - type_words.begin() + 1;
    if (type > int(type_words.size())) return false;
    int code = type == TYPE_SEGMENT       ? int(PARENT_SIDE)
               : type == TYPE_POLYGON + 1 ? int(TYPE_POLYGON)  // regular ones are polygons too
                                          : int(type);
    method->types.push_back(static_cast<unsigned short>(code));
    method->definition->nb_suppl.push_back(static_cast<short>(std::min(in.number(), 1000u)));
    in.skip_blanks();
    read_settings settings;
    read_obj_settings(in, code, settings);
    method->definition->settings.push_back(settings.settings);
    std::string_view rest = in.line();
    if (code == TYPE_LINE && rest.starts_with(any_straight_word))
        method->types.back() = PARENT_STRAIGHT;
    if (std::size_t at = rest.find("DEF"); at != std::string_view::npos)
        reading.default_objects.push_back(
            {method.get(), method->types.size() - 1, text_cursor{rest, at}.number()});
    in.supprendline();
    return true;
}

std::vector<std::uint32_t> read_places(text_cursor& in, std::size_t count) {
    std::vector<std::uint32_t> places;
    for (in.skip_blanks(); places.size() < count && in.peek() >= '0' && in.peek() <= '9';
         in.skip_blanks())
        places.push_back(in.number());
    return places;
}

void read_look_of_result(text_cursor& line, int type, macro_def& definition, macro_object& step) {
    read_settings settings;
    read_obj_settings(line, type, settings);
    definition.settings.push_back(settings.settings);
    color_numbers colors;
    read_obj_paramcolor(line, colors);
    step.param_color = colors.color;
    step.param_fillcolor = colors.fill;
}

std::string read_formula(text_cursor& line) {
    line.at = std::min(line.text.find("formula:", line.at), line.text.size());
    line.word(":");
    line.skip(": ");
    return string_fromXwithPI2Local_system_wo_PI(line.rest());
}

// What a step is built on and shows: initial objects and earlier steps, by their places.
bool read_step_places(text_cursor& line, std::uint32_t parents, std::size_t places,
                      macro_object& step) {
    if (line.take("Const:")) step.parents = read_places(line, parents);
    if (line.take("inc.elmts:")) step.included = read_places(line, max_steps);
    auto known = [&](std::uint32_t place) { return place > 0 && place <= places; };
    return step.parents.size() == parents && std::ranges::all_of(step.parents, known) &&
           std::ranges::all_of(step.included, known);
}

bool read_step(text_cursor& in, construct_method& method, std::size_t places) {
    text_cursor line{in.line()};
    bool old = reading.file_version != VERSION_CURRENT;
    if (!old && in.done()) return false;  // the file was cut here
    in.supprendline();
    macro_object step;
    line.skip_blanks();
    step.construction = class_of_word(line.field());
    if (!step.construction) return false;
    step.method = static_cast<short>(std::min(line.number(), 0x7FFFu));
    step.final = line.number() != 0;
    std::uint32_t old_number = old ? std::uint32_t(line.integer()) : 0;
    std::uint32_t parents = line.number();
    step.nb_values = static_cast<unsigned short>(std::min(line.number(), 0xFFFFu));
    line.skip_blanks();
    if (!old) read_obj_mathinfo(line, step.construction, step.math_info);
    if (step.construction == &classe_ptint) step.method = 0;
    if (!has_method(step)) return false;
    if (has_angle(step)) {
        step.value = line.real();
        line.skip_blanks();
    }
    if (!read_step_places(line, parents, places, step)) return false;
    settle_parts(step.construction, parent_type_macro_object(method, step, 0), step.math_info);

    int type = step.construction->type->number;
    if (step.final) read_look_of_result(line, type, *method.definition, step);
    step.made_with = read_choices(line);
    read_area_sign(line, step.construction, step.math_info);
    if (step.construction == &classe_calculate) step.formule_str = read_formula(line);
    if (step.construction == &classe_angle && line.take("VAng:")) step.value = line.real();
    if (old)
        translate_old_step(method, step, old_number);
    else if (step.construction == &classe_text && in.peek() == '"') {
        step.text = string_to_text(in);
        if (in.done()) return false;
        in.supprendline();
    }
    if (!settle_value_count(method, step)) return false;
    method.definition->objects.push_back(std::move(step));
    return true;
}

// Colours may be driven by later steps, so their places are checked last.
bool colors_are_known(const macro_def& macro, std::size_t places) {
    auto known = [&](std::uint32_t place) { return place <= places; };
    return std::all_of(macro.objects.begin(), macro.objects.end(), [&](const macro_object& step) {
        return std::all_of(step.param_color.begin(), step.param_color.end(), known) &&
               std::all_of(step.param_fillcolor.begin(), step.param_fillcolor.end(), known);
    });
}

bool read_method(text_cursor& in, construct_class& macro) {
    auto method = std::make_shared<construct_method>();
    method->definition = std::make_shared<macro_def>();
    method->identical = identstd;
    macro_def& definition = *method->definition;
    definition.file_version = static_cast<unsigned char>(reading.file_version);
    in.supprendline();
    std::uint32_t initial = in.number(), steps = in.number();
    in.number();  // finals, which the steps tell too
    definition.first_final = static_cast<short>(std::min(in.number(), 0x7FFFu));
    in.supprendline();
    in.supprendline();  // "CT:"
    if (initial < 1 || initial > MOST_INITIAL_OBJECTS || steps < 1 || steps > max_steps ||
        std::size_t(definition.first_final) >= steps)
        return false;
    for (std::uint32_t i = 0; i < initial; i++)
        if (!read_parameter(in, method)) return false;
    in.supprendline();  // "Const:"
    std::size_t places = initial;
    for (short along : definition.nb_suppl) places += along;
    for (std::uint32_t i = 0; i < steps; i++)
        if (!read_step(in, *method, places + i)) return false;
    if (!definition.objects[definition.first_final].final ||
        !colors_are_known(definition, places + steps))
        return false;
    ajoute_methode(&macro, std::move(method));
    return true;
}

bool string_to_macro(construct_class& macro, text_cursor& in) {
    read_password(in, macro.password);
    std::string line = string_fromXwithPI2Local_system_wo_PI(in.line());
    in.supprendline();
    std::size_t comma = line.rfind(',');
    if (comma == std::string::npos || comma == 0) return false;
    macro.name = macro.name_us = line.substr(0, comma);
    text_cursor first{line, comma};
    first.skip_blanks();
    if (first.rest() != "no name") macro.short_name = shortened(first.rest());
    macro.icon = read_macro_icon(in);
    macro.help_text = NoHelpMacrostr;
    if (in.take("Help:")) {
        in.skip_lines();
        macro.help_text = string_to_text(in);
    }
    for (in.skip_lines(); in.begins("Mth:"); in.skip_lines())
        if (!read_method(in, macro)) return false;
    return !macro.methods.empty();
}

template <class Test>
construct_class* find_class(Test test) {
    auto found = std::find_if(build.Tclasse.begin(), build.Tclasse.end(),
                              [&](const auto& construction) { return test(*construction); });
    return found == build.Tclasse.end() ? nullptr : found->get();
}

// 0 for the name itself, 2 for "name #2", npos for any other.
std::size_t number_after(std::string_view numbered, std::string_view name) {
    text_cursor in{numbered};
    if (!in.take(name)) return numbered.npos;
    if (in.done()) return 0;
    const std::size_t n = in.take(" #") && in.peek() >= '1' && in.peek() <= '9' ? in.number() : 0;
    return n && in.done() ? n : numbered.npos;
}

void macro_to_string(const construct_class* macro, bool with_defaults, bool with_password,
                     std::string& out) {
    if (with_password && !macro->password.empty()) {
        write_password(macro->password, out);
        addendline(out);
    }
    out += macro->name + ", " + (macro->short_name.empty() ? "no name" : macro->short_name);
    addendline(out);
    save_macro_icon(macro->icon, out);
    if (!macro->help_text.empty() && macro->help_text != NoHelpMacrostr) {
        out += "Help:";
        addendline(out);
        text_to_string(macro->help_text, {}, out);
        addendline(out);
    }
    for (std::size_t i = 0; i < macro->methods.size(); i++)
        if (macro->methods[i]->definition)
            method_to_string(*macro->methods[i], i, with_defaults, out);
}

// Which alternative a step is. Macros are compared when a figure brings its own along, and a file
// doesn't tell all that memory holds.
std::string as_in_files(const construct_method& method, const macro_object& step) {
    std::string told = step.formule_str;
    if (step.value != 0) told += number_text(step.value, " %G ");
    choices_to_string(step.made_with.value_or(formula_choices()), told);
    save_area_sign(step.construction, step.math_info, told);
    save_obj_mathinfo(method, step, told);
    return told;
}

bool equal_method(const construct_method& a, const construct_method& b) {
    const macro_def *m = a.definition.get(), *n = b.definition.get();
    if (!m || !n || a.types != b.types || m->nb_suppl != n->nb_suppl ||
        m->first_final != n->first_final)
        return false;
    return std::equal(m->objects.begin(), m->objects.end(), n->objects.begin(), n->objects.end(),
                      [&](const macro_object& s, const macro_object& t) {
                          return s.final == t.final &&
                                 (s.nb_values == t.nb_values || s.construction != &classe_locus) &&
                                 s.construction == t.construction && s.method == t.method &&
                                 s.parents == t.parents && as_in_files(a, s) == as_in_files(b, t);
                      });
}

// Differs where equal_macro says no, but by chance. Files may hold thousands of one name.
std::size_t digest_of(const construct_class& macro) {
    std::string told;
    const auto add = [&](const auto& numbers) {
        for (auto n : numbers) told += std::to_string(n) + ' ';
        told += ';';
    };
    for (const auto& method : macro.methods) {
        const macro_def* definition = method->definition.get();
        if (!definition) continue;
        add(method->types);
        add(definition->nb_suppl);
        for (const macro_object& step : definition->objects) {
            told += step.construction->name_us + as_in_files(*method, step);
            add(step.parents);
        }
    }
    return std::hash<std::string>()(told);
}

// Where another tool has that name this macro gets a number. Answers the same macro when it was
// read before, else null. Either keeps the name that the file knows it by.
construct_class* settle_name(construct_class& macro) {
    const std::string name = macro.name;
    const std::size_t digest = digest_of(macro);
    const auto is_same = [&](const construct_class& c) {
        const auto [known, is_new] = reading.digests.try_emplace(&c);
        if (is_new) known->second = digest_of(c);
        return known->second == digest && equal_macro(c, macro);
    };
    // Those called "name", "name #1", "name #2" and so on, by their numbers. One is free.
    std::vector<construct_class*> numbered(build.Tclasse.size() + 1);
    for (const auto& c : build.Tclasse)
        if (const std::size_t n = number_after(c->name_us, name);
            n < numbered.size() && (!numbered[n] || is_same(*c)))
            numbered[n] = c.get();
    std::size_t n = 0;
    while (numbered[n] && !is_same(*numbered[n])) ++n;
    construct_class* there = numbered[n];
    if (n) macro.name = macro.name_us = name + " #" + std::to_string(n);
    if (macro.name != name) {
        construct_class& kept = there ? *there : macro;
        kept.read_name = name;
        kept.read_id = reading.index_fichier_lu;
    }
    return there;
}

}  // namespace

std::string_view type_word(int code) {
    if (code == PARENT_SIDE) return "segment";
    if (code == PARENT_STRAIGHT) return "line";
    return code > 0 && code <= int(type_words.size()) ? type_words[code - 1] : "";
}

namespace {

// Springs, buttons and tables are no part of a construction, and crossings bring their sets along.
bool can_be_a_step(const construct_class* c) {
    return c != &classe_spring && c != &classe_button && c != &classe_tabulate &&
           c != &classe_intersection;
}

bool takes_its_parents(const construct_method& macro, const macro_object& step) {
    const construct_class* c = step.construction;
    if (c == &classe_text || c == &classe_formule || c == &classe_calculate ||
        c == &classe_calculate_2)
        return true;  // they take any
    std::vector<int> kinds;
    for (std::size_t i = 0; i < step.parents.size(); i++)
        kinds.push_back(parent_type_macro_object(macro, step, i));
    if (c == &classe_locus) return kinds.size() == 2;
    if (c == &classe_ptint) return kinds.size() == 2 || kinds.size() == 3;
    if (c == &classe_length && kinds.size() == 3) kinds.pop_back();  // along a polygon
    const auto takes = [&](const auto& method) { return takes_parents(*method, kinds); };
    return c == &classe_ptsur ? std::ranges::any_of(c->methods, takes)  // any side will do
                              : takes(c->methods[std::size_t(step.method)]);
}

}  // namespace

// The method of a locus tells what it traces.
bool has_method(const macro_object& step) {
    const auto& methods = step.construction->methods;
    return step.construction == &classe_locus ||
           (std::size_t(step.method) < methods.size() && !methods[step.method]->definition);
}

bool has_angle(const macro_object& step) {
    return step.construction == &classe_point_polyreg && step.method == POLYREG_CARRIER;
}

bool settle_value_count(const construct_method& method, macro_object& step) {
    const construct_class* c = step.construction;
    if (c->nb_values == NB_VARIABLE)
        step.nb_values = count_values(c, step.method, step.parents.size(),
                                      parent_type_macro_object(method, step, 0), step.math_info);
    else if (c != &classe_locus)
        step.nb_values = c->nb_values;
    return can_be_a_step(c) && takes_its_parents(method, step) &&
           sides_are_possible(c, step.method, step.math_info);
}

namespace {

construct_class* search_applied_class(const std::string& name) {
    if (construct_class* renamed = renamed_macro(name)) return renamed;
    const auto is_meant = [&](const construct_class& c) {  // a macro may be called like a tool
        return c.name_us == name &&
               std::any_of(c.methods.begin(), c.methods.end(),
                           [](const auto& m) { return m->definition != nullptr; });
    };
    if (construct_class* known = find_class(is_meant)) return known;
    // Figures of calculators use some that no menu offers.
    for (int n = 0; n < int(std::size(predefmacro)); ++n)
        if (is_meant(*predefmacro[n])) AddPreDefMacro(n, false);
    return find_class(is_meant);
}

}  // namespace

construct_class* applied_class(const std::string& name) {
    construct_class*& known = reading.applied[name];
    if (!known) known = search_applied_class(name);
    return known;
}

std::string mise_a_plat_macro(construct_class* macro) {
    if (sys->modifierKeyDown(MOD_OPTION)) return macro_compiled_to_string(*macro);
    std::string out;
    write_header_file(out, FILE_MACRO, 2);
    macro_to_string(macro, false, true, out);
    return out;
}

void put_macro_at_top(bool all, bool with_defaults, std::string& out) {
    std::set<const construct_class*> used;
    for (const object* obj = build.info ? build.info->first : nullptr; obj; obj = obj->next)
        if (obj->macro_application) used.insert(obj->macro_application->macro.get());
    bool first = true;
    for (const auto& construction : build.Tclasse) {
        if (!is_a_macro(construction.get()) || (!all && !used.contains(construction.get())))
            continue;
        if (std::exchange(first, false)) {
            out += "Used macro";
            addendline(out);
            addendline(out);
        }
        macro_to_string(construction.get(), with_defaults, false, out);
        addendline(out);
    }
}

void add_sep_macro_descript(std::string_view keyword, std::string& out) {
    out += keyword;
    addendline(out);
    addendline(out);
}

bool read_macro_fromStr(text_cursor& in, bool add_to_menu) {
    if (--reading.allowance.macros < 0) {
        reading.allowance.size = -1;
        return false;
    }
    auto macro = new_macro();
    std::size_t defaults = reading.default_objects.size();
    if (!string_to_macro(*macro, in)) {
        reading.default_objects.resize(defaults);  // its methods go
        return false;
    }
    if (construct_class* same = add_read_macro(macro, add_to_menu))
        for (auto d = reading.default_objects.begin() + defaults;
             d != reading.default_objects.end(); ++d)
            for (std::size_t i = 0; i < macro->methods.size(); i++)
                if (macro->methods[i].get() == d->method) d->method = same->methods[i].get();
    return true;
}

construct_class* add_read_macro(const std::shared_ptr<construct_class>& macro, bool add_to_menu) {
    if (construct_class* same = settle_name(*macro)) return same;
    ajoute_construction(macro);
    if (add_to_menu && !reading.unseen) insert_macro_in_menu(macro.get());
    return nullptr;
}

construct_class* renamed_macro(const std::string& name) {
    return find_class([&](const construct_class& c) {
        return c.read_id == reading.index_fichier_lu && !name.empty() && c.read_name == name;
    });
}

bool read_used_macros(text_cursor& in, std::string_view keyword, bool add_to_menu) {
    for (in.skip_lines(); !in.begins(keyword); in.skip_lines())
        if (in.done() || !read_macro_fromStr(in, add_to_menu)) return false;
    return true;
}

void save_init_macro_appl(const object* obj, std::string& out) {
    const infomacro* application = obj->macro_application.get();
    if (!application || application == files.Minfo_current) return;
    files.Minfo_current = obj->macro_application.get();
    out += "Ma: " + application->macro->name_us + ", Const:";
    for (std::size_t i = 0; i < application->initial_objects.size(); i++) {
        const object* initial = application->initial_objects[i];
        const int type = initial->type->number;
        const bool sided = (is_polygon(type) || type == TYPE_AXES) && i < application->parts.size();
        out += " " + std::to_string(initial->index) +
               " i: " + std::to_string(sided ? application->parts[i] : 0);
    }
    // A plot takes the numbers of its expression along.
    for (const object* o = obj; o && application->macro.get() == &classe_calculate_2 &&
                                o->macro_application.get() == application;
         o = o->next)
        if (o->construction == &classe_calculate_2)
            for (const object* number : o->parents)
                if (number && number->type->number == TYPE_NUMBER &&
                    number->macro_application.get() != application)
                    out += " " + std::to_string(number->index) + " i: 0";
    addendline(out);
}

bool read_init_macro_appl(text_cursor& in) {
    if (!in.take("Ma:")) return false;
    dispos_finaux_non_sauve_macro_courante();
    text_cursor line{in.line()};
    in.skip_lines();
    std::size_t parents = line.text.rfind("Const:");
    if (parents == std::string_view::npos) return false;
    std::string name = string_fromXwithPI2Local_system_wo_PI(line.text.substr(0, parents));
    name = name.substr(0, name.rfind(','));
    name.erase(0, name.find_first_not_of(' '));
    construct_class* macro = applied_class(name);
    if (!macro) return false;

    dyn_array_object given;
    for (line.at = parents + 6, line.skip_blanks(); !line.done(); line.skip_blanks()) {
        object* initial = indice2object_read(line.number());
        if (!initial) return false;  // also where no number is left: the line would never end
        given.push_back({initial, static_cast<unsigned short>(line.number())});
    }
    return apply_macro(macro, given);
}

bool apply_macro(construct_class* macro, const dyn_array_object& given) {
    record_scope scope;
    std::vector<object*> initial;
    for (const picked& p : given) initial.push_back(p.obj);
    if (contains(initial, nullptr)) return false;
    build.info->constituents = given;
    int method = determine_method(macro, initial);
    if (method < 0 || !macro->methods[method]->definition) return false;

    object* last = build.info->last;
    build.default_const = macro;
    bool applied = true;
    if (macro == &classe_calculate_2)
        executer_macro_expression();
    else
        applied = executer_macro(method, false);
    object* made = last ? last->next : build.info->first;
    for (object* o = made; o; o = o->next) applied &= !contains(o->parents, nullptr);
    if (file_asks_too_much() || (!applied && reading.file_version != VERSION_CURRENT)) {
        // Half an application could not be saved.
        for (object* o = made; o; o = o->next) o->flags |= FLAG_DELETE;
        compact_Tobjet();
        reading.numbers = {};
        return false;
    }
    // Hidden steps have no records: no later number means them.
    for (object* o = made; o; o = o->next)
        if (!o->final_number || o->construction == &classe_intersection) set_index(o, 0);
    reading.obj_dep_macro = reading.obj_complete_beginning = made;
    return true;
}

bool equal_macro(const construct_class& a, const construct_class& b) {
    return std::equal(a.methods.begin(), a.methods.end(), b.methods.begin(), b.methods.end(),
                      [](const auto& m, const auto& n) { return equal_method(*m, *n); });
}

}  // namespace tirva
