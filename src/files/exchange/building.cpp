#include "files/exchange/building.h"

#include "base/lists.h"
#include "base/numbers.h"
#include "base/strings.h"
#include "base/utf8.h"
#include "conics/loci.h"
#include "editing/identity.h"
#include "editing/intersection_sets.h"
#include "figure/file_codes.h"
#include "figure/labels.h"
#include "figure/macro.h"
#include "figure/object_type.h"
#include "figure/reading.h"
#include "figure/registry.h"
#include "figure/store.h"
#include "files/exchange/which_numbers.h"
#include "files/macro_files.h"
#include "files/object_reader.h"
#include "files/object_writer.h"
#include "macros/definition.h"
#include "measures/formulas.h"
#include "measures/state.h"
#include "texts/active_text.h"
#include "texts/codes.h"
#include "texts/locale.h"
#include "texts/naming.h"
#include "texts/records.h"

#include <algorithm>
#include <utility>

namespace tirva {

namespace {

bool from_calculator() {
    return reading.file_OS == OS_TI92 || reading.file_OS == OS_TI83;
}

bool is_number(const object* obj) {
    return is_type(obj, TYPE_NUMBER);
}

// What choose_method takes on trust.
bool kinds_fit(const record& r) {
    const construct_class* c = r.construction;
    const std::vector<object*>& parents = r.parents;
    if (c == &classe_calculate) return std::ranges::all_of(parents, is_number);
    if (c == &classe_length && parents.size() == 3) return is_polygon(type_of(parents[2]));
    if (c == &classe_locus)
        return is_type(parents[0], TYPE_POINT) && type_of(parents[1]) <= TYPE_LOCUS &&
               !is_type(parents[1], TYPE_AXES, TYPE_GRID);
    if (c == &classe_tabulate) return parents.size() % 2 == 0;
    return c != &classe_intersection && c != &classe_calculate_2 &&
           (!is_polygon(c->type->number) || parents.size() >= 3);
}

void give_values(const foreign_record& r) {
    const value_masks masks = value_save(r.obj);
    for (std::size_t i = 0; i < masks.size() && i < r.obj->values.size(); i++) {
        valeur& value = r.obj->values[i];
        if (masks[i] & 1) value.h = r.values[i].h;
        if (masks[i] & 2) value.v = r.values[i].v;
        if (masks[i] & 4) value.info.rayon = r.values[i].info.rayon;
    }
}

void give_text(TErec& own, TErec given) {
    if (!given.size.width) given.size = own.size;
    if (!given.style.size) given.style = own.style;
    given.flags |= own.flags;
    given.align = own.align;
    given.style_origin = own.style_origin;
    given.style_platform = own.style_origin == STYLE_RUNS ? FRAME_FITS_HEIGHT : own.style_platform;
    own = std::move(given);
}

void give_texts(foreign_record& r) {
    object* obj = r.obj;
    if (!obj->text()) add_text_to_obj(obj);
    for (std::size_t i = 0; i < r.texts.size() && i < obj->texts.size(); i++)
        give_text(obj->texts[i], std::move(r.texts[i]));
    TErec* text = obj->text();
    if (r.placed) text->pos = {to_pixel(r.values[0].h), to_pixel(r.values[0].v)};
    if (is_type(obj, TYPE_EQUATION)) text->text = " ";  // it is written when it is computed
    if (!is_type(obj, TYPE_TEXT)) return;
    for (object* number : r.shown) {
        new_insert_object(number, obj->included);
        if (number->display_flags & DISPLAY_HAS_TEXT) text->flags |= TE_KEEP_FRAME;
    }
    if (!obj->parents.empty()) text->flags |= TE_KEEP_FRAME;
}

void give_formula(const foreign_record& r) {
    std::string formula = r.formula;
    _remove_gremlins(formula);
    formula_fromUS2Lang(formula);
    if (compile_formula(r.obj, formula) == FORMULA_GOOD && from_calculator())
        r.obj->settings.unite = calc.unite_formule;
}

// What follows from the parents, whatever the record says.
void settle_alternative(foreign_record& r) {
    const object* obj = r.obj;
    if (r.construction == &classe_ptint && r.settles_number) {
        correct_bug_third_object(r.obj, r.common_point);
        check_valide_inter_index(r.obj);
        r.info = obj->math_info;
    } else if (r.construction == &classe_locus && !can_be_an_envelop(obj)) {
        r.info.lkpt(0);
        r.info.envelop(0);
    } else if (r.construction == &classe_equation ||
               (r.construction == &classe_grid && from_calculator())) {
        r.info.typeunite(obj->parents.back()->math_info.typeunite());
    } else if (r.construction == &classe_ptsur && is_type(obj->parents[0], TYPE_AXES)) {
        r.info.index(r.info.index() == 1 ? 1 : 2);
    }
}

// Older programs drew a locus of curves as so many curves, or as the envelope of lines.
void settle_samples(const object* traced, std::uint32_t& which, int& samples) {
    const bool line = is_type(traced, TYPE_LINE), point = is_type(traced, TYPE_POINT);
    if (!line && !point) which &= WHICH_ENVELOPE - 1;
    if (line && which & (WHICH_LINKED | WHICH_ENVELOPE) && samples > 30) samples = 20;
    if (!point && !(line && which & WHICH_ENVELOPE)) samples /= 2;
}

// Those formats keep the numbers that a text shows among its parents.
void show_number_parents(const construct_method& method, macro_object& step) {
    std::vector<std::uint32_t> parents;
    for (std::size_t i = 0; i < step.parents.size(); i++) {
        if (parent_type_macro_object(method, step, i) != TYPE_NUMBER) {
            parents.push_back(step.parents[i]);
            continue;
        }
        step.included.push_back(step.parents[i]);
        step.text += mark_object_str(int(step.included.size()));
    }
    step.parents = std::move(parents);
}

}  // namespace

void foreign_record::place_text(int h, int v) {
    placed = true;
    values[0].h = h;
    values[0].v = v;
}

bool claim(foreign_record& r, int final_number) {
    r.claimed = true;
    r.obj = claim_result(final_number);
    if (!r.obj) return false;
    r.construction = r.obj->construction;
    r.method = r.obj->method;
    r.parents = r.obj->parents;
    r.info = r.obj->math_info;
    for (const insert_object& shown : r.obj->included) r.shown.push_back(shown.object);
    return true;
}

bool check_parents(foreign_record& r) {
    return r.construction && !contains(r.parents, nullptr) && choose_method(r) && kinds_fit(r);
}

object* build_record(foreign_record& r) {
    record_scope scope;
    if (!r.claimed) {
        if (!check_parents(r) || !sides_are_possible(r.construction, r.method, r.info))
            return nullptr;
        build.val_default = r.values;
        const auto of_tool = std::exchange(defaults.current_settings, nullptr);  // not meant for it
        r.obj = construct(r);
        defaults.current_settings = of_tool;
        if (!r.obj) return nullptr;
        settle_alternative(r);
    }
    build.val_default = r.values;
    if (!r.number) r.number = r.obj->index;
    r.settings.settings = r.obj->settings;
    if (r.look) r.look(r.settings.settings);
    if (r.claimed) give_values(r);
    apply(r);
    // Calculators keep the direction of a transferred length, not the place that it leads to.
    if (from_calculator() && r.construction == &classe_compas3 && r.obj->values.size() > 1)
        r.obj->values[1] = r.values[1];
    if (of_text_type(r.obj)) give_texts(r);
    if (r.construction == &classe_calculate && !r.claimed) give_formula(r);
    compute_read_object(r);
    if (!of_text_type(r.obj) && !r.texts.empty()) give_name(r.obj, std::move(r.texts[0]));
    r.obj->flags = (r.obj->flags & ~FLAG_ON_THE_FLY) | FLAG_READ;
    return r.obj;
}

void give_name(object* obj, TErec name) {
    if (name.text.empty()) return;
    record_scope scope;  // it stays where the file has it
    const auto place = name.pos;
    add_text_to_obj(obj);
    give_text(*obj->text(), std::move(name));
    obj->text()->style_platform = FRAME_FITS;
    FormatNameRect(obj);
    obj->text()->pos = place;
    attach_name_to_object(obj, true);
}

foreign_record text_of_measures(std::vector<object*> measures, TErec words) {
    foreign_record r(&classe_text, measures[0]->parents);
    if (measures[0]->construction == &classe_equation) r.parents.pop_back();  // the axes
    std::erase_if(r.parents, is_number);
    r.place_text(words.pos.h, words.pos.v);
    r.attached = true;
    r.shown = std::move(measures);
    r.texts = {std::move(words)};
    return r;
}

bool take_old_parents(foreign_record& r, const std::vector<object*>& listed, std::uint32_t which,
                      int samples) {
    if (!r.claimed) {
        for (object* obj : listed)
            (r.construction == &classe_text && is_number(obj) ? r.shown : r.parents).push_back(obj);
        r.settles_number = true;
        if (r.construction == &classe_ptint && listed.size() == 3) {
            r.common_point = listed[2];
            r.parents.pop_back();
            if (!is_type(r.common_point, TYPE_POINT)) return false;
        }
        if (!check_parents(r)) return false;
        if (r.construction == &classe_locus) settle_samples(r.parents[1], which, samples);
    } else if (r.construction != &classe_locus) {
        return true;
    }
    which_context context{r.construction, r.method, {}, reading.file_OS == OS_TI92};
    for (std::size_t i = 0; i < 2 && i < r.parents.size(); i++)
        context.parent_types[i] = type_of(r.parents[i]);
    r.info = update_math_info(which, context, samples);
    return true;
}

void translate_old_step(const construct_method& method, macro_object& step, std::uint32_t which) {
    step.math_info = update_math_info(which, context_of(method, step, reading.file_OS == OS_TI92),
                                      step.nb_values);
    if (step.construction == &classe_text) show_number_parents(method, step);
}

std::shared_ptr<construct_method> new_macro_method() {
    auto method = std::make_shared<construct_method>();
    method->identical = identstd;
    method->definition = std::make_shared<macro_def>();
    method->definition->file_version = static_cast<unsigned char>(reading.file_version);
    return method;
}

void add_initial_object(construct_method& method, int type, int along,
                        const object_settings& look) {
    method.types.push_back(static_cast<unsigned short>(type == TYPE_SEGMENT ? PARENT_SIDE : type));
    method.definition->nb_suppl.push_back(static_cast<short>(along));
    method.definition->settings.push_back(look);
}

bool fits_as_next_step(const construct_method& method, const macro_object& step) {
    const std::size_t places =
        initial_places(*method.definition) + method.definition->objects.size();
    return step.construction && !step.construction->short_name.empty() && has_method(step) &&
           std::ranges::all_of(step.parents,
                               [=](std::uint32_t place) { return place > 0 && place <= places; });
}

std::shared_ptr<construct_class> new_named_macro(std::string name, std::string result_name) {
    _remove_gremlins(name);
    _remove_gremlins(result_name);
    name.erase(0, name.find_first_not_of(' '));
    std::ranges::replace(result_name, ',', ' ');
    for (std::string_view word : {"Password:", "Figure description:", "Mth:", "***"})
        if (name.empty() || name.starts_with(word)) return nullptr;
    auto macro = new_macro();
    macro->name = macro->name_us = std::move(name);
    macro->short_name = std::move(result_name);
    macro->help_text = NoHelpMacrostr;
    macro->icon = default_macro_icon();
    return macro;
}

}  // namespace tirva
