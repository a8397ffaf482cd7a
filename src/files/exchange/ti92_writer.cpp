// Figures and macros as variables of the TI-92 family.
#include "base/numbers.h"
#include "base/screen.h"
#include "base/strings.h"
#include "figure/default_settings.h"
#include "figure/file_codes.h"
#include "figure/geometry.h"
#include "figure/macro.h"
#include "figure/registry.h"
#include "figure/store.h"
#include "files/exchange/exchange.h"
#include "files/exchange/ti92_file.h"
#include "files/exchange/which_numbers.h"
#include "files/exchange/writing.h"
#include "files/macro_files.h"
#include "files/reading_back.h"
#include "platform/alerts.h"

#include <algorithm>
#include <utility>

namespace tirva {

namespace {

constexpr int geo_options = 0x1873;             // centimetres and radians, among others
enum { ORIGIN = 1, AXES, GRID, FIRST_RECORD };  // numbers of objects

// Expressions and buttons have codes, but no records that could be read.
bool has_code(const construct_class* c) {
    return !c->code.empty() && c != &classe_formule && c != &classe_button &&
           c != &classe_calculate_2;
}

bool has_codes(const std::shared_ptr<construct_method>& method) {
    return std::ranges::all_of(method->types,
                               [](int type) { return type_to_TI_92_type(type & PARENT_TYPE); }) &&
           std::ranges::all_of(method->definition->objects, has_code, &macro_object::construction);
}

bool can_hold(const construct_class* macro) {
    return is_a_macro(macro) ? std::ranges::all_of(macro->methods, has_codes) : has_code(macro);
}

// Points on objects are numbered otherwise there.
int TI_92_method_of(const macro_object& step) {
    constexpr int on_carrier[] = {0, 1, 2, 3, 4, 0, 6, 5};
    return step.construction == &classe_ptsur ? on_carrier[step.method] : step.method;
}

unsigned char base_settings(const object_settings& s, bool cartesian_axes = false) {
    return (s.visible ? TI92_VISIBLE : 0) | (s.thickness ? TI92_THICK : 0) |
           (s.dot_style.lg != s.dot_style.cycle ? TI92_DOTTED : 0) |
           (cartesian_axes ? TI92_CARTESIAN : 0);
}

bool is_cartesian(const object* obj) {
    return is_type(obj, TYPE_AXES) && !obj->math_info.typeunite();
}

class variable_writer {
public:
    std::string figure(const std::vector<const object*>& objects) {
        macros = used_macros(objects, TI92_text, {"FDE:", "CO", "S2", "AA"});
        if (!macros.empty()) {
            ecrit_chaine("UMA:");
            for (const auto& [macro, name] : macros) TI92_macro_to_string(macro, name);
            ecrit_chaine("FDE:");
        }
        ecrit_entier(geo_options);
        ecrit_entier(0);
        write_axes(objects);
        number_objects(objects, FIRST_RECORD, numbers);
        const infomacro* Minfo_current = nullptr;
        for (const object* obj : objects) {
            if (obj->construction == &classe_intersection || numbers[obj] < FIRST_RECORD) continue;
            if (numbers[obj] > UINT16_MAX || out.size() > TI92_LARGEST) return {};
            const infomacro* application = obj->macro_application.get();
            if (application && application != std::exchange(Minfo_current, application))
                write_application(*application);
            if (obj->final_number) TI92_object_to_string(obj);
        }
        return out + TI92_FIGURE;
    }

    std::string macro(const construct_class* written) {
        TI92_macro_to_string(written, TI92_text(written->name));
        return out + TI92_MACRO;
    }

private:
    void ecrit_entier(std::size_t value) { append_big_endian(out, std::uint16_t(value)); }
    void ecrit_entier_long(std::uint32_t value) { append_big_endian(out, value); }
    void ecrit_chaine(std::string_view text) { (out += text) += '\0'; }
    void ecrit_text(std::string_view text) { ecrit_chaine(TI92_text(text)); }
    void write_pixels(int value) { ecrit_entier(std::clamp(value, INT16_MIN, INT16_MAX)); }
    static double scaled(double pixels) { return pixels * TI92_PER_CM / screen.PixelPerCm; }

    void TI92_write_text_pos(const TErec& text) {
        for (int value : {text.pos.h, text.pos.v, text.size.width, text.size.height})
            write_pixels(value);
    }

