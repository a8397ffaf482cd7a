// What an object needs, and so what depends on what. Nothing else decides this.
#pragma once
#include "figure/object.h"

#include <array>
#include <unordered_set>

namespace tirva {

// An object needs its parents, what its text shows, what its macro was given and the numbers that
// drive its colours. Who cares for less says so.
enum : unsigned {
    NEEDS_PARENTS = 1,
    NEEDS_SHOWN = 2,
    NEEDS_GIVEN = 4,
    NEEDS_COLOURS = 8,                               // may come later in the list
    NEEDS_TO_COMPUTE = NEEDS_PARENTS | NEEDS_SHOWN,  // its values follow from them
    NEEDS_TO_BE_BUILT =
        NEEDS_PARENTS | NEEDS_SHOWN | NEEDS_GIVEN,  // they come before it in the list
    NEEDS_ALL = NEEDS_TO_BE_BUILT | NEEDS_COLOURS
};

// Calls visit with each object that this one needs, perhaps several times.
template <typename Visit>
void for_each_need(const object* obj, unsigned needs, Visit&& visit) {
    const auto visit_all = [&](const auto& objects) {
        for (object* needed : objects)
            if (needed) visit(needed);
    };
    if (needs & NEEDS_PARENTS) visit_all(obj->parents);
    if (needs & NEEDS_SHOWN)
        for (const insert_object& shown : obj->included)
            if (shown.object) visit(shown.object);
    if (needs & NEEDS_GIVEN && obj->macro_application)
        visit_all(obj->macro_application->initial_objects);
    if (needs & NEEDS_COLOURS)
        for (const auto* driven : {&obj->param_color, &obj->param_fillcolor})
            if (*driven) visit_all(std::array{(*driven)->red, (*driven)->green, (*driven)->blue});
}

template <typename Test>
bool needs_any(const object* obj, unsigned needs, Test&& test) {
    bool any = false;
    for_each_need(obj, needs, [&](object* needed) { any = any || test(needed); });
    return any;
}

// These objects and all that depends on them, on whatever way. One walk, since what is needed comes
// first in the list; so colours don't count.
using object_set = std::unordered_set<const object*>;
object_set with_dependants(object_set changed, unsigned needs = NEEDS_TO_BE_BUILT);

// Whether the object is the other or depends on it. Where it does, the other can't be built on it.
bool depends_on(const object* obj, const object* other);

}  // namespace tirva
