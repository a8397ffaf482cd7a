// Figure and macro variables of the TI-92 family.
#include "base/palette.h"
#include "base/screen.h"
#include "base/strings.h"
#include "base/utf8.h"
#include "editing/constructor.h"
#include "figure/compute.h"
#include "figure/default_settings.h"
#include "figure/labels.h"
#include "figure/macro.h"
#include "figure/object_type.h"
#include "figure/registry.h"
#include "figure/store.h"
#include "files/exchange/building.h"
#include "files/exchange/exchange.h"
#include "files/exchange/ti92_file.h"
#include "files/exchange/which_numbers.h"
#include "files/exchange/writing.h"
#include "files/macro_files.h"
#include "files/object_reader.h"
#include "macros/definition.h"
#include "rendering/fonts.h"
#include "texts/locale.h"
#include "texts/records.h"

#include <algorithm>
#include <map>
#include <unordered_map>

namespace tirva {

namespace {

constexpr int MOST_SAMPLES = 100, MOST_ALONG = 1000;
enum { RADIANS, DEGREES };  // places in the family of angles

// The built-in class with this code, or null.
construct_class* TI92_search_corresponding_class(std::string_view code) {
    for (const auto& construction : build.Tclasse)
        if (!code.empty() && construction->code == code) return construction.get();
    return nullptr;
}

// Formulas know the word alone.
std::string spell_pi(std::string formula) {
    for (std::size_t at; (at = formula.find("π")) != formula.npos;) formula.replace(at, 2, "pi");
    return formula;
}

// A macro of the user that is another one by the same name gives way.
void register_TI92_macro(std::shared_ptr<construct_class> macro) {
    std::unordered_map<std::string_view, construct_class*> named;
    for (const auto& construction : build.Tclasse)
        named[construction->name_us] = construction.get();
    if (construct_class* other = named[macro->name];
        is_a_macro(other) && !equal_macro(*other, *macro)) {
        std::string name;
        for (int n = 1; named.contains(name = macro->name + " #" + std::to_string(n));) n++;
        other->name = other->name_us = name;
    }
    add_read_macro(std::move(macro), true);
}

class variable_reader {
public:
    explicit variable_reader(std::string_view file) : in{TI92_variable(file)} {
        if (in.left()) in.bytes.remove_suffix(1);  // the tag
    }

    bool read_figure() {
        bool whole = true;
        if (in.take_string("UMA:"))
            while (whole && !in.take_string("FDE:")) whole = read_macro();
        if (!construct_axe_invisible() || !whole || !read_axes()) return false;
        while (in.left())
            if (!(in.take_string("Ma:") ? TI92_read_init_macro_appl() : TI92_string_to_object()))
                return false;
        return true;
    }

    bool read_macro() {
        const std::string name = read_text(), result_name = read_text();
        const auto macro = new_named_macro(name, result_name == name ? "" : result_name);
        if (!macro) return false;
        for (int count = lit_entier(); count > 0; count--)
            if (!read_method(*macro)) return false;
        if (macro->methods.empty()) return false;
        const std::string own_name = macro->name;
        register_TI92_macro(macro);
        macros[name] = applied_class(own_name);
        return true;
    }

private:
    int lit_entier() { return in.big<std::int16_t>(); }
    unsigned read_count() { return in.big<std::uint16_t>(); }
    double read_length() { return lit_double(in) * screen.PixelPerCm / TI92_PER_CM; }
    std::string read_text() { return TI92convert_to_pcstring(in.string()); }

    TErec TI92_read_text_pos() {
        const int h = lit_entier(), v = lit_entier(), width = lit_entier(), height = lit_entier();
        return styled(tenew(h, v, std::abs(width), std::abs(height)));
    }
    static TErec styled(TErec text) {
        text.style = {
            .font = GetLocalFontIndex("Arial", 7), .size = 7, .color = NOIR, .charset = 1};
        return text;
    }

    // ---- looks

    TI92_object_settings TI92_string_to_settings() {
        return {in.big<signed char>(), in.byte(), in.byte()};
    }

    static void apply_flag_to_object(unsigned char flags, object_settings& s) {
        s.visible = bool(flags & TI92_VISIBLE);
        s.thickness = bool(flags & TI92_THICK);
        s.dot_style = defaults.predef_dotted_style[bool(flags & TI92_DOTTED)];
    }

    void apply_setting_to_object(TI92_object_settings read, int type, object_settings& s) const {
        apply_flag_to_object(read.flags, s);
        if (type == TYPE_POINT) s.graph_type = read.flags & TI92_THICK ? 2 : 1;
        if (type != TYPE_NUMBER && type != TYPE_EQUATION) return;
        s.nbre_decimales = read.decimals < 0 ? -read.decimals | 0x80 : read.decimals;
        const int family = read.unit & 7;
        s.unite = make_unit(family, family == UNIT_LENGTH || family == UNIT_AREA ? unite_TI92
                                    : family == UNIT_ANGLE                       ? angle_TI92
                                                                                 : 0);
        s.contraint = read.unit >> 7;
    }

