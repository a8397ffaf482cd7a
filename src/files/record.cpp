#include "files/record.h"

#include "base/lists.h"
#include "base/numbers.h"
#include "editing/constructor.h"
#include "editing/deletion.h"
#include "editing/identity.h"
#include "editing/intersection_sets.h"
#include "editing/locus_path.h"
#include "figure/compute.h"
#include "figure/geometry.h"
#include "figure/labels.h"
#include "figure/object_type.h"
#include "figure/registry.h"
#include "figure/store.h"
#include "files/object_reader.h"
#include "files/object_writer.h"
#include "kinds/axes.h"
#include "texts/active_text.h"
#include "texts/records.h"

#include <algorithm>
#include <utility>

namespace tirva {

namespace {

constexpr int max_crossings = 1000;  // of two curves

void delete_results(const dyn_array_object& results) {
    if (results.empty()) return;
    object* since = reading.obj_complete_beginning;
    object* before = since->prev;
    forget_numbers(since);
    delete_new_objects(results, since);
    reading.obj_complete_beginning = before ? before->next : build.info->first;
}

// A new intersection set stands right before its first point, unless that one's record says that no
// number is missing there. Then an earlier first point was deleted, and the set goes where it
// stood.
void put_back(object* set, const record& r) {
    const object* before = set->prev;
    if (!set->inter_points.empty() || set != build.info->last || !before ||
        before->index + 1 != r.number)
        return;
    auto gap = std::lower_bound(reading.gaps.begin(), reading.gaps.end(),
                                std::max(r.parents[0]->index, r.parents[1]->index));
    object* place = gap == reading.gaps.end() ? nullptr : indice2object_read(*gap);
    if (!place || place->index != *gap) return;
    reading.gaps.erase(gap);
    link_prec_next(set);
    link_after(set, place);
    reading.numbers = {};
}

// What a point keeps beside its place: on axes the axis and whether it holds to the graduations,
// at a distance from another point the direction, which only its stored place tells.
void restore_parameter(object* obj) {
    const object* first = obj->parents.empty() ? nullptr : obj->parents[0];
    if (obj->construction == &classe_ptsur && type_of(first) == TYPE_AXES &&
        obj->math_info.index()) {
        mathinfo_to_axe_info(obj);
    } else if (obj->construction == &classe_compas3 && obj->method == TRANSFER_FROM_POINT) {
        const valeur& distance = parent_value(obj, 1);
        const RPoint place = at(obj->values[0]),
                     direction = is_direction(distance) ? place : place - at(value_of(first));
        const bool backwards = !is_direction(distance) && distance.info.rayon < 0;
        put(obj->values[1], backwards ? -direction : direction);
    }
}

// Texts may show texts, but not chains of them: what they show doubles with each link.
bool can_be_shown(const object* shown, const object* text) {
    return shown != text && std::none_of(shown->included.begin(), shown->included.end(),
                                         [](const insert_object& inner) {
                                             return type_of(inner.object) == TYPE_TEXT;
                                         });
}

void apply_text_place(const record& r) {
    object* obj = r.obj;
    if (r.placed && !obj->values.empty()) {
        obj->values[0] = build.val_default[0];
        place_text_at_value(obj);
        if (obj->values.size() > 1)
            obj->values[1].h = obj->values[0].h + 1;  // differs: it was put there
    }
    // The text that a macro shows its number in may have been deleted since.
    if (r.placed) obj->display_flags &= ~(DISPLAY_IN_TEXT | DISPLAY_HAS_TEXT);
    if (r.attached)
        obj->display_flags |= type_of(obj) == TYPE_TEXT ? DISPLAY_ATTACHED : DISPLAY_IN_TEXT;
    if (r.stuck) obj->display_flags |= DISPLAY_HAS_TEXT;
}

void apply_included(const record& r) {
    r.obj->included.clear();
    for (std::uint32_t number : r.included) {
        object* shown = indice2object_read(number);
        if (!shown || !can_be_shown(shown, r.obj)) shown = r.obj;
        const std::size_t mark = std::min<std::size_t>(r.obj->included.size() + 1, 0xFFFF);
        r.obj->included.push_back({.object = shown, .number = static_cast<unsigned short>(mark)});
    }
}

}  // namespace

construct_class* class_of_word(std::string_view word) {
    for (const auto& construction : build.Tclasse)
        if (!word.empty() && construction->short_name == word && !is_a_macro(construction.get()))
            return construction.get();
    return nullptr;
}

object* claim_result(int number) {
    object* found = reading.obj_dep_macro;
    while (found && !(found->macro_application && found->final_number == number))
        found = found->next;
    if (!found) return nullptr;
    dyn_array_object unclaimed;
    for (object* o = reading.obj_dep_macro; o != found; o = o->next) {
        if (!of_text_type(o)) const_obj(o);  // results before it have got their own values
        if (!o->final_number || !o->macro_application) continue;
        // An image that fell on an older object: what is built on it belongs to that one.
        if (is_a_transformation(o->construction))
            if (object* same = accepter(o); same && !identstd(o, same))
                update_constits_pos(same, o, o);
        unclaimed.push_back({o});
    }
    if (!unclaimed.empty()) {
        reading.obj_dep_macro = found;
        delete_results(unclaimed);
        found = reading.obj_dep_macro;  // null when it went with them
    }
    if (found) reading.obj_dep_macro = found->next;
    return found;
}

void dispos_finaux_non_sauve_macro_courante() {
    dyn_array_object unclaimed;
    for (object* o = std::exchange(reading.obj_dep_macro, nullptr); o; o = o->next)
        if (o->final_number && o->macro_application) unclaimed.push_back({o});
    delete_results(unclaimed);
}

bool choose_method(record& r) {
    if (contains(r.parents, nullptr)) return false;
    if (r.construction == &classe_ptint) {
        bool cross = r.parents.size() == 2 && r.parents[0]->type->intersection &&
                     r.parents[1]->type->intersection;
        r.method = cross ? 0 : -1;
    } else {
        r.method = determine_method(r.construction, r.parents);
    }
    return r.method >= 0 && !r.construction->methods[r.method]->definition;
}

object* construct(record& r) {
    dyn_array_object& constituents = build.info->constituents;
    constituents.clear();
    object* set = nullptr;
    if (r.construction == &classe_ptint) {
        set = search_create_intersection(r.parents[0], r.parents[1]);
        if (!set || set->inter_points.size() >= max_crossings) return nullptr;
        put_back(set, r);
        constituents.push_back({set});
    } else if (r.construction != &classe_locus ||
               !const_liste_obj_lieu(r.parents[0], r.parents[1])) {
        for (std::size_t i = 0; i < r.parents.size(); i++) {
            std::uint32_t which =
                i < 2 ? mathinfo_to_which(nullptr, r.info, r.construction, r.parents[i], int(i)) >>
                            16 * i
                      : 0;
            constituents.push_back({r.parents[i], static_cast<unsigned short>(which)});
        }
    }
    build.default_const = r.construction;
    build.nb_needed_val = count_values(r.construction, r.method, r.parents.size(),
                                       r.parents.empty() ? 0 : type_of(r.parents[0]), r.info);
    object* obj =
        construct_object({.method = short(r.method), .compute = false, .always_new = true});
    if (!obj || !set) return obj;
    accroit_nb_intersection(set, r.info.word, obj->values[0], obj);
    set->index = 0;  // no record names it
    obj->math_info = r.info;
    if (type_of(set->parents[1]) == TYPE_LOCUS)
        r.info.word = settle_on_locus(obj, r.placed ? &build.val_default[0] : nullptr);
    else
        const_obj(set);
    return obj;
}

void place_text_at_value(object* obj) {
    if (obj->text() && !obj->values.empty())
        obj->text()->pos = {to_pixel(obj->values[0].h), to_pixel(obj->values[0].v)};
}

void apply(const record& r) {
    object* obj = r.obj;
    set_index(obj, r.number);
    if (obj->prev && obj->prev->index && obj->prev->index + 1 < r.number)
        reading.gaps.push_back(obj->prev->index);
    if (type_of(obj) == TYPE_ANGLE && !r.claimed)
        for (int i = 0; i < 2; i++) obj->values[i].info = build.val_default[i].info;
    apply_text_place(r);
    obj->settings = r.settings.settings;
    replace_default_marks(obj->settings, type_of(obj));
    obj->param_color.reset();  // a macro's result may have lost its own since
    obj->param_fillcolor.reset();
    obj->math_info = r.info;
    if (r.construction == &classe_equation && !obj->parents.empty() &&
        type_of(obj->parents[0]) == TYPE_POINT && r.info.format())
        obj->math_info.format(1);
    restore_parameter(obj);
    if (!r.settings.bitmap.empty()) {
        obj->image = std::make_shared<bitmap_info>();
        obj->image->name = r.settings.bitmap;
    }
    if (type_of(obj) == TYPE_BUTTON && r.settings.pushed) obj->display_flags |= DISPLAY_PRESSED;
    if (type_of(obj) == TYPE_TEXT) apply_included(r);
    reading.references.push_back(r.references);
}

void compute_read_object(const record& r) {
    object* obj = r.obj;
    int type = type_of(obj);
    auto label_place = obj->text() ? obj->text()->pos : TErec().pos;
    if (type != TYPE_TABLE && (!r.claimed || !of_text_type(obj))) compute_keeping_values(obj);
    if (obj->text() && type != TYPE_PROPERTY && type != TYPE_TABLE && type != TYPE_BUTTON)
        FormatNameRect(obj);
    if (position_save(r.construction)) compute_keeping_values(obj);
    if (r.named) {
        obj->text()->pos = label_place;
        attach_name_to_object(obj, true);
    }
}

}  // namespace tirva
