// Which numbers: how the previous edition and the TI-92 family tell which alternative of its
// construction an object is. One number holds a byte for each of the first two parents.
#pragma once
#include "figure/codes.h"
#include "figure/fwd.h"
#include "figure/valeur.h"

#include <cstdint>

namespace tirva {

struct macro_def;
struct macro_object;

enum : std::uint32_t { WHICH_LINKED = 0x8000, WHICH_ENVELOPE = 0x4000 };  // of a locus

// What the meaning of a which number depends on. The parents of a crossing are its two curves.
struct which_context {
    const construct_class* construction = nullptr;
    int method = 0;
    int parent_types[2] = {};
    bool calculator = false;  // the TI-92 family counts along a segment the other way
};
which_context context_of(const construct_method& method, const macro_object& step, bool calculator);

// samples: of a locus.
math_info update_math_info(std::uint32_t which, const which_context& context, int samples);

std::uint32_t mathinfo_to_which_for_save(const object* obj, bool calculator);
std::uint32_t mathinfo_to_which_for_save(const construct_method& method, const macro_object& step,
                                         bool calculator);

// The side or axis that an object is built on at present; some follow a point from side to side.
int part_in_use(const object* obj);

// The places of a macro before its steps, and the step at a place; null at one of those.
std::size_t initial_places(const macro_def& macro);
const macro_object* step_at(const macro_def& macro, std::size_t place);

// The kind that a macro's initial object has as a rule, where it takes several.
int usual_type(int parent_code);

constexpr bool is_round(int type) {
    return type >= TYPE_CIRCLE && type <= TYPE_CONIC;
}

}  // namespace tirva
