#include "files/exchange/writing.h"

#include "base/interface_text.h"
#include "base/lists.h"
#include "base/numbers.h"
#include "base/strings.h"
#include "base/utf8.h"
#include "editing/copies.h"
#include "editing/description.h"
#include "editing/intersection_sets.h"
#include "figure/default_settings.h"
#include "figure/geometry.h"
#include "figure/labels.h"
#include "figure/macro.h"
#include "figure/object_type.h"
#include "figure/registry.h"
#include "figure/state.h"
#include "measures/formulas.h"
#include "platform/alerts.h"
#include "texts/locale.h"
#include "texts/records.h"

#include <algorithm>
#include <unordered_set>

namespace tirva {

namespace {

constexpr std::size_t MOST_LISTED = 10;

std::string list_of(const std::vector<const object*>& objects) {
    std::string list = "\n";
    for (std::size_t i = 0; i < objects.size() && i < MOST_LISTED; i++) {
        list += "\n\t\t";
        if (has_name(objects[i])) list += objects[i]->text()->text + " => ";
        list += type_construction_str(objects[i]);
    }
    return objects.size() > MOST_LISTED ? list + "\n\t\t[...]" : list;
}

int old_value_count(const construct_class* c, int method, math_info info, std::size_t count) {
    if (c == &classe_ptsur) return 3;
    if (c == &classe_point_polyreg) return method == POLYREG_CARRIER ? info.nbsides() + 2 : 0;
    return c == &classe_locus ? 50 : has_sides(c->type->number) ? 0 : int(count);
}

// A macro's text comes back with the numbers that the macro puts into it, and no others.
bool comes_back_in(const object* text, const object* number) {
    const auto& application = text->macro_application;
    return is_type(number, TYPE_NUMBER) &&
           (!application || number->macro_application == application ||
            contains(application->initial_objects, number));
}

}  // namespace

kept_objects objects_to_write(const std::function<bool(const object*)>& takes, bool whole_macros) {
    kept_objects kept;
    std::unordered_set<const object*> written;
    const auto is_written = [&](const object* obj) { return written.contains(obj); };
    const auto is_there = [&](const insert_object& shown) {
        return !is_type(shown.object, TYPE_NUMBER) || is_written(shown.object);
    };
    const infomacro* lost = nullptr;
    for (const object* obj : objects_in_order()) {
        const infomacro* application = whole_macros ? obj->macro_application.get() : nullptr;
        if (application && application == lost) continue;
        if (std::ranges::all_of(obj->parents, is_written) &&
            std::ranges::all_of(obj->included, is_there) &&
            (!application || std::ranges::all_of(application->initial_objects, is_written))) {
            if (takes(obj)) {
                kept.objects.push_back(obj);
                written.insert(obj);
                continue;
            }
            kept.refused.push_back(obj);
        } else if (kept.refused.empty()) {  // it lacks a parent, or waits for itself
            kept.refused.push_back(obj);
        }
        if (!application) continue;
        lost = application;
        for (; !kept.objects.empty() && kept.objects.back()->macro_application.get() == lost;
             kept.objects.pop_back())
            written.erase(kept.objects.back());
    }
    return kept;
}

bool user_accepts_losses(const kept_objects& kept, bool looks) {
    if (!kept.refused.empty())
        return CautionAlert(ALERT_OK_NO, supprobjectti92str + list_of(kept.refused)) == ANSWER_OK;
    const auto loses_look = [](const object* obj) {
        return obj->image || obj->param_color || obj->param_fillcolor;
    };
    return !looks || std::ranges::none_of(kept.objects, loses_look) ||
           CautionAlert(ALERT_OK_NO, looks_are_lost_str) == ANSWER_OK;
}

const object* built_in_axes() {
    const object *origin = build.info->first, *axes = origin ? origin->next : nullptr;
    return axes && origin->construction == &classe_point && axes->construction == &classe_axe &&
                   axes->method == FROM_ONE_POINT && !origin->macro_application &&
                   !axes->macro_application
               ? axes
               : nullptr;
}

std::string encoded(std::string_view text, unsigned char (*code_of)(char32_t)) {
    std::string out;
    for (std::size_t i = 0; i < text.size(); i += _mbclen(text, i)) {
        const char32_t c = character_at(text, i);
        if (c >= 1 && c < '\t')
            out += encoded(replaceExponents(text.substr(i, 1)), code_of);
        else
            out += code_of(c) ? char(code_of(c)) : '?';
    }
    return out;
}

unsigned char windows_code(char32_t c) {
    constexpr std::u32string_view from_128 = U"€?‚ƒ„…†‡ˆ‰Š‹Œ?Ž??‘’“”•–—˜™š›œ?žŸ";
    if (c < 128 || (c >= 160 && c < 256)) return static_cast<unsigned char>(c);
    const std::size_t place = from_128.find(c);
    return place == from_128.npos ? 0 : static_cast<unsigned char>(128 + place);
}

text_desc to_text_tirvaZev(const object* text) {
    text_desc desc{{}, {""}};
    for (const object* parent : text->parents)  // a number would be taken for one that is shown
        if (!is_type(parent, TYPE_NUMBER)) desc.objects.push_back(parent);
    const std::string words =
        text->text() ? coordsep_fromLang2US(text->text()->text, text->included) : "";
    for (std::size_t i = 0; i < words.size();) {
        int length = 0;
        const insert_object* shown =
            is_insert_object(std::string_view(words).substr(i), text->included, length);
        if (!shown) {
            desc.pieces.back() += words[i++];
            continue;
        }
        i += length;
        if (!comes_back_in(text, shown->object)) continue;
        desc.objects.push_back(shown->object);
        desc.pieces.emplace_back();
    }
    return desc;
}

std::vector<const object*> parents_tirvaZev(const object* obj) {
    if (is_type(obj, TYPE_TEXT)) return to_text_tirvaZev(obj).objects;
    if (is_type(obj, TYPE_LOCUS)) return {obj->parents.front(), obj->parents.back()};
    if (obj->construction != &classe_ptint) return {obj->parents.begin(), obj->parents.end()};
    const object* set = obj->parents[0];
    std::vector<const object*> parents(set->parents.begin(), set->parents.end());
    if (is_type(parents[1], TYPE_CIRCLE, TYPE_ARC) && has_pt_commun(set))
        parents.push_back(has_pt_commun(set));
    return parents;
}

std::vector<std::uint32_t> parents_tirvaZev(const macro_object& step) {
    std::vector<std::uint32_t> places = step.parents;
    if (step.construction == &classe_text)
        places.insert(places.end(), step.included.begin(), step.included.end());
    return places;
}

int NbValeur_tirvaZev(const object* obj) {
    if (is_type(obj, TYPE_TABLE)) return obj->text() ? int(obj->text()->rows.size()) : 0;
    return old_value_count(obj->construction, obj->method, obj->math_info, obj->values.size());
}

int NbValeur_tirvaZev(const macro_object& step) {
    return old_value_count(step.construction, step.method, step.math_info, step.nb_values);
}

std::string number_or_formula(const object* obj) {
    std::string text = obj->formule_str;
    if (obj->construction == &classe_calculate)
        Conform(text);
    else if (obj->text())
        nombre_fromLang2US(text = obj->text()->text);
    return text.empty() ? "0" : text;
}

TMPOINT text_place(const object* obj) {
    if (const TErec* text = obj->text()) return {text->pos.h, text->pos.v};
    return {to_pixel(value_of(obj).h), to_pixel(value_of(obj).v)};
}

object_settings look_at(const macro_def& macro, std::size_t place, const construct_class* made) {
    if (place < macro.settings.size() && !is_default_settings(macro.settings[place]))
        return macro.settings[place];
    object_settings usual =
        search_default_object_settings(made ? made->type->number : +TYPE_NUMBER, made).settings;
    do_default_settings(usual);
    return usual;
}

bool has_name(const object* obj) {
    return obj->text() && !obj->text()->text.empty() && !of_text_type(obj);
}

bool is_attached(const object* obj) {
    return obj->display_flags & DISPLAY_IN_TEXT ||
           (is_type(obj, TYPE_TEXT) && obj->display_flags & DISPLAY_ATTACHED);
}

int side_given(const infomacro& application, std::size_t place) {
    return is_polygon(type_of(application.initial_objects[place])) ? application.parts[place] : 0;
}

void number_objects(const std::vector<const object*>& objects, std::uint32_t first,
                    record_numbers& numbers) {
    for (const object* obj : objects)
        if (obj->construction != &classe_intersection && numbers.try_emplace(obj, first).second)
            first++;
}

std::vector<used_macro> used_macros(const std::vector<const object*>& objects,
                                    std::string (*encode)(std::string_view),
                                    std::vector<std::string> taken) {
    std::unordered_set<const construct_class*> used;
    for (const object* obj : objects)
        if (obj->macro_application) used.insert(obj->macro_application->macro.get());
    std::vector<used_macro> macros;
    for (const auto& macro : build.Tclasse) {
        if (!is_a_macro(macro.get()) || !used.contains(macro.get())) continue;
        std::string name = encode(macro->name);
        for (int n = 1; contains(taken, name); n++)
            name = encode(macro->name) + " #" + std::to_string(n);
        macros.push_back({macro.get(), taken.emplace_back(name)});
    }
    return macros;
}

}  // namespace tirva
