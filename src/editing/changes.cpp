#include "editing/changes.h"

#include "editing/applications.h"
#include "editing/copies.h"
#include "editing/deletion.h"
#include "editing/locus_path.h"
#include "editing/redraw.h"
#include "figure/codes.h"
#include "figure/compute.h"
#include "figure/object_type.h"
#include "figure/registry.h"
#include "figure/state.h"
#include "figure/store.h"
#include "texts/active_text.h"

#include <utility>
#include <vector>

namespace tirva {
namespace {

// The steps from a locus's point to what it traces; none when that no longer depends on the point.
std::vector<object*> way_of(const object* locus) {
    const dyn_array_object kept = std::exchange(build.info->constituents, {});
    const_liste_obj_lieu(locus->parents.front(), locus->parents.back());
    std::vector<object*> way;
    for (const picked& step : std::exchange(build.info->constituents, kept))
        way.push_back(step.obj);
    return way;
}

void find_ways_of_loci() {
    for (object* o = build.info->first; o;) {
        object* locus = std::exchange(o, o->next);
        if (locus->type->number != TYPE_LOCUS || locus->parents.size() < 2) continue;
        auto way = way_of(locus);
        if (!way.empty()) {
            set_parents(locus, std::move(way));
        } else {
            supp_select_object(locus);  // and others with it
            o = build.info->first;
        }
    }
}

}  // namespace

void values_changed(object_set changed) {
    const auto follows = [&](const object* needed) { return changed.contains(needed); };
    for (object* obj = build.info->first; obj; obj = obj->next) {
        if (!follows(obj) && !needs_any(obj, NEEDS_TO_COMPUTE, follows)) continue;
        changed.insert(obj);
        const_obj(obj);
        FormatNameRect(obj);
    }
    show_anew();
}

object_set change_systeme_coord_of(object* obj, int system) {
    const auto is_coordinate = [](const object* o) {
        return o->construction == &classe_equation && o->type->number == TYPE_NUMBER;
    };
    object_set changed;
    for (object* o : is_coordinate(obj) ? obj->parents[0]->children : std::vector{obj}) {
        if (o != obj && (!is_coordinate(o) || o->parents != obj->parents)) continue;
        o->math_info.typeunite(system);
        changed.insert(o);
    }
    return changed;
}

void parents_changed() {
    // What was asked before the change leaves one thing that can stop it: objects of a macro that
    // no longer can stand together.
    if (!sort_object_of_tobject()) {
        take_all_apart();
        sort_object_of_tobject();
    }
    find_ways_of_loci();
    take_apart_what_differs();
    for (object* obj = build.info->first; obj; obj = obj->next) {
        // Its arms may be others: they didn't come here on any way.
        if (obj->construction == &classe_angle) obj->values[0].info.rayon = 0;
        const_obj(obj);
    }
    show_anew();
}

}  // namespace tirva