    void TI92_settings_to_string(const object_settings& s, int type, bool cartesian_axes = false) {
        TI92_object_settings bytes{.flags = base_settings(s, cartesian_axes)};
        if (type == TYPE_POINT && s.graph_type > 1) bytes.flags |= TI92_THICK;
        if (is_default_settings(s)) bytes.flags = TI92_VISIBLE;
        if (type == TYPE_NUMBER || type == TYPE_EQUATION) {
            bytes.decimals = (s.nbre_decimales & 0x7F) * (s.nbre_decimales & 0x80 ? -1 : 1);
            bytes.unit = (family_of(s.unite) > UNIT_ANGLE ? 0 : family_of(s.unite)) |
                         (s.contraint ? 0x80 : 0);
        }
        out += {char(bytes.decimals), char(bytes.unit), char(bytes.flags)};
    }

    // Origin, axes and grid have no records. A figure that lacks them gets hidden ones; where only
    // the grid is missing, it shows when the axes do.
    void write_axes(const std::vector<const object*>& objects) {
        const object* axes = built_in_axes();
        const auto grid = std::ranges::find_if(objects, [=](const object* obj) {
            return is_type(obj, TYPE_GRID) && obj->parents[0] == axes && !obj->macro_application;
        });
        const double cm = screen.PixelPerCm;
        const RPoint place = axes ? at(value_of(axes->prev)) : RPoint();
        const RPoint x = axes ? at(value_of(axes, 1)) : RPoint{cm, 0},
                     y = axes ? at(value_of(axes, 2)) : RPoint{0, -cm};
        for (double value : {place.x, place.y}) write_pixels(to_pixel(scaled(value)));
        out += char(axes ? base_settings(axes->prev->settings) : 0);
        for (double value : {x.x, x.y, y.x, y.y}) ecrit_double(scaled(value), out);
        const auto flags =
            char(axes ? base_settings(axes->settings, is_cartesian(axes)) : +TI92_CARTESIAN);
        out += {flags, grid == objects.end() ? flags : char(base_settings((*grid)->settings))};
        if (axes) numbers = {{axes->prev, ORIGIN}, {axes, AXES}};
        if (grid != objects.end()) numbers[*grid] = GRID;
    }

    void write_application(const infomacro& application) {
        const auto used = std::ranges::find(macros, application.macro.get(), &used_macro::macro);
        ecrit_chaine("Ma:");
        ecrit_chaine(used == macros.end() ? application.macro->code : used->name);
        ecrit_entier(application.initial_objects.size());
        for (std::size_t i = 0; i < application.initial_objects.size(); i++) {
            ecrit_entier(numbers[application.initial_objects[i]]);
            ecrit_entier(side_given(application, i));
        }
    }

    void TI92_object_to_string(const object* obj) {
        if (has_name(obj)) {
            ecrit_chaine("Nob");
            ecrit_text(obj->text()->text);
            TI92_write_text_pos(*obj->text());
        }
        std::vector<const object*> parents;
        if (obj->macro_application) {
            ecrit_chaine("MaR");
            ecrit_entier(obj->final_number);
            if (is_type(obj, TYPE_LOCUS)) ecrit_entier_long(mathinfo_to_which_for_save(obj, true));
        } else {
            parents = parents_tirvaZev(obj);
            ecrit_chaine(obj->construction->code);
            ecrit_entier_long(mathinfo_to_which_for_save(obj, true));
            ecrit_entier(parents.size());
        }
        const int value_count = NbValeur_tirvaZev(obj);
        ecrit_entier(value_count);
        TI92_settings_to_string(obj->settings, type_of(obj), is_cartesian(obj));
        for (const object* parent : parents) ecrit_entier(numbers[parent]);
        if (value_count) write_values(obj);
        write_texts(obj);
    }

    void write_values(const object* obj) {
        const value_masks masks = TI92_value_save(obj->construction, obj->method);
        for (std::size_t i = 0; i < masks.size() && i < obj->values.size(); i++) {
            if (masks[i] & 1) ecrit_double(scaled(obj->values[i].h), out);
            if (masks[i] & 2) ecrit_double(scaled(obj->values[i].v), out);
            if (masks[i] & 4) ecrit_double(scaled(obj->values[i].info.rayon), out);
        }
        if (obj->construction == &classe_point_polyreg)
            ecrit_double(value_of(obj, obj->math_info.nbsides()).info.rayon, out);
        if (!position_save(obj->construction)) return;
        const TMPOINT place = text_place(obj);
        write_pixels(place.x);
        write_pixels(place.y);
        ecrit_double(value_of(obj).info.rayon, out);
        out += char((is_attached(obj) ? 0x0F : 0) |
                    (obj->display_flags & DISPLAY_HAS_TEXT ? 0xF0 : 0));
    }