    object_settings read_look_in_macro(int type) {
        object_settings s;
        const bool drawn = type <= TYPE_LOCUS;
        s.Color = drawn ? search_default_object_settings(type, nullptr).settings.Color : NOIR;
        if (type >= TYPE_TEXT) s.Color = BLANC;  // of its frame
        s.FillColor = BLANC;
        apply_setting_to_object(TI92_string_to_settings(), type, s);
        return s;
    }

    int kind_of_axes(unsigned char flags) const {
        return flags & TI92_CARTESIAN ? 0 : angle_TI92 == DEGREES ? 3 : 1;
    }

    // ---- figures

    void read_options() {
        const unsigned options = read_count();
        unite_TI92 = std::max(int(options >> 10 & 3) - 1, 0);
        angle_TI92 = options & 0x1000 ? RADIANS : DEGREES;
        // The usual unit of angles stays: rotations of all open figures depend on it.
        defaults.def_sett[SETT_LENGTH].settings.unite = make_unit(UNIT_LENGTH, unite_TI92);
        defaults.def_sett[SETT_AREA].settings.unite = make_unit(UNIT_AREA, unite_TI92);
        in.take(2 * read_count());
    }

    bool read_axes() {
        read_options();
        const double scale = screen.PixelPerCm / TI92_PER_CM;
        const valeur place{lit_entier() * scale, lit_entier() * scale};
        const unsigned char origin_flags = in.byte();
        const valeur x{read_length(), read_length()}, y{read_length(), read_length()};
        const unsigned char axes_flags = in.byte(), grid_flags = in.byte();
        if (in.failed) return false;

        object *origin = build.info->first, *axes = origin->next;
        origin->values[0] = place;
        apply_flag_to_object(origin_flags, origin->settings);
        axes->values = {place, x, y};
        apply_flag_to_object(axes_flags, axes->settings);
        axes->math_info.typeunite(kind_of_axes(axes_flags));
        const_obj(axes);
        foreign_record grid(&classe_grid, {axes});
        grid.look = [=](object_settings& s) { apply_flag_to_object(grid_flags, s); };
        return build_record(grid);
    }

    construct_class* applied_macro(const std::string& name) const {
        if (const auto found = macros.find(name); found != macros.end()) return found->second;
        for (int n = 0; n < int(std::size(predefmacro)); n++)
            if (!name.empty() && predefmacro[n]->code == name) {
                AddPreDefMacro(n, false);
                return predefmacro[n];
            }
        return applied_class(name);
    }

    bool TI92_read_init_macro_appl() {
        dispos_finaux_non_sauve_macro_courante();
        construct_class* macro = applied_macro(read_text());
        dyn_array_object initial;
        for (unsigned count = read_count(); count > 0 && !in.failed; count--)
            initial.push_back({listed_object(read_count()), in.big<std::uint16_t>()});
        return !in.failed && macro && apply_macro(macro, initial);
    }

    bool TI92_string_to_object() {
        foreign_record r;
        if (in.take_string("Nob")) {
            std::string name = read_text();
            r.texts = {TI92_read_text_pos()};
            r.texts[0].text = std::move(name);
        }
        std::uint32_t which = 0;
        unsigned parent_count = 0;
        if (in.take_string("MaR")) {
            if (!claim(r, lit_entier())) return false;
            if (r.construction == &classe_locus) which = in.big<std::uint32_t>();
        } else {
            dispos_finaux_non_sauve_macro_courante();
            r.construction = TI92_search_corresponding_class(in.string());
            which = in.big<std::uint32_t>();
            parent_count = read_count();
            if (!r.construction) return false;
        }
        const int value_count = lit_entier();
        const TI92_object_settings settings = TI92_string_to_settings();
        std::vector<object*> listed;
        while (listed.size() < parent_count && !in.failed)
            listed.push_back(listed_object(read_count()));
        if (!take_old_parents(r, listed, which, std::min(value_count, MOST_SAMPLES))) return false;
        read_values(r, value_count);
        if (!read_texts(r, value_count) || in.failed) return false;
        give_look(r, settings);
        return build_record(r);
    }

    void read_values(foreign_record& r, int count) {
        const value_masks masks = TI92_value_save(r.construction, r.method);
        for (int i = 0; i < count && i < int(masks.size()); i++) {
            if (masks[i] & 1) r.values[i].h = read_length();
            if (masks[i] & 2) r.values[i].v = read_length();
            if (masks[i] & 4) r.values[i].info.rayon = read_length();
        }
        if (r.construction == &classe_point_polyreg && r.method == POLYREG_CARRIER && count)
            lit_double(in);  // the angle between two vertices, which follows from their number
    }

