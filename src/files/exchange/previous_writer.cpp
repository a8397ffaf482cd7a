// Figures and macros in the previous edition's text format.
#include "base/numbers.h"
#include "base/palette.h"
#include "base/strings.h"
#include "figure/default_settings.h"
#include "figure/labels.h"
#include "figure/macro.h"
#include "figure/object_type.h"
#include "figure/registry.h"
#include "figure/state.h"
#include "files/exchange/exchange.h"
#include "files/exchange/which_numbers.h"
#include "files/exchange/writing.h"
#include "files/figure_files.h"
#include "files/macro_files.h"
#include "files/object_writer.h"
#include "files/reading_back.h"
#include "files/settings_lines.h"
#include "measures/formulas.h"
#include "platform/alerts.h"
#include "rendering/fonts.h"
#include "texts/locale.h"

#include <algorithm>
#include <utility>

namespace tirva {

namespace {

using std::to_string;

constexpr std::string_view entete_figureWINDOWS_tirvaZev = "FIGURE TirvaZev vers. MS-Windows 1.0",
                           entete_macroWINDOWS_tirvaZev = "MACRO TirvaZev vers. MS-Windows 1.0";
constexpr const char* thickness_text_tirvaZev[] = {"t", "tT", "T"};
constexpr const char* EOL = "\r\n";
constexpr std::size_t MOST_CELLS = 1'000'000;  // of a table: the empty ones are written too

// ---- what the previous edition lacks

bool is_driven_on_grid(const object* parent) {
    return parent->construction == &classe_ptsur && is_type(parent->parents[0], TYPE_GRID);
}

// Its compass takes no number, and its macros no segment in place of a line.
bool can_be_applied(const infomacro& application) {
    const auto& types = application.macro->methods[application.method]->types;
    const auto lines = [](int type) { return usual_type(type & PARENT_TYPE) == TYPE_LINE; };
    if (application.macro.get() == &classe_compas)
        return std::ranges::count(application.initial_objects, TYPE_NUMBER, type_of) == 0;
    return application.macro.get() != &classe_calculate_2 &&
           std::ranges::count_if(types, lines) <=
               std::ranges::count(application.initial_objects, TYPE_LINE, type_of);
}

bool is_tirvaZev_compatible(const object* obj) {
    const construct_class* c = obj->construction;
    const auto is_locus = [](const object* parent) { return is_type(parent, TYPE_LOCUS); };
    if (is_type(obj, TYPE_BUTTON, TYPE_SPRING, TYPE_FORMULA) || c == &classe_calculate_2)
        return false;
    if ((c == &classe_dilatation || c == &classe_rotation) && obj->parents.size() > 3)
        return false;  // by points
    if (is_type(obj, TYPE_TABLE) && NbValeur_tirvaZev(obj) * (obj->parents.size() / 2) > MOST_CELLS)
        return false;
    if (obj->macro_application && !can_be_applied(*obj->macro_application)) return false;
    if (c == &classe_ptint) return std::ranges::none_of(obj->parents[0]->parents, is_locus);
    return c != &classe_locus || (std::ranges::none_of(obj->parents, is_locus) &&
                                  std::ranges::none_of(obj->parents, is_driven_on_grid));
}

// ---- fields

std::string in_code_page(std::string_view text) {
    return encoded(text, windows_code);
}

std::string quoted(const std::vector<std::string>& pieces) {
    std::string out;
    for (const std::string& piece : pieces) {
        out += out.empty() ? "\"" : "\"#";
        for (char c : in_code_page(piece)) out.append(c == '"' ? 2 : 1, c);
    }
    return out + '"';
}

object_settings usual_look(int type, const object_settings& marks) {
    const global_object_settings& slot = search_default_object_settings(type, nullptr);
    object_settings s = slot.settings;
    s.visible = 1;
    s.nbre_decimales = marks.nbre_decimales;
    s.unite = marks.unite;
    s.graph_type = type == TYPE_POINT     ? slot.point_shape
                   : type == TYPE_SEGMENT ? slot.segment_mark
                   : type == TYPE_ANGLE   ? slot.angle_mark
                                          : 0;
    return s;
}

TMCOLOR closest_named(TMCOLOR color) {
    return INDHEXCOLORTOTMCOLOR(TMCOLORTOCLOSESTINDEXCOLOR(color));
}

// What is white can't be seen there.
TMCOLOR closest_visible(TMCOLOR color) {
    const TMCOLOR named = closest_named(color);
    return color == BLANC || color == COLOR_DEFAULT ? NOIR : named == BLANC ? GRISclair : named;
}

std::string settings_to_string_tirvaZev(object_settings s, int type) {
    if (is_default_settings(s)) s = usual_look(type, s);
    const bool framed = s.Color != BLANC && s.Color != COLOR_DEFAULT &&
                        (type == TYPE_TEXT || type == TYPE_NUMBER || type == TYPE_EQUATION ||
                         type == TYPE_PROPERTY);
    s.Color = closest_visible(s.Color);
    s.FillColor = closest_named(s.FillColor);
    if (type == TYPE_POINT) {  // the thick dot is one of its shapes
        s.graph_type =
            s.graph_type == 0 && s.thickness == 1 ? 2 : s.graph_type + (s.graph_type > 1);
        s.thickness = 0;
    }
    if (type == TYPE_LOCUS) s.graph_type = 0;
    if (is_polygon(type) || type == TYPE_CIRCLE) s.graph_type = s.opaque || s.FillColor != BLANC;
    if (framed) s.graph_type |= 2;

    std::string out = TMCOLORSHORTNAME(s.Color) + ", " + TMCOLORSHORTNAME(s.FillColor) + ", ";
    if (type == TYPE_NUMBER || type == TYPE_EQUATION)
        out += "NbD:" + to_string(s.nbre_decimales) + (s.contraint ? ", FD, " : ", nFD, ") +
               std::string(unit_word(s.unite));
    else if (type == TYPE_TEXT || type == TYPE_PROPERTY || type == TYPE_TABLE)
        out += "BTh:" + to_string(type == TYPE_TEXT ? s.thickness : s.nbre_decimales) +
               ", DS:" + to_string(s.contraint) + " " + to_string(s.unite);
    else
        out += thickness_text_tirvaZev[s.thickness < 3 ? s.thickness : 0] +
               (", DS:" + to_string(s.dot_style.lg)) + " " + to_string(s.dot_style.cycle);
    return out + ", GT:" + to_string(s.graph_type) + (s.visible ? ", V, " : ", I, ") +
           (s.sticky ? "St" : "nSt");
}

// The graph type tells the kind of axes and the form of an equation.
std::string look_of(const object* obj) {
    object_settings s = obj->settings;
    if (is_type(obj, TYPE_AXES, TYPE_GRID)) s.graph_type = obj->math_info.typeunite();
    if (is_type(obj, TYPE_EQUATION)) s.graph_type = (obj->math_info.format() & 7) << 4;
    return settings_to_string_tirvaZev(s, type_of(obj));
}

std::string style_line(const car_info& style) {
    const int color = TMCOLORTOCLOSESTINDCOLOR16(style.color);
    return "p: 0, " + tmGetFontName(style.font) +
           ", S: " + to_string(std::abs(PointSize2Device(style.size))) + " C: " + to_string(color) +
           " Fa: " + to_string(style.face) + EOL;
}

std::string frame_of(TErec text, bool table) {
    if (table) text.size.height = -std::abs(text.size.height);
    std::string out;
    write_text_pos(text, out);
    return out;
}

std::string values_of(const object* obj) {
    const value_masks masks = value_save(obj);
    std::string out;
    for (std::size_t i = 0; i < masks.size() && i < obj->values.size(); i++)
        if (masks[i]) write_value(obj, i, masks[i], out += out.empty() ? "Val:" : ",");
    return out;
}

std::string place_of(const object* obj) {
    if (obj->values.empty() || !position_save(obj->construction)) return {};
    const valeur& value = obj->values[0];
    const TMPOINT place = text_place(obj);
    return "Val: " + to_string(place.x) + " " + to_string(place.y) +
           number_text(std::isfinite(value.info.rayon) ? value.info.rayon : 0, " %G") +
           (is_attached(obj) ? ", A, " : ", nA, ") +
           (obj->display_flags & DISPLAY_HAS_TEXT ? "P" : "nP");
}

std::string rows_of(const object* table) {
    std::string out;
    const std::size_t columns = table->parents.size() / 2;
    for (std::vector<std::string> row : table->text()->rows) {
        row.resize(columns);
        for (std::string& cell : row) {
            nombre_fromLang2US(cell);
            out += in_code_page(cell) + (&cell == &row.back() ? EOL : "\t");
        }
    }
    return out;
}

std::string columns_of(const TErec& table) {
    std::string out;
    for (std::size_t i = 0; i < table.colwidth.size(); i++)
        if (table.colwidth[i] != COLUMN_WIDTH && table.colwidth[i] != 0)
            out += " " + to_string(i + 1) + ":" + to_string(table.colwidth[i]);
    return "TC:" + (out.empty() ? " std" : out) + EOL;
}

// ---- macros

int Method_of_tirvaZev(const construct_method& method, const macro_object& step) {
    if (step.construction != &classe_ptint) return step.method;
    const auto [first, second] = context_of(method, step, false).parent_types;
    const auto either = [first = first, second = second](int type) {
        return first == type || second == type;
    };
    const auto is_straight = [](int type) { return type >= TYPE_SEGMENT && type <= TYPE_RAY; };
    const bool straight = is_straight(first) || is_straight(second);
    if (either(TYPE_CONIC))
        return straight ? 5 : either(TYPE_CIRCLE) ? 7 : either(TYPE_ARC) ? 8 : 9;
    return !either(TYPE_CIRCLE) && !either(TYPE_ARC) ? 0 : straight ? 1 : 3;
}

std::string step_line(const construct_method& method, const macro_object& step,
                      const object_settings& look) {
    const std::vector<std::uint32_t> parents = parents_tirvaZev(step);
    std::string out =
        step.construction->short_name + ", Mth:" + to_string(Method_of_tirvaZev(method, step)) +
        ", " + to_string(step.final) + ", " +
        to_string(mathinfo_to_which_for_save(method, step, false)) +
        ", CN:" + to_string(parents.size()) + ", VN:" + to_string(NbValeur_tirvaZev(step)) + ", ";
    if (has_angle(step)) out += number_text(step.value, "VAng: %G, ");
    if (!parents.empty()) out += "Const:";
    for (std::uint32_t place : parents) out += " " + to_string(place);
    if (step.final)
        out += ", " + settings_to_string_tirvaZev(look, step.construction->type->number);
    if (step.construction == &classe_calculate)
        out += ", formula: " + in_code_page(step.formule_str);
    return out + EOL;
}

std::string method_lines(const construct_method& method) {
    const macro_def& macro = *method.definition;
    std::size_t next = 0;
    std::string out =
        "CN:" + to_string(macro.nb_suppl.size()) + ", ON:" + to_string(macro.objects.size()) +
        ", FN:" + to_string(std::ranges::count_if(macro.objects, &macro_object::final)) +
        ", PO:" + to_string(macro.first_final) + EOL + "CT:" + EOL;
    for (std::size_t i = 0; i < macro.nb_suppl.size(); i++) {
        const int type = usual_type(method.types[i] & PARENT_TYPE);
        out += std::string(type_word(type)) + ", CS " + to_string(macro.nb_suppl[i]) + ", " +
               settings_to_string_tirvaZev(look_at(macro, next++), type) + EOL;
    }
    (out += "Const:") += EOL;
    for (const macro_object& step : macro.objects)
        out +=
            step_line(method, step,
                      step.final ? look_at(macro, next++, step.construction) : object_settings());
    return out;
}

std::string macro_to_string_tirvaZev(const construct_class* macro, const std::string& name) {
    std::string out = name + ", " +
                      (macro->short_name.empty() ? "no name" : in_code_page(macro->short_name)) +
                      EOL + "Icon:" + EOL;
    for (int i = 0; i < 256; i++) {
        out += "0123456789ABCDEF"[TMCOLORTOCLOSESTINDCOLOR16(INDHEXCOLORTOTMCOLOR(macro->icon[i]))];
        if (i % 16 == 15) out += EOL;
    }
    if (!macro->help_text.empty() && macro->help_text != NoHelpMacrostr)
        out += "Help:" + (EOL + quoted({macro->help_text})) + EOL;
    for (std::size_t i = 0; i < macro->methods.size(); i++)
        out += "Mth: " + to_string(i) + EOL + method_lines(*macro->methods[i]);
    return out;
}

// ---- figures

class figure_writer {
public:
    explicit figure_writer(const std::vector<const object*>& objects)
        : macros(used_macros(objects, in_code_page, {})) {
        number_objects(objects, 1, numbers);
        out += entete_figureWINDOWS_tirvaZev;
        (out += EOL) += EOL;
        write_macros();
        write_window();
        const infomacro* Minfo_current = nullptr;
        for (const object* obj : objects) {
            if (obj->construction == &classe_intersection) continue;
            const infomacro* application = obj->macro_application.get();
            if (application && application != std::exchange(Minfo_current, application))
                write_application(*application);
            if (obj->final_number) object_to_string_tirvaZev(obj);
        }
    }