    void write_texts(const object* obj) {
        const construct_class* c = obj->construction;
        if (is_type(obj, TYPE_PROPERTY))
            for (const TErec& answer : obj->texts) {
                TI92_write_text_pos(answer);
                ecrit_text(answer.text);
            }
        if (c != &classe_text && c != &classe_nombre && c != &classe_calculate) return;
        TI92_write_text_pos(*obj->text());
        if (c == &classe_text) {
            for (const std::string& piece : to_text_tirvaZev(obj).pieces)
                (out += TI92_text(piece)) += OLD_MARK;
            out.back() = '\0';
        } else if (!obj->macro_application) {
            const std::string text = number_or_formula(obj);
            ecrit_text(c == &classe_nombre ? with_unit_shown(text, obj->settings.unite) : text);
        }
    }

    void TI92_macro_to_string(const construct_class* macro, const std::string& name) {
        ecrit_chaine(name);
        ecrit_chaine(macro->short_name.empty() ? name : TI92_text(macro->short_name));
        ecrit_entier(macro->methods.size());
        for (const auto& method : macro->methods) write_method(*method);
    }

    void write_method(const construct_method& method) {
        const macro_def& macro = *method.definition;
        ecrit_entier(macro.nb_suppl.size());
        ecrit_entier(macro.objects.size());
        ecrit_entier(std::ranges::count_if(macro.objects, &macro_object::final));
        ecrit_entier(macro.first_final);
        std::size_t next = 0;
        for (; next < macro.nb_suppl.size(); next++) {
            const int type = method.types[next] & PARENT_TYPE;
            ecrit_entier(type_to_TI_92_type(type));
            ecrit_entier(macro.nb_suppl[next]);
            TI92_settings_to_string(look_at(macro, next), type);
        }
        for (const macro_object& step : macro.objects) {
            const std::vector<std::uint32_t> parents = parents_tirvaZev(step);
            ecrit_chaine(step.construction->code);
            ecrit_entier(TI_92_method_of(step));
            ecrit_entier(step.final);
            ecrit_entier_long(mathinfo_to_which_for_save(method, step, true));
            ecrit_entier(parents.size());
            ecrit_entier(NbValeur_tirvaZev(step));
            if (has_angle(step)) ecrit_double(step.value, out);
            for (std::uint32_t place : parents) ecrit_entier(place);
            if (step.final)
                TI92_settings_to_string(look_at(macro, next++, step.construction),
                                        step.construction->type->number);
            if (step.construction == &classe_calculate) ecrit_text(step.formule_str);
        }
    }

    std::string out;
    std::vector<used_macro> macros;
    record_numbers numbers;
};

bool fits(const std::string& variable) {
    const bool small = !variable.empty() && variable.size() <= TI92_LARGEST;
    if (!small) ShowMessage(too_large_for_format_str);
    return small;
}

}  // namespace

std::string save_figure_TI92(int kind, std::string_view title) {
    // Parents are named by their places among all objects, the hidden steps that the reader's own
    // run of a macro leaves included.
    const auto counted = reopened_figure();
    const current_figure_guard current(counted ? counted.get() : build.info);
    std::unordered_map<const construct_class*, bool> held;  // macros
    const auto is_TI92_compatible = [&](const object* obj) {
        if (!obj->macro_application) return has_code(obj->construction);
        const construct_class* macro = obj->macro_application->macro.get();
        const auto [known, first] = held.try_emplace(macro);
        if (first) known->second = can_hold(macro);
        return known->second;
    };
    const kept_objects kept = objects_to_write(is_TI92_compatible, true);
    const std::string variable = variable_writer().figure(kept.objects);
    if (!fits(variable) || !user_accepts_losses(kept, true)) return {};
    return accepted_export(TI92_file(variable, kind, title), &kept.objects);
}

std::string save_macro_TI92(const construct_class* macro, std::string_view title) {
    if (!can_hold(macro)) return {};
    const std::string variable = variable_writer().macro(macro);
    return fits(variable) ? TI92_file(variable, SAVE_TI92, title) : "";
}

}  // namespace tirva
