// Making an object of the class in construction, build.default_const, from the constituents of the
// current figure, build.info->constituents.
//
// construct_object also reads what its callers, or earlier clicks, have set:
// - build.val_default: its first values, and build.nb_needed_val: how many, for NB_VARIABLE.
// - The new object takes these along, and the next one finds them empty: build.info_suppl_spring (a
//   spring); build.line_reach (a line or ray); calc.formule_str and calc.exe_form, whose unit is
//   calc.unite_formule (a calculation); build.made_with (what has_choices). An expression copies
//   calc.formule_str.
// - textedit.text_left and its neighbours: the frame of its text.
// - defaults: its looks. reading.en_lecture and macros.execute_macro: whether a user builds it, who
//   may hold Option.
#pragma once
#include "editing/pointer_state.h"
#include "figure/construction.h"
#include "figure/valeur.h"

#include <cstdint>
#include <memory>
#include <utility>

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

// Another class is built from now on. The answer holds the former one with its constituents and
// values, for resume_construction. Of the rest above, nothing waits that another class would take.
construction_frame suspend_construction(construct_class* construction,
                                        dyn_array_object constituents = {});
void resume_construction(construction_frame suspended);

// Another class is built until the end of the block.
class other_construction {
public:
    explicit other_construction(construct_class* construction, dyn_array_object constituents = {})
        : suspended(suspend_construction(construction, std::move(constituents))) {}
    ~other_construction() { resume_construction(std::move(suspended)); }
    other_construction(const other_construction&) = delete;

private:
    construction_frame suspended;
};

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

// Clears the marks that matching leaves in the types of a class's methods: which places are filled.
void deselect_class_constits(construct_class* construction);

// The class's methods are matched within a block that begins without marks and leaves none.
class temporary_marks {
public:
    explicit temporary_marks(construct_class* construction) : marked(construction) {
        deselect_class_constits(marked);
    }
    ~temporary_marks() { deselect_class_constits(marked); }
    temporary_marks(const temporary_marks&) = delete;

private:
    construct_class* marked;
};

void draw_object_screen_offscreen(object* obj);  // into both layers

// An empty figure, current from then on.
std::unique_ptr<tirva_win_info> init_Tobjet();

// The two hidden objects of a new figure: origin and axes. False when one can't be built.
bool construct_axe_invisible();

}  // namespace tirva
