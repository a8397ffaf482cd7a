// Making an object of the class in construction, build.default_const, from the constituents of the
// current figure, build.info->constituents.
#pragma once
#include "figure/construction.h"
#include "figure/valeur.h"

#include <cstdint>
#include <memory>

namespace tirva {

struct construction_options {
    short method = 0;  // of the class; -1 answers the first constituent
    bool compute = true;
    bool always_new = false;  // else an identical construction is answered instead
    short final_number = 1;   // 1 for an ordinary object, 0 for a hidden step of a macro
    bool* created = nullptr;  // learns whether the answer is new
};
object* construct_object(const construction_options& how = {});  // null on failure
object* same_construction(short method);  // that would be answered instead of a new one, or null
bool has_choices(const object* obj);      // its made_with counts

// Whether each of the parents of these kinds finds a place in a method, and each place one of them.
// PARENT_SIDE and PARENT_STRAIGHT stand for any kind that they take.
bool takes_parents(const construct_method& method, const std::vector<int>& kinds);

// The parts chosen of two parents, the first in the low half, as an object's math_info keeps them.
// position: of the parent, 0 or 1; without an object the others tell.
std::uint32_t mathinfo_to_which(const object* obj, math_info info,
                                const construct_class* construction, const object* parent,
                                int position);

// Whether an object of the class can keep which side or axis of a parent was meant.
bool keeps_part_of(const construct_class* construction, int position, int parent_type);

// Clears the marks that matching leaves in the types of a class's methods.
void deselect_class_constits(construct_class* construction);

void draw_object_screen_offscreen(object* obj);  // into both layers

// An empty figure, current from then on, with its undo copy.
std::unique_ptr<tirva_win_info> init_Tobjet();

// The two hidden objects of a new figure: origin and axes. False when one can't be built.
bool construct_axe_invisible();

}  // namespace tirva
