#include "interaction/replacement.h"

#include "base/lists.h"
#include "editing/applications.h"
#include "editing/changes.h"
#include "editing/constructor.h"
#include "editing/deletion.h"
#include "editing/identity.h"
#include "editing/intersection_sets.h"
#include "figure/codes.h"
#include "figure/compute.h"
#include "figure/geometry.h"
#include "figure/macro.h"
#include "figure/object_type.h"
#include "figure/registry.h"
#include "figure/store.h"
#include "macros/execution.h"
#include "tools/images_of_objects.h"

#include <algorithm>
#include <tuple>
#include <utility>
#include <vector>

namespace tirva {
namespace {

bool is_in_figure(const object* obj) {  // which may be gone
    for (const object* o = build.info->first; o; o = o->next)
        if (o == obj) return true;
    return false;
}

std::vector<std::shared_ptr<infomacro>> applications_with(auto&& test) {
    std::vector<std::shared_ptr<infomacro>> found;
    for (object* o = build.info->first; o; o = o->next)
        if (const auto& a = o->macro_application; a && !contains(found, a) && test(a))
            found.push_back(a);
    return found;
}

// ---- sides

std::size_t sides_of(const object* polygon) {
    return type_of(polygon) == TYPE_TRIANGLE ? 3 : polygon->values.size() - 1;
}

// Whether a child uses a side that the other polygon doesn't have.
bool loses_its_side(const object* child, const object* old, const object* replacement) {
    for (int i = 0; i < 2 && i < int(child->parents.size()); ++i) {
        if (child->parents[std::size_t(i)] != old) continue;
        const auto which =
            mathinfo_to_which(nullptr, child->math_info, child->construction, old, i);
        if ((which >> 16 * i & 0xFF) >= sides_of(replacement)) return true;
    }
    return false;
}

// ---- macros

const macro_def* definition_of(const infomacro& application) {
    return application.macro->methods[std::size_t(application.method)]->definition.get();
}

// Steps may be built on points of what the macro was given, the ends of a vector perhaps. The
// replacement needs such points, too.
bool macro_can_take(object* replacement, object* old, const infomacro& application) {
    for (std::size_t i = 0; i < application.initial_objects.size(); ++i)
        if (application.initial_objects[i] == old && is_polygon(type_of(old)) &&
            application.parts[i] >= sides_of(replacement))
            return false;
    infomacro changed = application;
    std::ranges::replace(changed.initial_objects, old, replacement);
    return !lacks_a_point(changed) || lacks_a_point(application);
}

struct given_macro {
    std::shared_ptr<infomacro> application;
    dyn_array_object places;  // before the change
};

// What stands for a side or axis alone is none of the steps, and built on points of the old object.
void replace_points_of_stand_ins(const infomacro& application, const std::vector<object*>& old,
                                 const object* replacement) {
    for (object* o = build.info->first; o; o = o->next) {
        if (o->macro_application.get() != &application || o->construction == &classe_intersection ||
            contains(application.steps, o))
            continue;
        for (std::size_t at = 0; at < o->parents.size(); ++at)
            if (const auto point = std::ranges::find(old, o->parents[at]); point != old.end())
                set_parent(o, at, replacement->parents[std::size_t(point - old.begin())]);
    }
}

void replace_points(const given_macro& given) {
    const infomacro& application = *given.application;
    const dyn_array_object places = places_given(application);
    const auto& steps = definition_of(application)->objects;
    for (std::size_t i = 0; i < std::min(steps.size(), application.steps.size()); ++i) {
        object* made = application.steps[i];
        if (!made || made->macro_application != given.application) continue;
        // An object may stand for several places: itself, an end of another, its own image. The
        // one that the macro names for the parent goes first.
        const std::vector<std::uint32_t>& named = steps[i].parents;
        for (std::size_t at = 0; at < made->parents.size(); ++at) {
            const auto stands_for = [&](std::uint32_t place) {
                const std::size_t before = given.places.size();
                return made->parents[at] == (place <= before
                                                 ? given.places[place - 1].obj
                                                 : application.steps[place - before - 1]);
            };
            const auto place = at < named.size() && stands_for(named[at])
                                   ? named.begin() + std::ptrdiff_t(at)
                                   : std::ranges::find_if(named, stands_for);
            if (place != named.end() && *place <= places.size())
                set_parent(made, at, places[*place - 1].obj);
        }
    }
}

// ---- images

// A circle, ray or line of free size or direction was mirrored, or the like, by a hidden point on
// it. Its image is made anew from the replacement.
struct image_of_old {
    object* image = nullptr;
    transformation by;
};

std::vector<image_of_old> images_through_hidden_points(const object* old) {
    std::vector<image_of_old> found;
    for (const object* point : old->children) {
        if (point->construction != &classe_ptsur || point->settings.visible) continue;
        for (const object* moved : point->children) {
            if (!is_a_transformation(moved->construction) || moved->parents[0] != point) continue;
            transformation by{moved->construction, moved->method};
            const std::uint32_t which = mathinfo_to_which(moved, {}, nullptr, nullptr, 0);
            for (std::size_t i = 1; i < moved->parents.size(); ++i)
                by.others.push_back(
                    {moved->parents[i], static_cast<unsigned short>(i == 1 ? which >> 16 : 0)});
            for (object* image : moved->children)
                if (image->type == old->type && !image->macro_application)
                    found.push_back({image, by});
        }
    }
    return found;
}

void make_image_anew(const image_of_old& former, object* source) {
    if (!is_in_figure(former.image)) return;
    const auto count = build.info->count;
    object* image = image_of_object(source, former.by);
    if (!image || image == former.image) return;
    if (build.info->count > count) take_looks(image, former.image);
    replace_everywhere(former.image, image);
}

void delete_unused_hidden_points(const object* carrier) {
    const auto unused = [](const object* point) {
        return point->construction == &classe_ptsur && !point->settings.visible &&
               std::ranges::all_of(point->children, [](const object* moved) {
                   return is_a_transformation(moved->construction) && !moved->settings.visible &&
                          moved->children.empty();
               });
    };
    for (auto point = std::ranges::find_if(carrier->children, unused);
         point != carrier->children.end(); point = std::ranges::find_if(carrier->children, unused))
        supp_select_object(*point);
}

// ---- crossings

// Curves that became one had crossings with the same third: each pair keeps one set, and each
// crossing one point.
void join_crossings() {
    for (auto [newer, older] = doubled_crossing(); newer;
         std::tie(newer, older) = doubled_crossing()) {
        if (older->texts.empty()) take_looks(older, newer);
        replace_everywhere(newer, older);
    }
}

struct crossing_in_sight {
    object* point = nullptr;
    valeur place;
};

std::vector<crossing_in_sight> crossings_in_sight() {
    std::vector<crossing_in_sight> found;
    for (object* o = build.info->first; o; o = o->next)
        if (o->construction == &classe_ptint && !o->macro_application &&
            !(o->flags & (FLAG_UNDEFINED | FLAG_INFINITY)))
            found.push_back({o, value_of(o)});
    return found;
}

// A segment that leaves a circle where it came in crosses it under another number.
void keep_in_sight(const std::vector<crossing_in_sight>& before) {
    for (const auto& [point, place] : before)
        if (is_in_figure(point) && point->construction == &classe_ptint &&
            point->flags & FLAG_UNDEFINED && take_nearest_crossing(point, place))
            values_changed({point});
}

// ---- places on curves

// Lines through two points count in parts of their distance, others in pixels, and conics by an
// angle at their first point.
bool count_alike(const object* a, const object* b) {
    const auto through_points = [](const object* line) {
        return (line->construction == &classe_droite || line->construction == &classe_demidroite) &&
               line->parents.size() == 2;
    };
    return type_of(a) != TYPE_CONIC && through_points(a) == through_points(b);
}

// What sits on an object goes over to another one. It stays in its place when that runs there, and
// where both count alike it keeps its number otherwise.
void settle_on(object* replacement, const object* old, const valeur& place, point_param& param) {
    if (!replacement->type->point_on || !param.kept || place.infini_inexist_indetermine) return;
    const auto stays = [&](point_param& found, ptsurcode from) {
        valeur there = place;
        replacement->type->point_on(replacement, &there, found, from);
        return norm1(at(there) - at(place)) < 1e-3;
    };
    point_param kept = param, nearest = param;
    if (!stays(kept, PT_FROM_PARAMETER) &&
        (stays(nearest, PT_FROM_POSITION) || !count_alike(old, replacement)))
        param = nearest;
}

// ---- points and twins

// How many points that defined the object give way to those of the replacement.
std::size_t redefinition_des_points_parents(const object* old, const object* replacement) {
    auto both = [&](const construct_class& c) {
        return old->construction == &c && replacement->construction == &c;
    };
    const int type = old->type->number;
    const bool by_points =
        has_sides(type) || type == TYPE_ARC || type == TYPE_CIRCLE || type == TYPE_CONIC;
    return both(classe_droite) || both(classe_demidroite) || by_points
               ? std::min(old->parents.size(), replacement->parents.size())
               : 0;
}

bool have_a_child_in_common(const object* a, const object* b) {
    return std::ranges::any_of(a->children,
                               [&](const object* child) { return contains(child->parents, b); });
}

// A free point that defined the old object alone becomes the point in the same place of the new
// one.
void merge_point(object* point, object* replacement, std::size_t place, bool identification) {
    if (!is_in_figure(point) || point->construction != &classe_point || is_built_in(point) ||
        contains(replacement->parents, point) || has_child(point))
        return;
    object* heir = replacement->parents[place % replacement->parents.size()];
    if (!heir || have_a_child_in_common(heir, point)) return;
    if (heir->texts.empty() && !identification) take_looks(heir, point);
    replace_everywhere(point, heir);
}

// Points and midpoints on a twin count from its beginning. Where that is another, or it runs the
// other way, the twins stay two.
bool can_give_way(const object* newer, const object* older) {
    if (type_of(newer) == TYPE_NUMBER)
        return newer->display_flags & older->display_flags & DISPLAY_HAS_TEXT;
    return newer->parents == older->parents || newer->children.empty() ||
           !(has_sides(type_of(newer)) || type_of(newer) == TYPE_ARC);
}

// Objects that have become the same construction become one, the older.
void merge_identical_objects() {
    for (object* o = build.info->first; o;) {
        object *newer = o, *older = accepter(o);
        o = o->next;
        if (!older || !older->index || !newer->index) continue;
        if (newer->index < older->index) std::swap(newer, older);
        if (!can_give_way(newer, older)) continue;
        replace_everywhere(newer, older);
        o = build.info->first;
    }
}

}  // namespace

void take_looks(object* replacement, object* old) {
    replacement->texts = std::exchange(old->texts, {});
    replacement->text_shown = old->text_shown;
    replacement->label_anchor = old->label_anchor;
    replacement->label_param = old->label_param;
    replacement->label_offset = old->label_offset;
    replacement->settings = old->settings;
    replacement->param_color = old->param_color;
    replacement->param_fillcolor = old->param_fillcolor;
    replacement->image = std::exchange(old->image, nullptr);
    replacement->label_settings = std::exchange(old->label_settings, {});
    settle_on(replacement, old, replacement->label_anchor, replacement->label_param);
}

bool can_take_the_place(object* replacement, object* old) {
    if (depends_on(replacement, old)) return false;
    if (is_polygon(type_of(old)) && std::ranges::any_of(old->children, [&](const object* child) {
            return loses_its_side(child, old, replacement);
        }))
        return false;
    const auto given = applications_with(
        [&](const auto& application) { return contains(application->initial_objects, old); });
    return std::ranges::all_of(given, [&](const auto& application) {
        return macro_can_take(replacement, old, *application);
    });
}

void replace_everywhere(object* old, object* replacement) {
    // A macro that made the object, or found it, and went on from there would not do so again.
    const auto uses_it = [&](const object* step) {
        return step && needs_any(step, NEEDS_TO_COMPUTE | NEEDS_COLOURS,
                                 [&](const object* needed) { return needed == old; });
    };
    const auto broken = applications_with([&](const auto& application) {
        return contains(application->steps, old) &&
               std::ranges::any_of(application->steps, uses_it);
    });
    std::vector<given_macro> given;
    for (const auto& application :
         applications_with([&](const auto& a) { return contains(a->initial_objects, old); }))
        given.push_back({application, places_given(*application)});
    const auto images = images_through_hidden_points(old);
    if (old->construction == &classe_intersection) take_over_crossings(replacement, old);
    for (object* child : old->children)
        if (child->parents[0] == old &&
            (child->construction == &classe_ptsur || child->construction == &classe_spring))
            settle_on(replacement, old, value_of(child), child->param);

    update_constits_pos(replacement, build.info->first, old);
    for (const given_macro& macro : given) {
        replace_points(macro);
        replace_points_of_stand_ins(*macro.application, old->parents, replacement);
    }
    std::ranges::for_each(broken, take_apart);
    parents_changed();
    std::ranges::for_each(
        applications_with([](const auto& application) { return !finds_the_same(*application); }),
        take_apart);
    supp_select_object(old);
    for (const image_of_old& former : images) make_image_anew(former, replacement);
    if (!images.empty()) delete_unused_hidden_points(replacement);
    join_crossings();
}

void replace(object* old, object* replacement, bool identification) {
    if (replacement->texts.empty() && !identification) take_looks(replacement, old);
    const_obj(replacement);
    const std::vector<object*> points = old->parents;
    const std::size_t count = redefinition_des_points_parents(old, replacement);
    const auto before = crossings_in_sight();
    replace_everywhere(old, replacement);
    for (std::size_t i = 0; i < count; ++i) merge_point(points[i], replacement, i, identification);
    if (identification) merge_identical_objects();
    keep_in_sight(before);
}

}  // namespace tirva
