#include "interaction/long_way.h"

#include "base/vectors.h"
#include "conics/state.h"
#include "editing/drag_state.h"
#include "figure/codes.h"
#include "figure/compute.h"
#include "figure/geometry.h"
#include "figure/object_type.h"
#include "figure/registry.h"
#include "figure/state.h"
#include "figure/store.h"
#include "kinds/const_shapes.h"

#include <algorithm>
#include <cmath>

namespace tirva {

namespace {

struct moved {
    object* obj;
    std::vector<valeur> from, to;
};

bool is_of_a_locus(const crossings_before& moving) {
    return is_type(moving.set->parents[1], TYPE_LOCUS);
}

double distance(const std::vector<valeur>& from, const std::vector<valeur>& to) {
    double farthest = 0;
    for (std::size_t i = 0; i < std::min(from.size(), to.size()); ++i)
        farthest = std::max({farthest, norm(at(to[i]) - at(from[i])),
                             std::abs(to[i].info.rayon - from[i].info.rayon)});
    return farthest;
}

computed state_of(object* obj) {
    return {obj, obj->values, obj->param, obj->math_info, obj->inter_points};
}

void put_back(const computed& state) {
    state.obj->values = state.values;
    state.obj->param = state.param;
    state.obj->math_info = state.math_info;
    state.obj->inter_points = state.inter_points;
}

valeur between(const valeur& from, valeur to, double part) {
    put(to, at(from) + part * (at(to) - at(from)));
    to.info.rayon = from.info.rayon + part * (to.info.rayon - from.info.rayon);
    return to;
}

void walk(std::vector<moved>& held, double stride, const std::function<void()>& compute_figure) {
    constexpr double most_strides = 32, most_work = 1'000'000;  // in one step; of loci
    const auto compute_and_count = [&] {
        const std::int64_t begun = loci.done;
        compute_figure();
        drag.work_of_loci = loci.done - begun;
    };
    double farthest = 0;
    for (const auto& [obj, from, to] : held) farthest = std::max(farthest, distance(from, to));
    for (double part = 0; farthest > 0;) {
        part += std::max({stride / farthest, 1 / most_strides, drag.work_of_loci / most_work});
        if (part >= 1) break;
        for (auto& [obj, from, to] : held)
            for (std::size_t i = 0; i < std::min(from.size(), to.size()); ++i)
                obj->values[i] = between(from[i], to[i], part);
        compute_and_count();
    }
    for (auto& [obj, from, to] : held) obj->values = std::move(to);
    compute_and_count();
}

}  // namespace

void look_for_marks_on_curves() {
    drag.mark_on_a_curve = false;
    for (const object* o = build.info->first; o && !drag.mark_on_a_curve; o = o->next)
        drag.mark_on_a_curve =
            o->flags & FLAG_MOVING && o->construction == &classe_angle && follows_a_curve(o);
}

long_way::long_way() : crossings(std::ranges::any_of(drag.crossings_at_start, is_of_a_locus)) {
    if (!crossings && !drag.mark_on_a_curve) return;
    for (object* o = build.info->first; o; o = o->next)
        if (o->flags & FLAG_MOVING && !(crossings && o->type->number == TYPE_INTERSECTION))
            before.push_back(state_of(o));
}

void long_way::compute(const std::function<void()>& compute_figure, bool typed) const {
    std::vector<moved> held;
    for (const computed& was : before)
        if (distance(was.values, was.obj->values) > 0)
            held.push_back({was.obj, was.values, was.obj->values});
    if (crossings) return walk(held, 8, compute_figure);

    compute_figure();
    const auto turned_over = [](const computed& was) {
        return was.obj->construction == &classe_angle &&
               was.values[0].info.rayon != was.obj->values[0].info.rayon;
    };
    if (typed ? held.empty() : std::ranges::none_of(before, turned_over)) return;
    // Only the marks depend on the way: all else stays as it is.
    std::vector<computed> arrived;
    for (const computed& was : before) {
        if (was.obj->construction != &classe_angle) arrived.push_back(state_of(was.obj));
        put_back(was);
    }
    walk(held, 0, compute_figure);  // a number can lead far with little
    std::ranges::for_each(arrived, put_back);
    compute_figure();
}

typed_way::typed_way(object* obj) : typed(obj), moving(with_dependants({obj}, NEEDS_TO_COMPUTE)) {
    mark_moving();
    look_for_marks_on_curves();
    if (drag.mark_on_a_curve) way.emplace();
    init_flag(FLAG_MOVING);
}

void typed_way::compute() const {
    if (!way) return;
    const_obj(typed);
    mark_moving();
    const auto compute_figure = [&] {
        for (object* o = build.info->first; o; o = o->next)
            if (o->flags & FLAG_MOVING && (o != typed || !is_type(o, TYPE_NUMBER))) const_obj(o);
    };
    way->compute(compute_figure, true);
    init_flag(FLAG_MOVING);
}

void typed_way::mark_moving() const {
    for (object* o = build.info->first; o; o = o->next)
        if (moving.contains(o)) o->flags |= FLAG_MOVING;
}

}  // namespace tirva
