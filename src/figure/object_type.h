// The operations of an object kind.
#pragma once
#include "base/types.h"
#include "figure/fwd.h"
#include "figure/object.h"
#include "figure/valeur.h"

#include <string>
#include <vector>

namespace tirva {

// clang-format off
struct inter_info { std::vector<valeur> val; std::vector<std::uint32_t> num; };  // crossings and their numbers
struct object_type {
    unsigned short number = 0;                       // TYPE_
    std::string type_text{};                         // shown in hints
    void (*draw)(DisplayDevice*, object*) = nullptr;
    int (*distance)(object*, TMPOINT) = nullptr;     // 1 hit, 0 not, never a length; leaves hit.which_part
    void (*point_on)(object* carrier, valeur* point, point_param&, ptsurcode) = nullptr;
    short (*intersection)(object*, object* other, valeur out[2], std::uint32_t number, inter_info* all) = nullptr;  // all: INTER_ALL
};
// clang-format on

// TYPE_ of an object; 0 without one.
inline int type_of(const object* obj) {
    return obj ? obj->type->number : 0;
}
template <typename... Types>
bool is_type(const object* obj, Types... types) {
    return ((type_of(obj) == int(types)) || ...);
}

}  // namespace tirva
