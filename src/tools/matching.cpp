#include "tools/matching.h"

#include "figure/codes.h"
#include "figure/figure.h"
#include "figure/object_type.h"
#include "figure/state.h"

#include <algorithm>

namespace tirva {
namespace {

bool takes(unsigned short code, unsigned short type) {
    return code == type || (code == PARENT_STRAIGHT && type >= TYPE_SEGMENT && type <= TYPE_AXES) ||
           (code == PARENT_SIDE && type >= TYPE_SEGMENT && type <= 6);
}

// Whether every place is filled.
bool is_complete(const construct_method& method) {
    return !method.types.empty() && !(method.types[0] & PARENT_RULED_OUT) &&
           std::all_of(method.types.begin(), method.types.end(), [](unsigned short code) {
               return code & PARENT_FILLED || code == PARENT_ANY_NUMBER;
           });
}

}  // namespace

int marque_deja_montre(construct_method& method, unsigned short type) {
    auto& codes = method.types;
    int count = int(codes.size());
    if (count > 1 && codes[0] == PARENT_ANY_NUMBER) {
        if ((codes[1] & PARENT_TYPE) == type) {
            codes[1] |= PARENT_FILLED;
            return 1;
        }
        count = 0;
    }
    for (int i = 0; i < count; ++i) {
        if (codes[i] & PARENT_ONE_OF) {
            int members = std::min(codes[i] & 0xFFF, count - i - 1);
            auto first = codes.begin() + i + 1, last = first + members,
                 found = std::find(first, last, type);
            codes[i] |= PARENT_FILLED;  // whether or not a member takes the object
            if (found == last) continue;
            std::for_each(first, last, [](unsigned short& code) { code |= PARENT_FILLED; });
            return int(found - codes.begin());
        }
        if (takes(codes[i], type)) {
            codes[i] |= PARENT_FILLED;
            return i;
        }
    }
    for (unsigned short& code : codes) code |= PARENT_RULED_OUT;
    return -1;
}

short search_method(construct_class* construction, object* obj, unsigned short part, bool first,
                    bool record) {
    short complete = -1;
    for (std::size_t i = 0; i < construction->methods.size(); ++i) {
        construct_method& method = *construction->methods[i];
        int place = marque_deja_montre(method, obj->type->number);
        if (record && build.info && place >= 0) {
            auto& slots = build.info->method_slots[&method];
            slots.resize(method.types.size());
            slots[place] = {obj, part};
        }
        if (is_complete(method) && (complete < 0 || !first)) complete = short(i);
    }
    return complete;
}

}  // namespace tirva