    bool read_texts(foreign_record& r, int value_count) {
        const construct_class* c = r.construction;
        const int type = c->type->number;
        if (is_text_type(type)) r.texts = {styled({})};
        if (value_count && position_save(c)) {
            const int h = lit_entier(), v = lit_entier();
            r.place_text(h, v);
            r.values[0].info.rayon = lit_double(in);
            const unsigned char options = in.byte();
            r.attached = options & 0x0F;
            r.stuck = options & 0xF0;
        }
        if (type == TYPE_PROPERTY) {
            r.texts.resize(2);
            for (TErec& answer : r.texts) {
                answer = TI92_read_text_pos();
                answer.text = read_text();
            }
        }
        if (c != &classe_text && c != &classe_nombre && c != &classe_calculate) return true;
        TErec& text = r.texts[0] = TI92_read_text_pos();
        r.place_text(text.pos.h, text.pos.v);
        if (c == &classe_text) return read_words(r);
        if (r.claimed) {
            text.text = r.obj->text()->text;
        } else if (c == &classe_calculate) {
            r.formula = spell_pi(read_text());
        } else {
            _remove_gremlins(text.text = read_text());
            nombre_fromUS2Lang(text.text);
        }
        return true;
    }

    // A macro may have put fewer numbers into its text than the user has.
    bool read_words(foreign_record& r) {
        std::string& words = r.texts[0].text;
        std::vector<insert_object> included;
        for (char c : read_text())
            if (c != OLD_MARK)
                words += c;
            else if (included.size() < r.shown.size())
                words += mark_object_str(new_insert_object(r.shown[included.size()], included));
            else if (!r.claimed)
                return false;
        words = coordsep_fromUS2Lang(words, included);
        return true;
    }

    void give_look(foreign_record& r, TI92_object_settings settings) const {
        if (r.construction == &classe_axe) r.info.typeunite(kind_of_axes(settings.flags));
        if (r.construction == &classe_equation && r.method == OF_A_CURVE) {
            const int form = is_type(r.parents[0], TYPE_LINE)     ? 1
                             : is_type(r.parents[0], TYPE_CIRCLE) ? 2
                                                                  : 0;
            r.info.format(defaults.def_sett[SETT_EQUATION].math_info.format() & form);
        }
        r.look = [this, &r, settings](object_settings& s) {
            apply_setting_to_object(settings, type_of(r.obj), s);
            if (r.construction == &classe_nombre) s.unite = unit_shown(r.texts[0].text, s.unite);
        };
    }

    // ---- macros

    bool read_method(construct_class& macro) {
        const auto method = new_macro_method();
        macro_def& definition = *method->definition;
        const int initial = lit_entier(), steps = lit_entier();
        lit_entier();  // finals, which the steps tell too
        definition.first_final = static_cast<short>(lit_entier());
        if (initial > MOST_INITIAL_OBJECTS) return false;
        for (int i = 0; i < initial; i++) {
            const int type = type_of_TI_92_type(read_count()), along = read_count();
            if (!type || along > MOST_ALONG) return false;
            add_initial_object(*method, type, along, read_look_in_macro(usual_type(type)));
        }
        for (int i = 0; i < steps; i++)
            if (!read_step(*method)) return false;
        if (in.failed || initial < 1 || definition.first_final < 0 ||
            definition.first_final >= steps || !definition.objects[definition.first_final].final)
            return false;
        ajoute_methode(&macro, method);
        return true;
    }

    bool read_step(construct_method& method) {
        macro_object step;
        step.construction = TI92_search_corresponding_class(in.string());
        step.method = static_cast<short>(lit_entier());
        step.final = lit_entier() != 0;
        const auto which = in.big<std::uint32_t>();
        const unsigned parents = read_count();
        step.nb_values = in.big<std::uint16_t>();
        if (has_angle(step)) step.value = lit_double(in);
        while (step.parents.size() < parents && !in.failed) step.parents.push_back(read_count());
        if (step.construction == &classe_ptint || step.construction == &classe_ptsur)
            step.method = 0;  // they are numbered otherwise there
        if (!fits_as_next_step(method, step)) return false;
        if (step.construction == &classe_ptsur)
            step.method = method_for_carrier(context_of(method, step, true).parent_types[0]);
        if (step.final)
            method.definition->settings.push_back(
                read_look_in_macro(step.construction->type->number));
        if (step.construction == &classe_calculate)
            _remove_gremlins(step.formule_str = spell_pi(read_text()));
        translate_old_step(method, step, which);
        if (!settle_value_count(method, step)) return false;
        method.definition->objects.push_back(std::move(step));
        return !in.failed;
    }

    static short method_for_carrier(int type) {
        const auto& methods = classe_ptsur.methods;
        const auto found = std::ranges::find_if(
            methods, [=](const auto& method) { return std::ranges::count(method->types, type); });
        return found == methods.end() ? 0 : static_cast<short>(found - methods.begin());
    }

    byte_cursor in;
    int unite_TI92 = 1, angle_TI92 = DEGREES;        // places in their families
    std::map<std::string, construct_class*> macros;  // of this file, by its names for them
};

}  // namespace

bool TI92_read_figure_fromStr(std::string_view bytes) {
    return variable_reader(bytes).read_figure();
}

bool TI92_read_macro_fromStr(std::string_view bytes) {
    return variable_reader(bytes).read_macro();
}

}  // namespace tirva