    std::string out;

private:
    void write_macros() {
        if (macros.empty()) return;
        add_sep_macro_descript("Used macro", out);
        for (const auto& [macro, name] : macros) out += macro_to_string_tirvaZev(macro, name) + EOL;
        add_sep_macro_descript("Figure description:", out);
    }

    void write_window() {
        const TMRECT shown = window_of_current_figure();
        sprintfWrac((shown.left + shown.right) / 2, 1, out += "Window center x:");
        sprintfWrac((shown.top + shown.bottom) / 2, -1, out += " y:");
        sprintfWrac(shown.right - shown.left, 1, out += " Window size x:");
        sprintfWrac(shown.bottom - shown.top, 1, out += " y:");
        (out += EOL) += EOL;
    }

    void write_application(const infomacro& application) {
        const auto used = std::ranges::find(macros, application.macro.get(), &used_macro::macro);
        out += "Ma: " +
               (used == macros.end() ? in_code_page(application.macro->name_us) : used->name) +
               ", Const:";
        for (std::size_t i = 0; i < application.initial_objects.size(); i++)
            out += " " + to_string(numbers[application.initial_objects[i]]) +
                   " i: " + to_string(side_given(application, i));
        out += EOL;
    }

    void write_first_line(const object* obj, std::size_t parents) {
        const std::string which = ", " + to_string(mathinfo_to_which_for_save(obj, false));
        out += to_string(numbers[obj]) + ": ";
        if (obj->macro_application)
            out += "Ma R, F No" + to_string(obj->final_number) +
                   (is_type(obj, TYPE_LOCUS) ? which : "");
        else
            out += obj->construction->short_name + which + ", CN:" + to_string(parents);
        out += ", VN:" + to_string(NbValeur_tirvaZev(obj)) + EOL;
    }

