#include "tools/matching.h"

#include "base/numbers.h"
#include "editing/constructor.h"
#include "editing/deletion.h"
#include "editing/pointer_state.h"
#include "editing/redraw.h"
#include "editing/selection.h"
#include "editing/text_entry.h"
#include "figure/codes.h"
#include "figure/figure.h"
#include "figure/geometry.h"
#include "figure/object_type.h"
#include "figure/registry.h"
#include "figure/state.h"
#include "figure/store.h"
#include "platform/codes.h"
#include "platform/state.h"
#include "platform/system.h"
#include "tools/ambiguity.h"
#include "tools/calculator.h"
#include "tools/designation.h"
#include "tools/filters.h"
#include "tools/handlers.h"
#include "tools/stack.h"

#include <algorithm>
#include <utility>

namespace tirva {
namespace {

// Whether every place is filled.
bool is_complete(const construct_method& method) {
    return !method.types.empty() && !(method.types[0] & PARENT_RULED_OUT) &&
           std::all_of(method.types.begin(), method.types.end(), [](unsigned short code) {
               return code & PARENT_FILLED || code == PARENT_ANY_NUMBER;
           });
}

// Builds a point of the class that was just put in the place of the suspended construction.
object* construct_point(dyn_array_object from) {
    pointer.lequel = std::move(from);
    short method = 0;
    object* made = nullptr;
    const temporary_marks marks(build.default_const);  // a failure rules nothing out for later
    const bool complete = build.default_const->select(&method, &made);
    for (const picked& p : build.info->constituents) p.obj->flags &= ~FLAG_CHOSEN;
    return complete ? construct_object({.method = method}) : nullptr;
}

bool point_is_wanted() {
    return build.default_const == &classe_point || pointer.create_point ||
           (matching.point_dynamic_creation && accepts_points());
}

// A construction waits while the user says which of several curves its next point lies on.
bool is_choosing_curves() {
    const auto& suspended = choice.stack_de_construction;
    return !suspended.empty() && suspended.back().construction != &classe_redef &&
           (build.default_const == &classe_intersection || build.default_const == &classe_ptsur);
}

// Goes on with the suspended construction. An object that was to be redefined stays as it is.
void give_up_construction() {
    for (const picked& p : build.info->constituents) p.obj->flags &= ~FLAG_CHOSEN;
    deselect_class_constits(build.default_const);
    pop_construction();
    if (build.default_const == &classe_redef) end_redefinition();
}

// record: the figure remembers which place of the methods the object filled.
signed char pick_constituent(short* method, object** made, bool record) {
    matching.point_dynamic_creation = build.default_const->on_the_fly;
    if (!manage_pt_creation_ambig(made)) return 0;
    dyn_array_object& constituents = build.info->constituents;
    picked pick = designated();
    if (filters.mask_object) {
        for (const picked& p : constituents) p.obj->flags |= FLAG_CHOSEN;
        if (pick.obj && pick.obj->flags & FLAG_CHOSEN) return 0;
    }
    *method = 0;
    if (!pick.obj) return 0;
    constituents.push_back(pick);
    if (filters.mask_object) pick.obj->flags |= FLAG_CHOSEN;
    *method = search_method(build.default_const, pick.obj, pick.part, true, record);
    return *method >= 0 && build.default_const->methods[*method]->types[0] !=
                               PARENT_ANY_NUMBER;  // the class ends those itself
}

}  // namespace

void want_crossing_near(RPoint place) {
    matching.only_closest_intersection_pt = true;
    matching.closest_intersection_pt = {to_pixel(place.x), to_pixel(place.y)};
}

int marque_deja_montre(construct_method& method, unsigned short type) {
    auto& codes = method.types;
    int count = int(codes.size());
    if (count > 1 && codes[0] == PARENT_ANY_NUMBER) {
        if ((codes[1] & PARENT_TYPE) == type) {
            codes[1] |= PARENT_FILLED;
            return 1;
        }
        count = 0;
    }
    for (int i = 0; i < count; ++i) {
        if (codes[i] & PARENT_ONE_OF) {
            int members = std::min(codes[i] & 0xFFF, count - i - 1);
            auto first = codes.begin() + i + 1, last = first + members,
                 found = std::find(first, last, type);
            codes[i] |= PARENT_FILLED;  // whether or not a member takes the object
            if (found == last) continue;
            std::for_each(first, last, [](unsigned short& code) { code |= PARENT_FILLED; });
            return int(found - codes.begin());
        }
        if (codes[i] == type || takes_as_line(codes[i], type)) {
            codes[i] |= PARENT_FILLED;
            return i;
        }
    }
    for (unsigned short& code : codes) code |= PARENT_RULED_OUT;
    return -1;
}

short search_method(construct_class* construction, object* obj, unsigned short part, bool first,
                    bool record) {
    short complete = -1;
    for (std::size_t i = 0; i < construction->methods.size(); ++i) {
        construct_method& method = *construction->methods[i];
        int place = marque_deja_montre(method, obj->type->number);
        if (record && build.info && place >= 0) {
            auto& slots = build.info->method_slots[&method];
            slots.resize(method.types.size());
            slots[place] = {obj, part};
        }
        if (is_complete(method) && (complete < 0 || !first)) complete = short(i);
    }
    return complete;
}

object* create_dynamic_point() {
    object* point = nullptr;
    auto first = [](dyn_array_object& from, std::size_t count) {
        return dyn_array_object(from.begin(), from.begin() + std::min(count, from.size()));
    };
    switch (pointer.create_point) {
        case MAKES_CROSSING:
            push_construction(&classe_intersection);
            point = construct_point(first(pointer.lequel_pt_inter, 2));
            break;
        case MAKES_POINT_ON:
            pointer.create_point = MAKES_NO_POINT;
            push_construction(&classe_ptsur);
            point = construct_point(first(pointer.lequel_pt_sur, 1));
            break;
        default:
            push_construction(&classe_point);
            point = construct_object();
    }
    if (point) DrawTMObjet(nullptr, point);
    pop_construction();
    return point;
}

bool manage_pt_creation_ambig(object** made) {
    *made = nullptr;
    if (pointer.with_showing) {
        pointer.with_showing = false;
        push_construction(pointer.const_pt == MAKES_POINT_ON ? &classe_ptsur
                                                             : &classe_intersection);
        pointer.lequel.clear();
        want_crossing_near(at(build.val_default[0]));
        return false;
    }
    if (designated().obj && !pointer.create_point) {
        if (pointer.ambiguite) lev_ambig();
        if (designated().obj || choice.stack_de_construction.empty()) return true;
        give_up_construction();
        return false;
    }
    if (!designated().obj && !pointer.create_point && is_choosing_curves()) {
        // A click beside the second curve is one for the construction that goes on.
        const bool looks_again = !build.info->constituents.empty();
        give_up_construction();
        choice.on_vient_dempiler = looks_again;
        return false;
    }
    if (!designated().obj && is_on_chosen_point(pointer.position_mouse)) return false;
    if (!point_is_wanted()) return true;
    *made = create_dynamic_point();
    pointer.lequel.clear();
    if (*made) pointer.lequel.push_back({*made, 0});
    return *made;  // a crossing that can't be built is no pick
}

signed char default_select(short* method, object** made) {
    return pick_constituent(method, made, false);
}

signed char default_select_macro(short* method, object** made) {
    return pick_constituent(method, made, sys->modifierKeyDown(MOD_OPTION));
}

signed char select_pt_sur(short* method, object** made) {
    const bool repeated = mouse.DoubleClic && choice.stack_de_construction.empty();
    return repeated ? 0 : default_select(method, made);
}

signed char select_default_without_mask(short* method, object** made) {
    filters.mask_object = false;
    return default_select(method, made);
}

signed char select_pt_dyn(short* method, object** made) {
    *method = 0;
    matching.point_dynamic_creation = build.default_const->on_the_fly;
    *made = manage_pt_creation_ambig(made) ? designated().obj : nullptr;
    init_flag(FLAG_TRANSIENT);
    return 0;
}

signed char select_default_object(construct_class* construction, short* method, bool clear,
                                  bool skip_same) {
    if (!is_a_macro(construction)) return 0;
    matching.new_object_select = false;
    for (const auto& m : construction->methods) {
        auto found = build.info->method_slots.find(m.get());
        if (found == build.info->method_slots.end()) continue;
        if (clear) {
            build.info->method_slots.erase(found);
            continue;
        }
        const picked now = designated();
        const dyn_array_object kept = found->second;
        for (std::size_t i = 0; i < kept.size() && (i == 0 || m->types[i - 1] & PARENT_FILLED);
             ++i) {
            const dyn_array_object& chosen = build.info->constituents;
            if (!kept[i].obj || std::any_of(chosen.begin(), chosen.end(),
                                            [&](const picked& p) { return p.obj == kept[i].obj; }))
                continue;
            if (skip_same && now.obj && now.obj->type == kept[i].obj->type &&
                now.part == kept[i].part)
                continue;
            dyn_array_object candidates = std::exchange(pointer.lequel, {kept[i]});
            short create_point = std::exchange(pointer.create_point, 0);
            object* made = nullptr;
            bool complete = default_select(method, &made);
            pointer.lequel = std::move(candidates);
            pointer.create_point = create_point;
            matching.new_object_select = true;
            if (complete) return 1;
        }
    }
    return 0;
}

void supp_constits(bool erase, bool remove) {
    auto& constituents = build.info->constituents;
    construct_class* construction = build.default_const;
    if (construction == &classe_calculate) return take_back_number();
    if (construction == &classe_button && !constituents.empty()) return take_back_from_button();
    pointer.create_point = 0;
    pointer.ambiguite = pointer.with_showing = false;
    // What the next click was to place lacks a parent again, or its first corner.
    const bool corner = std::exchange(choice.text_en_cours, false) && constituents.empty();
    const bool only_a_place = std::exchange(choice.axe_en_cours, false) || corner;
    auto kept = std::exchange(constituents, {});
    object* last = nullptr;
    const auto take_last = [&] { last = kept.back().obj, kept.pop_back(); };
    if (!only_a_place && !kept.empty()) take_last();
    if (construction == &classe_compas3 && last && kept.size() == 1 &&
        exist_circle_go_through(kept[0].obj) == last)
        take_last();  // the point had brought its circle along

    // Some tools take an object twice.
    bool on_the_fly = last && last->flags & FLAG_ON_THE_FLY &&
                      std::ranges::none_of(kept, [&](const picked& p) { return p.obj == last; });
    if (on_the_fly && erase) {
        last->flags |= FLAG_ERASE;
        draw_object_screen_offscreen(last);
        last->flags &= ~FLAG_ERASE;
    }
    if (on_the_fly && last == build.info->active_text) change_active_text(nullptr);
    deselect_class_constits(construction);
    init_flag(FLAG_CHOSEN);
    deselect_object();
    if (on_the_fly && remove) {
        last->flags |= FLAG_DELETE;
        un_link_pt_inter(last);
        compact_Tobjet();
    }

    // The methods' places are filled again by offering them what is left. A macro would add what it
    // keeps.
    const auto offer = is_a_macro(construction) ? default_select : construction->select;
    for (const picked& p : kept) {
        pointer.lequel = {p};
        short method = -1;
        object* made = nullptr;
        offer(&method, &made);
    }
    filtre_select(construction);
}

}  // namespace tirva
