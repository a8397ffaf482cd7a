#include "editing/intersection_sets.h"

#include "base/lists.h"
#include "base/vectors.h"
#include "conics/crossing_numbers.h"
#include "conics/loci.h"
#include "conics/moving_curves.h"
#include "editing/attributes.h"
#include "editing/constructor.h"
#include "editing/deletion.h"
#include "editing/drag_state.h"
#include "editing/pointer_state.h"
#include "figure/codes.h"
#include "figure/compute.h"
#include "figure/geometry.h"
#include "figure/reading.h"
#include "figure/registry.h"
#include "figure/state.h"
#include "figure/store.h"
#include "kinds/circles.h"
#include "kinds/rows.h"
#include "platform/commands.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <functional>
#include <limits>
#include <map>
#include <utility>

namespace tirva {

namespace {

bool same_place(const valeur& a, const valeur& b) {
    return exists(a) && exists(b) && is_direction(a) == is_direction(b) &&
           norm1(at(a) - at(b)) < 1e-6;
}

// Whether a curve always runs through this one of its parents.
bool runs_through(const object* curve, std::size_t parent) {
    const construct_class* made = curve->construction;
    if (made == &classe_cercle || made == &classe_bissectrice) return parent == 1;
    if (made == &classe_locus) return parent + 1 == curve->parents.size();  // the traced point
    const construct_class* through_all[] = {
        &classe_droite,   &classe_segment,         &classe_demidroite, &classe_vecteur,
        &classe_triangle, &classe_polygone,        &classe_polyreg,    &classe_arc,
        &classe_conic,    &classe_perpendiculaire, &classe_parallele};
    return contains(through_all, made);
}

bool lies_on(const object* point, const object* curve) {
    for (std::size_t i = 0; i < curve->parents.size(); ++i)
        if (curve->parents[i] == point && runs_through(curve, i)) return true;
    const object* carrier = point->parents.empty() ? nullptr : point->parents[0];
    if (!carrier) return false;
    if (point->construction == &classe_ptsur) return carrier == curve;
    if (point->construction == &classe_compas3)
        return carrier == curve && point->method != TRANSFER_FROM_POINT;
    return point->construction == &classe_ptint && contains(carrier->parents, curve);
}

// A point on both curves is a parent of one of them, or it would be made of them.
std::vector<object*> common_points(const object* a, const object* b) {
    std::vector<object*> found;
    for (const auto& [curve, other] : {std::pair(a, b), std::pair(b, a)})
        for (std::size_t i = 0; i < curve->parents.size(); ++i) {
            object* p = curve->parents[i];
            if (p && p->type->number == TYPE_POINT && lies_on(p, other) &&
                (runs_through(curve, i) || lies_on(p, curve)) && !contains(found, p))
                found.push_back(p);
        }
    return found;
}

// One that is off an arc, a side or a ray is marked undefined, but has its place.
valeur crossing(const object* set, std::uint32_t number) {
    valeur found[2] = {no_crossing(), no_crossing()};
    cross(set->parents[0], set->parents[1], found, number);
    return found[0];
}

// The numbers that follow in the same row, round and back.
std::uint32_t next_in_row(std::uint32_t number, unsigned steps) {
    return ((number >> 16) + steps) % 4 << 16 | (number & 0xFFFF);
}

// While a locus is sampled the set is a copy, but some of its points may be the figure's own.
void renumber(object* point, inter_point& entry, std::uint32_t number) {
    entry.number = number;
    if (!build.lieu_en_cours) point->math_info.word = number;
}

// An arc given to a macro may bulge the other way than the one that the macro was defined with.
// Where the macro's crossing is off the arc it means the other one, unless that has a point of its
// own.
std::uint32_t number_meant(const object* set, const inter_point& entry) {
    if (!set->macro_application || !is_type(set->parents[1], TYPE_ARC)) return entry.number;
    const std::uint32_t number = entry.number ^ 0x10000;
    const valeur own = crossing(set, entry.number), other = crossing(set, number);
    const auto is_off = [&](const object* curve) {
        return is_type(curve, TYPE_ARC) && not_ptsurarc(own, curve->values.data());
    };
    const auto is_there = [&](const inter_point& e) {
        return e.number == number || (e.number == INTER_COMMON && same_place(e.value, other));
    };
    return exists(other) && std::ranges::any_of(set->parents, is_off) &&
                   std::ranges::none_of(set->inter_points, is_there)
               ? number
               : entry.number;
}

// Where an entry's point belongs. A curve through a point of a circle meets it there and once more:
// the entry is the other crossing, whatever the numbers become.
valeur place_of(const object* set, inter_point& entry, bool renumbers) {
    const valeur own = crossing(set, number_meant(set, entry));
    const auto& list = set->inter_points;
    const int type = set->parents[1]->type->number;
    auto taken = [&](const valeur& place) {
        return std::any_of(list.begin(), list.end(), [&](const inter_point& e) {
            return e.number == INTER_COMMON && same_place(e.value, place);
        });
    };
    if (list[0].number != INTER_COMMON || type < TYPE_CIRCLE || type > TYPE_CONIC || !taken(own))
        return own;
    bool off = false;
    for (unsigned steps : {1, 2, 3}) {
        const std::uint32_t number = next_in_row(entry.number, steps);
        if (std::any_of(list.begin(), list.end(),
                        [&](const inter_point& e) { return e.number == number; }))
            continue;
        const valeur next = crossing(set, number);
        if (exists(next) && !taken(next)) {
            if (renumbers) renumber(entry.point, entry, number);
            return next;
        }
        off |= !exists(next) && norm1(at(next) - at(own)) > 1e-6;
    }
    // Where the curves touch, the other crossing is here, too.
    return off ? no_crossing() : own;
}

auto entry_of(object* set, const object* point) {
    return std::find_if(set->inter_points.begin(), set->inter_points.end(), [&](auto& entry) {
        return entry.point == point && entry.number != INTER_COMMON;
    });
}

auto distance_from(const valeur& place) {
    return [from = at(place)](const numbered_crossing& crossing) {
        return norm1(at(crossing.place) - from);
    };
}

bool has_point(const object* set, std::uint32_t number) {
    return std::ranges::find(set->inter_points, number, &inter_point::number) !=
           set->inter_points.end();
}

std::vector<numbered_crossing> crossings_of(const object* set) {
    inter_info all;
    cross(set->parents[0], set->parents[1], nullptr, INTER_ALL, &all);
    std::vector<numbered_crossing> crossings;
    for (std::size_t i = 0; i < all.val.size(); ++i) crossings.emplace_back(all.val[i], all.num[i]);
    for (const inter_point& entry : set->inter_points) {
        if (entry.number != INTER_COMMON || !exists(entry.value)) continue;
        const auto distance = distance_from(entry.value);
        const auto nearest = std::ranges::min_element(crossings, {}, distance);
        if (nearest != crossings.end() && distance(*nearest) < 1e-3)
            nearest->sense = CROSSING_COMMON;
    }
    return crossings;
}

object* find_set(const object* a, const object* b, const std::shared_ptr<infomacro>& application) {
    for (object* set : a->children)
        if (set->construction == &classe_intersection && set->parents.size() == 2 &&
            set->macro_application == application &&
            (set->parents[0] == a ? set->parents[1] : set->parents[0]) == b)
            return set;
    return nullptr;
}

bool has(const std::vector<numbered_crossing>& all, std::uint32_t number) {
    return std::isfinite(with_number(all, number).place.h);
}

// The number that a point gets whose crossing is gone.
std::uint32_t unused_number(const object* set, const std::vector<numbered_crossing>& now,
                            std::uint32_t former) {
    for (std::uint32_t number = former % 0x10000;; number += 0x10000)
        if (!has(now, number) && !has_point(set, number)) return number;
}

bool waits(const inter_point& entry) {
    return !exists(entry.value) && std::isfinite(entry.value.h);
}

// Points of a locus go on at the nearest crossing. One that vanished remembers its place, and takes
// the next one that appears: there even in the other sense, as when a wave is turned upside down.
void follow_crossings(object* set, const std::vector<numbered_crossing>& now) {
    std::vector<numbered_crossing> before(set->values.begin(), set->values.end());
    // An envelope that stands still on the other curve seems to cross it thousands of times. To
    // follow all of them would take minutes: only those with a point are.
    constexpr std::size_t bearable = 1'000'000;
    if (pairs_to_compare(before, now) > bearable)
        std::erase_if(before, [&](const numbered_crossing& crossing) {
            return !has_point(set, crossing.number);
        });
    auto became = continued(before, now);
    std::vector<numbered_crossing> vanished, news = now;
    for (const inter_point& entry : set->inter_points)
        if (waits(entry) && !has(before, entry.number))
            vanished.emplace_back(entry.value, entry.number);
    if (!vanished.empty()) {
        for (const auto& [from, to] : became)
            std::erase_if(news, [&](const numbered_crossing& c) { return c.number == to; });
        became.merge(continued(vanished, news, 40));
    }
    for (inter_point& entry : set->inter_points)
        if (entry.number == INTER_COMMON)
            continue;
        else if (const auto next = became.find(entry.number); next != became.end())
            renumber(entry.point, entry, next->second);
        else if (has(before, entry.number) || (waits(entry) && has(now, entry.number)))
            renumber(entry.point, entry, unused_number(set, now, entry.number));
}

// A drag that has come back to where it began ends as it began, whatever was met on the way.
void settle_at_start(object* set, const std::vector<valeur>& now) {
    const auto start = std::ranges::find(drag.crossings_at_start, set, &crossings_before::set);
    const auto same = [](const valeur& a, const valeur& b) {
        return norm1(at(a) - at(b)) <= 1e-6 * (1 + norm1(at(a)));
    };
    if (start == drag.crossings_at_start.end() || !std::ranges::equal(start->values, now, same) ||
        !std::ranges::equal(start->points, set->inter_points, {}, &inter_point::point,
                            &inter_point::point))
        return;
    set->inter_points = start->points;
    for (inter_point& entry : set->inter_points)
        if (entry.number != INTER_COMMON) renumber(entry.point, entry, entry.number);
}

void const_crossings_of_locus(object* set) {
    const std::vector<numbered_crossing> now = crossings_of(set);
    std::vector<valeur> cells(now.begin(), now.end());
    // A file's numbers are right, and a macro is applied with its own again when the file is read.
    // To follow crossings of a locus along another one would take too long.
    if (!reading.en_lecture && !set->macro_application && !build.lieu_en_cours) {
        follow_crossings(set, now);
        settle_at_start(set, cells);
    }
    for (inter_point& entry : set->inter_points) {
        if (entry.number == INTER_COMMON) continue;
        if (const auto found = with_number(now, entry.number); std::isfinite(found.place.h))
            entry.value = valeur(found);
        else
            entry.value.infini_inexist_indetermine |= VAL_UNDEFINED;
    }
    set->values = std::move(cells);
}

}  // namespace

void const_intersection(object* set) {
    if (set->parents.size() < 2) return set_undefined(set);
    if (set->parents[0]->type->number > set->parents[1]->type->number)
        std::swap(set->parents[0], set->parents[1]);
    for (inter_point& entry : set->inter_points)
        if (entry.number == INTER_COMMON) entry.value = value_of(entry.point);
    const int type = set->parents[1]->type->number;
    if (type == TYPE_LOCUS) return const_crossings_of_locus(set);
    // A file's numbers are right, and a macro is applied with its own again when the file is read.
    // While a locus is sampled the points go on with their crossings all the same.
    const bool renumbers = (!reading.en_lecture || build.lieu_en_cours) && !set->macro_application;
    const auto became = follow_curves(set);
    for (inter_point& entry : set->inter_points)
        if (renumbers && entry.number != INTER_COMMON && entry.number >> 16 < became.size())
            renumber(entry.point, entry, became[entry.number >> 16] << 16 | entry.number % 0x10000);
    if (renumbers && !build.lieu_en_cours) settle_at_start(set, set->values);
    for (inter_point& entry : set->inter_points)
        if (entry.number != INTER_COMMON) entry.value = place_of(set, entry, renumbers);
}

void keep_crossings_meant(object* set) {
    if (set->parents.size() < 2) return;
    for (inter_point& entry : set->inter_points)
        if (entry.number != INTER_COMMON) renumber(entry.point, entry, number_meant(set, entry));
}

void remember_crossings() {
    drag.crossings_at_start.clear();
    for (object* o = build.info->first; o; o = o->next)
        if (o->flags & FLAG_MOVING && o->construction == &classe_intersection &&
            (o->values.size() > 1 || is_type(o->parents[1], TYPE_LOCUS)))  // else a side is enough
            drag.crossings_at_start.push_back({o, o->inter_points, o->values});
}

void scale_crossings(object* set, double factor) {
    if (set->parents.size() < 2 || type_of(set->parents[1]) != TYPE_LOCUS) return;
    for (valeur& crossing : set->values) put(crossing, factor * at(crossing));
    for (inter_point& entry : set->inter_points) put(entry.value, factor * at(entry.value));
}

void const_pt_intersection(object* point) {
    const auto entry = entry_of(point->parents[0], point);
    if (entry == point->parents[0]->inter_points.end() || !exists(entry->value))
        return set_undefined(point);
    point->values.resize(1);
    point->values[0] = {
        entry->value.h, entry->value.v, {}, entry->value.infini_inexist_indetermine};
    if (is_direction(entry->value)) set_infinity(point);
}

void DrawTMIntersection(DisplayDevice*, object*) {}

int dist_intersection(object*, TMPOINT) {
    return 0;
}

object* search_create_intersection(object* a, object* b,
                                   const std::shared_ptr<infomacro>& application) {
    if (object* set = find_set(a, b, application)) return set;
    if (a->type->number > b->type->number) std::swap(a, b);
    const other_construction building(&classe_intersection, {{a, PART_WHOLE}, {b, PART_WHOLE}});
    bool created = false;
    object* set = construct_object(
        {.compute = false, .always_new = true, .final_number = !application, .created = &created});
    if (!set) return nullptr;
    set->flags &= ~FLAG_ON_THE_FLY;
    set->macro_application = application;
    point_commun(set);
    return set;
}

void order_as_in_set(object*& a, object*& b) {
    if (const object* set = find_set(a, b, nullptr)) a = set->parents[0], b = set->parents[1];
}

void accroit_nb_intersection(object* set, std::uint32_t number, const valeur& value,
                             object* point) {
    set->inter_points.push_back({point, value, number});
}

std::uint32_t settle_on_locus(object* point, const valeur* place) {
    object* set = point->parents[0];
    if (set->values.empty()) const_obj(set);  // once for all of its points: there may be hundreds
    const auto own = entry_of(set, point);
    const std::vector<numbered_crossing> all(set->values.begin(), set->values.end());
    const numbered_crossing numbered = with_number(all, own->number);
    auto is_there = [&](const valeur& v) {
        return exists(v) == exists(*place) && norm1(at(v) - at(*place)) < 0.01;
    };
    if (!place || is_there(numbered.place)) {
        own->value = valeur(numbered);
        return own->number;
    }
    own->value = *place;
    if (!exists(*place) && !std::isfinite(numbered.place.h)) return own->number;  // it waits there
    // On another screen this is the number of another crossing.
    double nearest = std::numeric_limits<double>::infinity();
    for (const numbered_crossing& found : all) {
        auto has_it = [&](const inter_point& e) { return &e != &*own && e.number == found.number; };
        const double distance = norm1(at(found.place) - at(*place));
        if (!(distance < nearest) || found.sense == CROSSING_COMMON ||
            exists(found.place) != exists(*place) || std::ranges::any_of(set->inter_points, has_it))
            continue;
        nearest = distance;
        own->value = valeur(found);
        renumber(point, *own, found.number);
    }
    return own->number;
}

const valeur* place_on_locus(const object* point) {
    if (point->construction != &classe_ptint || point->macro_application) return nullptr;
    object* set = point->parents[0];
    if (set->parents[1]->type->number != TYPE_LOCUS) return nullptr;
    const auto entry = entry_of(set, point);
    return entry != set->inter_points.end() && std::isfinite(entry->value.h) ? &entry->value
                                                                             : nullptr;
}

void supprime_pt_intersection(object* set, const object* point) {
    auto& list = set->inter_points;
    const auto entry = std::find_if(list.begin(), list.end(), [&](const inter_point& e) {
        return e.point == point && e.number != INTER_COMMON;
    });
    if (entry != list.end()) list.erase(entry);
    for (object* child : set->children) child->samples.reset();  // loci know its points by order
    // Common points alone need no set. They stand first.
    if (!list.empty() && list.back().number == INTER_COMMON) list.clear();
}

void take_over_crossings(object* set, object* from) {
    const std::vector<numbered_crossing> all = crossings_of(set);
    const int type = set->parents[1]->type->number;
    const bool turned = set->parents[0] != from->parents[0];  // the numbers count otherwise
    for (inter_point entry : std::exchange(from->inter_points, {})) {
        if (entry.number == INTER_COMMON) continue;
        std::uint32_t number = entry.number;
        if (turned && is_polygon(type)) number = number << 16 | number >> 16;
        if (turned && (type == TYPE_CIRCLE || type == TYPE_ARC)) number ^= 0x10000;
        const auto there = std::ranges::find_if(all, [&](const numbered_crossing& found) {
            return same_place(found.place, entry.value);
        });
        if (there != all.end() && !same_place(crossing(set, number), entry.value))
            number = there->number;
        renumber(entry.point, entry, number);
        set->inter_points.push_back(entry);
    }
}

std::pair<object*, object*> doubled_crossing() {
    std::map<std::array<const void*, 3>, object*> sets;
    for (object* set = build.info->first; set; set = set->next) {
        if (set->construction != &classe_intersection || set->parents.size() < 2) continue;
        const auto [a, b] = std::minmax({set->parents[0], set->parents[1]}, std::less());
        object*& older = sets[{a, b, set->macro_application.get()}];
        if (older) return {set, older};
        older = set;
        if (set->macro_application) continue;  // applied again, the macro would make both
        std::map<std::uint32_t, object*> points;
        for (const inter_point& entry : set->inter_points) {
            object*& first = points[entry.number];
            if (first && entry.number != INTER_COMMON)
                return first->index < entry.point->index ? std::pair(entry.point, first)
                                                         : std::pair(first, entry.point);
            first = entry.point;
        }
    }
    return {};
}

bool take_nearest_crossing(object* point, const valeur& former) {
    object* set = point->parents[0];
    const auto own = entry_of(set, point);
    if (own == set->inter_points.end()) return false;
    const auto has_no_point = [&](const numbered_crossing& crossing) {
        return exists(crossing.place) && crossing.sense != CROSSING_COMMON &&
               !has_point(set, crossing.number);
    };
    std::vector<numbered_crossing> free = crossings_of(set);
    std::erase_if(free, std::not_fn(has_no_point));
    if (free.empty()) return false;
    renumber(point, *own, std::ranges::min(free, {}, distance_from(former)).number);
    const_obj(set);
    return true;
}

void point_commun(object* set) {
    auto& list = set->inter_points;
    std::erase_if(list, [](const inter_point& e) { return e.number == INTER_COMMON; });
    if (set->parents.size() < 2 || !set->parents[0] || !set->parents[1]) return;
    std::vector<inter_point> common;
    for (object* p : common_points(set->parents[0], set->parents[1]))
        common.push_back({p, value_of(p), INTER_COMMON});
    list.insert(list.begin(), common.begin(), common.end());
}

object* has_pt_commun(const object* set) {
    const auto& list = set->inter_points;
    return !list.empty() && list[0].number == INTER_COMMON ? list[0].point : nullptr;
}

object* other_pt_intersection(const object* set, const object* point) {
    for (const inter_point& entry : set->inter_points)
        if (entry.point != point && entry.number != INTER_COMMON) return entry.point;
    return nullptr;
}

void check_valide_inter_index(object* point) {
    object* set = point->parents[0];
    const auto& list = set->inter_points;
    const auto own = entry_of(set, point);
    if (own == list.end()) return;
    auto in_use = [&](std::uint32_t number) {
        return std::any_of(list.begin(), list.end(), [&](const inter_point& e) {
            return e.point != point && e.number == number;
        });
    };
    std::uint32_t number = own->number;
    for (unsigned steps = 1; steps < 4 && in_use(number); ++steps)
        if (exists(crossing(set, next_in_row(own->number, steps))))
            number = next_in_row(own->number, steps);
    renumber(point, *own, in_use(number) ? own->number : number);
}

void correct_bug_third_object(object* point, object* other) {
    object* set = point->parents[0];
    const auto own = entry_of(set, point);
    if (!other || own == set->inter_points.end()) return;
    auto meets = [&](const valeur& place) {
        return norm1(at(place) - at(value_of(other))) < EPSILON;
    };
    if (!exists(own->value) || !meets(own->value)) return;
    for (unsigned steps : {1, 2, 3}) {
        const std::uint32_t number = next_in_row(own->number, steps);
        if (const valeur place = crossing(set, number); exists(place) && !meets(place)) {
            renumber(point, *own, number);
            const_obj(set);
            const_obj(point);
            return;
        }
    }
}

void delete_muliple_pt_intersection() {
    for (object* set = build.info->first; set; set = set->next) {
        auto& list = set->inter_points;
        for (std::size_t i = 0; i < list.size(); ++i)
            for (std::size_t k = list.size(); --k > i;) {
                object* twin = list[k].point;
                // What has a name stays.
                if (list[k].number != list[i].number || list[k].number == INTER_COMMON ||
                    !twin->texts.empty())
                    continue;
                update_constits_pos(list[i].point, twin, twin);
                twin->flags |= FLAG_DELETE;
                list.erase(list.begin() + std::ptrdiff_t(k));
            }
    }
    compact_Tobjet();
}

bool inter_possible_pour_calcul_curseur(object* obj, const dyn_array_object& list, TMPOINT where,
                                        bool loci) {
    auto can_cross = [&](const object* curve) {
        return curve->type->number != TYPE_LOCUS || (loci && can_be_an_envelop(curve));
    };
    return can_cross(obj) && std::any_of(list.begin(), list.end(), [&](const picked& other) {
               put(build.point_pres, at(where));
               return other.obj != obj && can_cross(other.obj) &&
                      cross(obj, other.obj, nullptr, INTER_NEAR) == INTER_FOUND;
           });
}

object* point_at_crossing(object* a, object* b, const valeur& place, std::uint32_t number,
                          bool* news) {
    auto found = [&](object* point) {
        const bool hidden = !point->settings.visible && point->final_number;
        if (hidden) change_object_settings(dyn_array_object{{point}}, ATTR_HIDE_SHOW, 0);
        if (news) *news = hidden;
        return point;
    };
    for (object* point : common_points(a, b))
        if (same_place(value_of(point), place)) return found(point);
    object* set = search_create_intersection(a, b);
    if (!set) return nullptr;
    for (const inter_point& entry : set->inter_points)
        if (same_place(entry.value, place)) return found(entry.point);
    const other_construction building(&classe_ptint, {{set, PART_WHOLE}});
    object* point = construct_object({.compute = false, .always_new = true, .created = news});
    if (!point) return nullptr;
    point->math_info.word = number;
    accroit_nb_intersection(set, number, place, point);
    const_obj(set);
    const_obj(point);
    return point;
}

}  // namespace tirva
