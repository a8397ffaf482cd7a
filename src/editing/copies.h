// Order of a figure's objects, and whole-figure copies for Undo.
#pragma once
#include "figure/figure.h"

#include <cstdint>
#include <memory>

namespace tirva {

// Moves objects so that each follows all it needs, after an edit that may have broken that order.
// False when objects need each other: they come last.
bool sort_object_of_tobject();
// The objects in that order; the figure stays as it is. sound: learns the answer.
std::vector<object*> objects_in_order(bool* sound = nullptr);

// Copies the current figure into another, a new one when null. A target that holds k objects gets
// those beyond the k-th only; limit: stop once it holds so many; 0, but in tests.
std::unique_ptr<tirva_win_info> duplicate_struct(std::unique_ptr<tirva_win_info> target,
                                                 std::uint32_t limit);

// The objects of another figure go to the end of the current one, which keeps its own axes and
// table where it has some. The other is left empty.
void take_over_objects(tirva_win_info& other);

// Undo and Redo: the figure takes what its undo copy holds, and the other way round. The record
// stays the same, so whoever refers to the figure needn't know; references to its objects are out
// of date.
void exchange_with_undo_copy(tirva_win_info& figure);

}  // namespace tirva
