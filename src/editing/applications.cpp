#include "editing/applications.h"

#include "editing/identity.h"
#include "editing/intersection_sets.h"
#include "figure/codes.h"
#include "figure/dependence.h"
#include "figure/figure.h"
#include "figure/object_type.h"
#include "figure/registry.h"
#include "figure/state.h"

#include <unordered_set>

namespace tirva {
namespace {

void become_own(object* obj) {
    if (obj->construction == &classe_intersection) keep_crossings_meant(obj);
    if (!obj->final_number) obj->settings.visible = 0;
    obj->final_number = 1;
    obj->macro_application = nullptr;
}

using applications = std::unordered_set<const infomacro*>;

bool has_an_older_twin(object* result) {
    if (result->type->number == TYPE_NUMBER) return false;  // measures are always made
    object* twin = accepter(result);
    return twin && twin->index < result->index &&
           (!is_a_transformation(result->construction) || identstd(result, twin));
}

// Hidden steps that something outside their application needs.
object_set steps_needed_outside() {
    object_set needed;
    for (const object* o = build.info->first; o; o = o->next)
        for_each_need(o, NEEDS_ALL, [&](const object* step) {
            if (!step->final_number && step->macro_application != o->macro_application)
                needed.insert(step);
        });
    return needed;
}

}  // namespace

void take_apart_what_differs() {
    const object_set outside = steps_needed_outside();
    object_set needed;  // by results, on whatever way
    applications differ;
    for (object* o = build.info->last; o; o = o->prev) {
        if (!o->macro_application) continue;
        const bool result = o->final_number;
        if (result ? has_an_older_twin(o) : outside.contains(o) && !needed.contains(o))
            differ.insert(o->macro_application.get());
        if (result || needed.contains(o))
            for_each_need(o, NEEDS_TO_COMPUTE, [&](const object* step) { needed.insert(step); });
    }
    for (object* o = differ.empty() ? nullptr : build.info->first; o; o = o->next)
        if (differ.contains(o->macro_application.get())) become_own(o);
}

void take_apart(const std::shared_ptr<infomacro>& application) {
    for (object* o = build.info->first; o; o = o->next)
        if (o->macro_application == application) become_own(o);
}

void take_all_apart() {
    for (object* o = build.info->first; o; o = o->next)
        if (o->macro_application) become_own(o);
}

}  // namespace tirva
