// Making an object of the class in construction, build.default_const, from the constituents of the
// current figure, build.info->constituents.
#pragma once
#include "figure/construction.h"
#include "figure/valeur.h"

#include <cstdint>
#include <memory>

namespace tirva {

// Makes an object by a method of the class. An identical construction is answered instead, unless
// no_search; *created tells which. final_number: 1 for an ordinary object. Method -1 answers the
// first constituent. Null on failure.
object* construct_object(short method, bool* created, bool compute, short final_number,
                         bool no_search);

// The parts chosen of two parents, the first in the low half, as an object's math_info keeps them.
// position: of the parent, 0 or 1; without an object the others tell.
std::uint32_t mathinfo_to_which(const object* obj, math_info info,
                                const construct_class* construction, const object* parent,
                                int position);

// Clears the marks that matching leaves in the types of a class's methods.
void deselect_class_constits(construct_class* construction);

void draw_object_screen_offscreen(object* obj);  // into both layers

// An empty figure, current from then on, with its undo copy.
std::unique_ptr<tirva_win_info> init_Tobjet();

// The two hidden objects of a new figure: origin and axes. False when one can't be built.
bool construct_axe_invisible();

}  // namespace tirva
