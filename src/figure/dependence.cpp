#include "figure/dependence.h"

#include "figure/figure.h"
#include "figure/state.h"

namespace tirva {

object_set with_dependants(object_set changed, unsigned needs) {
    const auto follows = [&](const object* needed) { return changed.contains(needed); };
    for (const object* o = build.info->first; o; o = o->next)
        if (needs_any(o, needs, follows)) changed.insert(o);
    return changed;
}

bool depends_on(const object* obj, const object* other) {
    return with_dependants({other}).contains(obj);
}

}  // namespace tirva
