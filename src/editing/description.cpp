#include "editing/description.h"

#include "base/interface_text.h"
#include "base/lists.h"
#include "base/palette.h"
#include "base/screen.h"
#include "base/strings.h"
#include "base/utf8.h"
#include "figure/codes.h"
#include "figure/object_type.h"
#include "figure/registry.h"
#include "figure/state.h"
#include "platform/application.h"
#include "texts/naming.h"
#include "texts/records.h"

#include <algorithm>
#include <unordered_map>
#include <unordered_set>

namespace tirva {
namespace {

// A long value that a text shows a thousand times would make a cell of any length.
constexpr std::size_t LONGEST_CELL = 30'000;  // bytes

// The classes whose name says more than the kind of the object.
const construct_class* const telling_classes[] = {
    &classe_point_polyreg,   &classe_ptsur,       &classe_intersection, &classe_ptint,
    &classe_polyreg,         &classe_milieu,      &classe_mediatrice,   &classe_parallele,
    &classe_perpendiculaire, &classe_bissectrice, &classe_compas3,      &classe_translation,
    &classe_symetriquedr,    &classe_symetrique,  &classe_rotation,     &classe_dilatation,
    &classe_inverse,         &classe_length,      &classe_aire,         &classe_pente,
    &classe_angleMes,        &classe_equation,    &classe_alignement,   &classe_parallelism,
    &classe_perpendism,      &classe_equidistant, &classe_membership,   &classe_calculate,
    &classe_calculate_2,     &classe_formule};

const construct_class* macro_of(const object* obj) {
    return obj->macro_application ? obj->macro_application->macro.get() : nullptr;
}

bool shows_steps_of(const object* obj, const description_options& options) {
    return options.intermediate_objects && steps_are_open(obj) && !is_predef_macro(macro_of(obj));
}

// Which objects have a line.

// Numbers that texts show, and whether each of those texts stands for the number.
using shown_numbers = std::unordered_map<const object*, bool>;

shown_numbers numbers_in_texts() {
    shown_numbers numbers;
    for (const object* text = build.info->first; text; text = text->next) {
        if (text->included.empty()) continue;
        const bool alone = has_unic_included_number(text);
        for (const insert_object& shown : text->included)
            if (is_type(shown.object, TYPE_NUMBER))
                numbers.try_emplace(shown.object, true).first->second &= alone;
    }
    return numbers;
}

bool has_desc_to_display(const object* obj, const description_options& options,
                         const shown_numbers& numbers) {
    if (obj->construction == &classe_intersection) return false;
    if (obj->flags & (FLAG_UNDEFINED | FLAG_ON_THE_FLY)) return false;
    if (auto number = numbers.find(obj); number != numbers.end() && number->second) return false;
    if (!obj->final_number) return shows_steps_of(obj, options);
    return obj->settings.visible || options.hidden_objects;
}

// Colours.

// What an object is built from, as the user sees it.
std::unordered_set<const object*> sources_of(const object* obj) {
    if (!obj) return {};
    const object* first = obj->parents.empty() ? nullptr : obj->parents.front();
    const bool halves =
        obj->construction == &classe_milieu || obj->construction == &classe_mediatrice;
    if (halves && first && is_polygon(first->type->number) && !first->parents.empty()) {
        const auto& vertices = first->parents;
        const auto side = std::size_t(obj->math_info.index());
        return {vertices[side % vertices.size()], vertices[(side + 1) % vertices.size()]};
    }
    const auto named = named_parents(obj);
    std::unordered_set<const object*> sources(named.begin(), named.end());
    sources.insert(obj->parents.begin(), obj->parents.end());
    for (const insert_object& shown : obj->included) sources.insert(shown.object);
    return sources;
}

const object* only_selected() {
    const dyn_array_object& selection = build.info->own_selection;
    return build.info->selection == &selection && selection.size() == 1 ? selection[0].obj
                                                                        : nullptr;
}

// Words.

// "This point": the words after the article, with a capital.
std::string type_object_string(std::string text) {
    if (const auto blank = text.find(' '); blank + 1 < text.size()) text.erase(0, blank + 1);
    const bool accent = text.starts_with('\xC3');  // the letter is in the byte behind
    char& letter = text[accent];
    if (accent ? static_cast<unsigned char>(letter) >= 0xA0 : letter >= 'a' && letter <= 'z')
        letter -= 'a' - 'A';
    return text;
}

std::string construction_name(const object* obj, const description_options& options) {
    if (macro_of(obj) && !shows_steps_of(obj, options)) return macro_of(obj)->name;
    if (obj->construction == &classe_ptint) return classe_intersection.name;
    if (const object* number = has_unic_included_number(obj)) return number->construction->name;
    const bool telling = contains(telling_classes, obj->construction);
    return telling ? obj->construction->name : std::string();
}

std::string_view text_of(const object* obj) {
    return obj && obj->text() ? std::string_view(obj->text()->text) : std::string_view();
}

// With the values in the place of their marks.
std::string shown_text(const object* obj) {
    std::string shown;
    for (std::string_view rest = text_of(obj); !rest.empty() && shown.size() < LONGEST_CELL;) {
        int length = 0;
        if (const insert_object* mark = is_insert_object(rest, obj->included, length)) {
            shown += text_of(mark->object);
        } else {
            length = std::max(my_mbclen(rest), 1);
            // In an equation a tab is the code of an exponent.
            const bool blank = rest[0] == '\r' || (rest[0] == '\t' && !is_type(obj, TYPE_EQUATION));
            shown += blank ? " " : rest.substr(0, std::size_t(length));
        }
        rest.remove_prefix(std::size_t(length));
    }
    return shown;
}

// With the blank that some languages have before it.
std::string colon() {
    const std::size_t word = Resultstr.find_last_not_of(": \xC2\xA0") + 1;
    return word ? Resultstr.substr(word) + " " : ": ";
}

std::string names_of(const std::vector<object*>& parents) {
    std::string names;
    for (const object* parent : parents) {
        if (names.size() >= LONGEST_CELL) break;
        const std::string name = parent ? readable(parent, shown_text(parent)) : "";
        names += (names.empty() ? colon() : between_names()) + (name.empty() ? "_" : name);
    }
    return names;
}

}  // namespace

std::string readable(const object* obj, const std::string& text) {
    static constexpr const char* raised[] = {"⁰", "¹", "²", "³", "⁴", "⁵", "⁶", "⁷", "⁸", "⁹"};
    const bool one_digit = is_type(obj, TYPE_FORMULA);
    const std::string plain = replaceExponents(text);
    std::string line;
    for (std::size_t i = 0; i < plain.size(); ++i) {
        std::size_t end = i + 1;
        std::string power;
        if (plain[i] == '\\' && i > 0)  // one at the beginning has nothing to stand on
            for (; end < plain.size() && is_digit(plain[end]) && !(one_digit && end > i + 1); ++end)
                power += raised[plain[end] - '0'];
        // Letters are raised, too, but there are no signs for all of them.
        const bool whole =
            one_digit || end == plain.size() || plain[end] == ' ' || plain[end] == '\\';
        if (power.empty() || !whole) {
            line += plain[i];
        } else {
            line += power;
            i = end - 1;
        }
    }
    _remove_gremlins(line);
    return line;
}

std::string between_names() {
    return {lang.sep_coord, ' '};
}

object* has_unic_included_number(const object* text) {
    object* number = nullptr;
    for (const insert_object& shown : text->included)
        if (!number && is_type(shown.object, TYPE_NUMBER)) number = shown.object;
    if (!number) return nullptr;
    const bool coordinate = number->construction == &classe_equation;
    for (const insert_object& shown : text->included)
        if (shown.object != number &&
            !(coordinate && shown.object && shown.object->construction == &classe_equation &&
              shown.object->parents[0] == number->parents[0]))
            return nullptr;
    return number;
}

std::vector<object*> named_parents(const object* obj) {
    if (const object* number = has_unic_included_number(obj)) obj = number;
    // Of the tools that are macros nobody sees the steps.
    if (is_predef_macro(macro_of(obj))) return obj->macro_application->initial_objects;
    const auto& parents = obj->parents;
    if (parents.empty()) return {};
    if (obj->construction == &classe_ptint && parents.front()) return parents.front()->parents;
    if (obj->type->number == TYPE_LOCUS) return {parents.front(), parents.back()};
    if (obj->type->number != TYPE_TABLE) return parents;
    std::vector<object*> heads;  // of its columns; the measures follow them
    for (std::size_t i = 0; i < parents.size(); i += 2) heads.push_back(parents[i]);
    return heads;
}

std::string type_construction_str(const object* obj, const description_options& options) {
    const std::string kind = type_object_string(obj->type->type_text);
    const std::string construction = construction_name(obj, options);
    const bool same = std::ranges::equal(construction, kind, {}, small_letter, small_letter);
    return construction.empty() || same ? kind : kind + " (" + construction + ")";
}

textual_object prepare_textual_object(const object* obj, const description_options& options) {
    return {readable(obj, shown_text(obj)),
            readable(nullptr, type_construction_str(obj, options)) + names_of(named_parents(obj))};
}

figure_description describe_figure(const description_options& options) {
    figure_description description;
    if (!build.info) return description;
    const shown_numbers numbers = numbers_in_texts();
    const object* selected = only_selected();
    const auto sources = sources_of(selected);
    for (const object* obj = build.info->first; obj; obj = obj->next) {
        if (!has_desc_to_display(obj, options, numbers)) continue;
        if (obj == selected) description.selected = int(description.lines.size());
        description.lines.push_back({obj->index, sources.contains(obj)   ? ROUGE
                                                 : macro_of(obj)         ? VERT
                                                 : obj->settings.visible ? NOIR
                                                                         : GRISclair});
    }
    return description;
}

void update_figure_description(TMFigureView* window) {
    app->descriptionChanged(window);
}

}  // namespace tirva
