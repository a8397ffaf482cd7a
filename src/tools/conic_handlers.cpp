#include "tools/conic_handlers.h"

#include "conics/conic_curve.h"
#include "editing/constructor.h"
#include "editing/intersection_sets.h"
#include "editing/pointer_state.h"
#include "figure/codes.h"
#include "figure/geometry.h"
#include "figure/registry.h"
#include "figure/state.h"
#include "figure/store.h"
#include "kinds/line_crossings.h"
#include "kinds/rows.h"
#include "rendering/layers_state.h"
#include "tools/matching.h"
#include "tools/previews.h"

#include <utility>

namespace tirva {

namespace {

// Of the crossings found keeps the one nearest to a place, if it is near enough.
void keep_nearest(inter_info& all, RPoint place, double distance) {
    inter_info nearest;
    for (std::size_t i = 0; i < all.val.size(); ++i) {
        const double d = norm1(at(all.val[i]) - place);
        if (!exists(all.val[i]) || is_direction(all.val[i]) || !(d < distance)) continue;
        distance = d;
        nearest = {{all.val[i]}, {all.num[i]}};
    }
    all = nearest;
}

// Makes points at the crossings found and answers the last one, if possible one that is news. It
// alone stays marked as made on the fly.
object* make_points(object* a, object* b, const inter_info& all, bool& news) {
    object* last = nullptr;
    for (std::size_t i = 0; i < all.val.size(); ++i) {
        const valeur& place = all.val[i];
        if (!exists(place) || (is_direction(place) && !defaults.manage_infinity)) continue;
        bool is_news = false;
        object* point = point_at_crossing(a, b, place, all.num[i], &is_news);
        news |= is_news;
        if (!point || (last && !is_news)) continue;
        if (last) last->flags &= ~FLAG_ON_THE_FLY;
        last = point;
    }
    return last;
}

}  // namespace

signed char select_conic(short* method, object** made) {
    return default_select(method, made);
}

void fil_conic(TMPOINT* pointer) {
    put(build.val_default[0], at(*pointer));
    if (!build.info || !layers.movingdisplaydevice) return;
    valeur points[5];
    std::size_t count = 0;
    for (const picked& chosen : build.info->constituents)
        if (count < 4) points[count++] = value_of(chosen.obj);
    points[count] = build.val_default[0];
    const global_object_settings& look = defaults.def_sett[SETT_CIRCLE];
    if (count == 4)
        dess_conic(layers.movingdisplaydevice, conic_through(points), look.settings.Color,
                   look.settings);
    else if (count >= 2)
        arc_en_cours(points[0], points[1], points[2], count == 2 ? 1 : 2, look);
}

signed char select_intersection(short* method, object** made) {
    *made = nullptr;
    inter_info all;
    bool news = false;
    auto& candidates = pointer.lequel;
    if (pointer.create_point == MAKES_CROSSING && candidates.size() > 1) {
        pointer.create_point = MAKES_NO_POINT;
        object *a = candidates[0].obj, *b = candidates[1].obj;
        order_as_in_set(a, b);
        cross(a, b, nullptr, INTER_ALL, &all);
        keep_nearest(all, at(build.val_default[0]), 16);
        object* point = make_points(a, b, all, news);
        if (!point) return 0;
        build.info->constituents = {{point, PART_WHOLE}};
        *method = -1;  // it is made
        return 1;
    }
    if (!default_select(method, made)) return 0;

    auto& chosen = build.info->constituents;
    if (chosen.size() > 1) {
        object *a = chosen[0].obj, *b = chosen[1].obj;
        order_as_in_set(a, b);
        cross(a, b, nullptr, INTER_ALL, &all);
        if (std::exchange(matching.only_closest_intersection_pt, false))
            keep_nearest(all, at(matching.closest_intersection_pt),
                         std::numeric_limits<double>::infinity());
        *made = make_points(a, b, all, news);
    }
    // A point that was there in sight is news only to a construction waiting for it.
    if (!news && choice.stack_de_construction.empty()) *made = nullptr;
    chosen.clear();
    init_flag(FLAG_CHOSEN);
    deselect_class_constits(&classe_intersection);
    return 0;
}

}  // namespace tirva
