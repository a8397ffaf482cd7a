#include "interaction/long_way.h"

#include "base/vectors.h"
#include "conics/state.h"
#include "editing/drag_state.h"
#include "figure/codes.h"
#include "figure/geometry.h"
#include "figure/object_type.h"
#include "figure/state.h"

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

valeur between(const valeur& from, valeur to, double part) {
    put(to, at(from) + part * (at(to) - at(from)));
    to.info.rayon = from.info.rayon + part * (to.info.rayon - from.info.rayon);
    return to;
}

}  // namespace

long_way::long_way() {
    if (std::ranges::none_of(drag.crossings_at_start, is_of_a_locus)) return;
    for (object* o = build.info->first; o; o = o->next)
        if (o->flags & FLAG_MOVING && !o->values.empty() && o->type->number != TYPE_INTERSECTION)
            before.push_back({o, o->values});
}

void long_way::compute(const std::function<void()>& compute_figure) const {
    constexpr double stride = 8, most_strides = 32;  // pixels; in one step
    constexpr double most_work = 1'000'000;          // of loci
    const auto compute_and_count = [&] {
        const std::int64_t begun = loci.done;
        compute_figure();
        drag.work_of_loci = loci.done - begun;
    };
    std::vector<moved> held;
    double farthest = 0;
    for (const auto& [obj, values] : before)
        if (const double way = distance(values, obj->values); way > 0) {
            held.push_back({obj, values, obj->values});
            farthest = std::max(farthest, way);
        }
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

}  // namespace tirva