    void write_details(const object* obj, const std::vector<const object*>& parents) {
        const bool table = is_type(obj, TYPE_TABLE);
        const bool number =
            obj->construction == &classe_nombre || obj->construction == &classe_calculate;
        std::string line = parents.empty() ? "" : "Const:";
        for (const object* parent : parents) line += " " + to_string(numbers[parent]);
        const bool framed = obj->text() && (table || number || is_type(obj, TYPE_TEXT));
        for (const std::string& field :
             {values_of(obj), place_of(obj), framed ? frame_of(*obj->text(), table) : ""})
            if (!field.empty()) line += line.empty() ? field : ", " + field;
        if (!line.empty()) out += line + EOL;

        if (is_type(obj, TYPE_TEXT)) out += quoted(to_text_tirvaZev(obj).pieces) + EOL;
        if (obj->macro_application) return;
        if (number) out += in_code_page(number_or_formula(obj)) + EOL;
        if (table) out += rows_of(obj);
    }

    void object_to_string_tirvaZev(const object* obj) {
        const TErec* text = obj->text();
        const auto parents =
            obj->macro_application ? std::vector<const object*>() : parents_tirvaZev(obj);
        if (has_name(obj))
            out += quoted({text->text}) + ", NP: " + to_string(text->pos.h) + ", " +
                   to_string(text->pos.v) + ", NS: " + to_string(text->size.width) + ", " +
                   to_string(text->size.height) + EOL;
        write_first_line(obj, parents.size());
        out += look_of(obj) + EOL;
        write_details(obj, parents);
        if (is_type(obj, TYPE_PROPERTY))
            for (const TErec& answer : obj->texts)
                out += (&answer == &obj->texts[0] ? "Tr: " : "Fa: ") + frame_of(answer, false) +
                       EOL + quoted({answer.text}) + EOL + style_line(answer.style);
        else if (text && (has_name(obj) || of_text_type(obj)))
            out += style_line(text->style);
        if (is_type(obj, TYPE_TABLE) && !obj->macro_application) out += columns_of(*text);
        out += EOL;
    }

    std::vector<used_macro> macros;
    record_numbers numbers;
};

}  // namespace

std::string mise_a_plat_figure_tirvaZev() {
    const kept_objects kept = objects_to_write(is_tirvaZev_compatible, true);
    if (!user_accepts_losses(kept, true)) return {};
    if (!kept.objects.empty())
        return accepted_export(figure_writer(kept.objects).out, &kept.objects);
    ShowMessage(filewritefailedstr);
    return {};
}

std::string mise_a_plat_macro_tirvaZev(const construct_class* macro) {
    return std::string(entete_macroWINDOWS_tirvaZev) + EOL +
           macro_to_string_tirvaZev(macro, in_code_page(macro->name));
}

}  // namespace tirva
