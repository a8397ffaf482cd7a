#include "figure/compute.h"

#include "base/strings.h"
#include "figure/codes.h"
#include "figure/construction.h"
#include "figure/labels.h"
#include "figure/object_type.h"
#include "figure/registry.h"
#include "figure/state.h"
#include "platform/figure_view.h"

#include <algorithm>

namespace tirva {
namespace {

// Whether an undefined parent leaves nothing to compute. Tables, loci and calculations look at
// their parents themselves; a text can show an undefined number.
bool undefined_by_parents(const object* obj) {
    const int type = obj->type->number;
    const bool copes =
        type == TYPE_TABLE || type == TYPE_LOCUS || obj->construction == &classe_calculate;
    return std::any_of(obj->parents.begin(), obj->parents.end(), [&](const object* parent) {
        if (!parent) return true;
        if (copes || (type == TYPE_TEXT && parent->type->number == TYPE_NUMBER)) return false;
        return parent->flags & FLAG_UNDEFINED ||
               (type != TYPE_TEXT && parent->display_flags & DISPLAY_UNDEFINED);
    });
}

}  // namespace

std::int64_t work_of(const object* obj) {
    std::int64_t looks = 0;
    for (const object* parent : obj->parents)
        if (parent) looks += std::int64_t(parent->values.size());
    if (obj->construction == &classe_aire) {  // once for all that ask for it
        const auto& asking = obj->parents[0]->children;
        const auto first = std::ranges::find(asking, &classe_aire, &object::construction);
        return first == asking.end() || *first == obj ? looks * looks : looks;
    }
    if (obj->construction == &classe_intersection && obj->parents.size() == 2)  // common points
        looks += std::int64_t(obj->parents[0]->parents.size() * obj->parents[1]->parents.size());
    looks *= std::min<std::int64_t>(obj->parents.size(), 3);  // both ends of a way along a polygon
    return looks + std::int64_t(obj->exe_form.size());
}

void const_obj(object* obj) {
    obj->samples.reset();  // something that it needs may have changed
    obj->finer_samples.reset();
    if (auto compute = method_of(obj).compute) {
        obj->flags &= ~(FLAG_UNDEFINED | FLAG_INFINITY);
        if (!undefined_by_parents(obj)) {
            compute(obj);
        } else {
            obj->flags |= FLAG_UNDEFINED;
            const int type = obj->type->number;  // texts may show it
            if ((type == TYPE_NUMBER || type == TYPE_EQUATION) && obj->text())
                obj->text()->text = NonExistentstr;
        }
    }
    if (!defaults.manage_infinity && obj->flags & FLAG_INFINITY) obj->flags |= FLAG_UNDEFINED;
    obj->settings.smartline_pending = true;  // a line cut to its points takes its margins along
    if (build.lieu_en_cours) return;         // the object only passes here, and is put back
    if (obj->text() && can_be_named(obj) && !printingInProgress())
        attach_name_to_object(obj, false);
}

}  // namespace tirva
