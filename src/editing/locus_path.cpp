#include "editing/locus_path.h"

#include "figure/codes.h"
#include "figure/figure.h"
#include "figure/state.h"
#include "figure/store.h"

#include <algorithm>

namespace tirva {

int const_liste_obj_lieu(object* point, object* traced) {
    constexpr std::uint32_t moved = FLAG_MOVING, needed = FLAG_CHOSEN;
    auto& constituents = build.info->constituents;
    constituents.clear();
    init_flag(FLAG_TRANSIENT);
    point->flags |= moved;
    object* last = point;
    while (last && last != traced) {
        last = last->next;
        if (last &&
            std::any_of(last->parents.begin(), last->parents.end(),
                        [](const object* parent) { return parent && parent->flags & moved; }))
            last->flags |= moved;
    }
    if (last && last != point && last->flags & moved) {
        traced->flags |= needed;
        for (object* o = traced; o != point; o = o->prev) {
            if (!(o->flags & needed)) continue;
            if (o->flags & moved) constituents.push_back({o});
            for (object* parent : o->parents)
                if (parent) parent->flags |= needed;
        }
        constituents.push_back({point});
        std::reverse(constituents.begin(), constituents.end());
    }
    init_flag(FLAG_TRANSIENT);
    return int(constituents.size());
}

}  // namespace tirva
