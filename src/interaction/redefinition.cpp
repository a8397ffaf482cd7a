#include "interaction/redefinition.h"

#include "base/lists.h"
#include "base/strings.h"
#include "editing/applications.h"
#include "editing/changes.h"
#include "editing/constructor.h"
#include "editing/deletion.h"
#include "editing/identity.h"
#include "editing/pointer_state.h"
#include "editing/redraw.h"
#include "editing/selection.h"
#include "editing/undo.h"
#include "figure/codes.h"
#include "figure/compute.h"
#include "figure/geometry.h"
#include "figure/macro.h"
#include "figure/registry.h"
#include "figure/state.h"
#include "figure/store.h"
#include "interaction/replacement.h"
#include "platform/alerts.h"
#include "platform/state.h"
#include "rendering/images.h"
#include "tools/matching.h"
#include "tools/stack.h"

#include <algorithm>

namespace tirva {
namespace {

constexpr int FIRST_ITEM = 50001;

void show_figure() {
    FreeAllBitmapBuffers();
    update_offscreen();
    show_anew();
}

// First click: the object, and what becomes of it.

// The classes that make objects of the same kind.
std::vector<construct_class*> possible_classes(const object* obj) {
    if (obj->type->number == TYPE_POINT)
        return {&classe_point, &classe_ptsur, &classe_intersection};
    std::vector<construct_class*> classes;
    for (const auto& construction : build.Tclasse)
        if (construction->type->number == obj->type->number && !construction->name.empty() &&
            !construction->methods.empty() && !construction->methods[0]->definition)
            classes.push_back(construction.get());
    return classes;
}

void make_free_point(object* old) {
    MaJ_UNDO();
    object* free = nullptr;
    {
        const other_construction building(&classe_point);
        build.val_default[0] = value_of(old);
        free = construct_object({.always_new = true});
    }
    if (!free) return;
    free->flags &= ~FLAG_ON_THE_FLY;
    take_looks(free, old);
    replace_everywhere(old, free);
    show_figure();
    end_redefinition();
}

void choose_definition(object** made) {
    matching.point_dynamic_creation = false;
    if (!manage_pt_creation_ambig(made)) return;
    if (pointer.lequel.size() > 1) return ShowMessage(redef_macro_imp);
    object* obj = designated().obj;
    if (!obj) return;
    choice.object_to_redefine = obj;
    choice.count_before = build.info->count;
    deselect_object();
    const auto classes = possible_classes(obj);
    std::vector<popup_item> items;
    auto add = [&](const std::string& text) {
        popup_item& item = items.emplace_back();
        item.id = FIRST_ITEM + int(items.size()) - 1;
        item.text = text;
    };
    for (const construct_class* construction : classes) add(construction->name);
    add(identify_str);
    const int identify = items.back().id;
    const int chosen = my_trackpopupmenu(items, mouse.fig_mouse_pos);
    if (chosen < FIRST_ITEM || chosen > identify) {
        choice.object_to_redefine = nullptr;
        return;
    }
    choice.with_construct_choice = false;
    choice.identification = chosen == identify;
    if (choice.identification) {
        for (unsigned short& code : classe_redef.methods[0]->types)
            if (code != obj->type->number) code |= PARENT_FILLED;
    } else if (classes[std::size_t(chosen - FIRST_ITEM)] == &classe_point) {
        make_free_point(obj);
    } else {
        push_construction(classes[std::size_t(chosen - FIRST_ITEM)]);
        if (obj->type->number == TYPE_POINT) want_crossing_near(at(value_of(obj)));
    }
}

// Second click: the replacement.

void choose_replacement(object** made) {
    matching.point_dynamic_creation = false;
    if (!manage_pt_creation_ambig(made)) return;
    object *replacement = designated().obj, *old = choice.object_to_redefine;
    if (!replacement) return;
    if (!old) return end_redefinition();
    deselect_object();
    init_flag(FLAG_TRANSIENT);
    if (can_take_the_place(replacement, old)) {
        MaJ_UNDO();  // not before: what is given up is no step
        replace(old, replacement, choice.identification);
    } else {
        ShowMessage(redef_imp);
        while (build.info->count > choice.count_before) supp_select_object(build.info->last);
        construction_given_up(build.info);
    }
    end_redefinition();
    show_figure();
}

}  // namespace

signed char select_redef(short* method, object** made) {
    *method = 0;
    choice.with_construct_choice ? choose_definition(made) : choose_replacement(made);
    *made = nullptr;
    return 0;
}

}  // namespace tirva
