#include "tools/stack.h"

#include "editing/constructor.h"
#include "editing/pointer_state.h"
#include "figure/codes.h"
#include "figure/registry.h"
#include "figure/state.h"
#include "figure/store.h"

namespace tirva {

void push_construction(construct_class* construction) {
    construction_frame frame = suspend_construction(construction);
    for (const picked& p : frame.constituents) {
        frame.chosen.push_back(p.obj->flags & FLAG_CHOSEN);
        p.obj->flags &= ~FLAG_CHOSEN;
    }
    choice.push_redefinition = frame.construction == &classe_redef;
    choice.on_vient_dempiler = true;
    choice.stack_de_construction.push_back(std::move(frame));
}

bool pop_construction() {
    auto& stack = choice.stack_de_construction;
    if (stack.empty()) return false;
    construction_frame frame = std::move(stack.back());
    stack.pop_back();
    for (std::size_t i = 0; i < frame.chosen.size(); ++i)
        if (frame.chosen[i]) frame.constituents[i].obj->flags |= FLAG_CHOSEN;
    resume_construction(std::move(frame));
    choice.on_vient_dempiler = choice.push_redefinition = false;
    return true;
}

void end_redefinition() {
    choice.with_construct_choice = true;
    choice.identification = false;
    choice.object_to_redefine = nullptr;
    deselect_class_constits(&classe_redef);
    init_flag(FLAG_TRANSIENT);
}

}  // namespace tirva
