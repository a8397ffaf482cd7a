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
#include "macros/execution.h"
#include "platform/alerts.h"
#include "platform/figure_view.h"
#include "platform/state.h"
#include "rendering/images.h"
#include "tools/matching.h"
#include "tools/stack.h"

#include <algorithm>

namespace tirva {
namespace {

constexpr int FIRST_ITEM = 50001;

bool has_parent(const object* obj, auto&& test) {
    return std::ranges::any_of(obj->parents,
                               [&](object* parent) { return parent && test(parent); });
}
bool is_in_figure(const object* obj) {  // which may be gone
    for (const object* o = build.info->first; o; o = o->next)
        if (o == obj) return true;
    return false;
}

// Name, look and image go over to the replacement, which then looks as the object did.
void take_looks(object* replacement, object* old) {
    replacement->texts = std::exchange(old->texts, {});
    replacement->text_shown = old->text_shown;
    replacement->label_anchor = old->label_anchor;
    replacement->label_param = old->label_param;
    replacement->label_offset = old->label_offset;
    replacement->settings = old->settings;
    replacement->param_color = old->param_color;
    replacement->param_fillcolor = old->param_fillcolor;
    replacement->image = std::exchange(old->image, nullptr);
    replacement->label_settings = std::exchange(old->label_settings, {});
}

// A macro that was given the object, and all it was given.
struct affected_macro {
    std::shared_ptr<infomacro> application;
    dyn_array_object places;
};

std::vector<affected_macro> macros_given(const object* obj) {
    std::vector<affected_macro> found;
    for (object* o = build.info->first; o; o = o->next)
        if (const auto& a = o->macro_application;
            a && contains(a->initial_objects, obj) &&
            std::ranges::find(found, a, &affected_macro::application) == found.end())
            found.push_back({a, places_given(*a)});
    return found;
}

// Steps may be built on points of what the macro was given, the ends of a vector perhaps. Those of
// its replacement take their places.
void replace_points(const affected_macro& macro) {
    const dyn_array_object places = places_given(*macro.application);
    const auto& definition =
        macro.application->macro->methods[macro.application->method]->definition;
    if (!definition || places.size() != macro.places.size()) return;
    object* o = build.info->first;
    // The objects stand in the order of their steps; some may have been deleted.
    for (const macro_object& step : definition->objects) {
        object* made = o;
        while (made && (made->macro_application != macro.application ||
                        made->construction != step.construction || made->method != step.method))
            made = made->next;
        if (!made) continue;
        o = made->next;
        for (std::size_t i = 0; i < std::min(step.parents.size(), made->parents.size()); ++i)
            if (const std::size_t place = step.parents[i] - 1;
                place < places.size() && made->parents[i] == macro.places[place].obj)
                set_parent(made, i, places[place].obj);
    }
}

// What was built on the object, shows it or hides it does so with the replacement. The object goes.
void replace_everywhere(object* old, object* replacement) {
    const auto application = old->macro_application;
    const bool needed = application && std::ranges::any_of(old->children, [&](object* child) {
                            return child->macro_application == application;
                        });
    const auto macros = macros_given(old);
    update_constits_pos(replacement, build.info->first, old);
    std::ranges::for_each(macros, replace_points);
    parents_changed();
    supp_select_object(old);
    if (needed) take_apart(application);
}

void show_figure() {
    FreeAllBitmapBuffers();
    update_offscreen();
    if (windows.FrontHwnd) windows.FrontHwnd->InvalidateRect(nullptr);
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
    object* free = nullptr;
    {
        const suspended_construction building(&classe_point);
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
    MaJ_UNDO(0);
    active_menu_undo();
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

// How many points that defined the object give way to those of the replacement.
std::size_t redefinition_des_points_parents(const object* old, const object* replacement) {
    auto both = [&](const construct_class& c) {
        return old->construction == &c && replacement->construction == &c;
    };
    const int type = old->type->number;
    const bool by_points =
        has_sides(type) || type == TYPE_ARC || type == TYPE_CIRCLE || type == TYPE_CONIC;
    return both(classe_droite) || both(classe_demidroite) || by_points
               ? std::min(old->parents.size(), replacement->parents.size())
               : 0;
}

bool is_parent_of_same_object(const object* a, const object* b) {
    return std::ranges::any_of(a->children, [&](object* child) { return is_parent_of(child, b); });
}

// A free point that defined the old object alone becomes the point in the same place of the new
// one.
void merge_point(object* point, object* replacement, std::size_t place) {
    if (!is_in_figure(point) || point->construction != &classe_point || is_built_in(point) ||
        is_parent_of(replacement, point) || has_child(point))
        return;
    object* heir = replacement->parents[place % replacement->parents.size()];
    if (!heir || is_parent_of_same_object(heir, point)) return;
    if (heir->texts.empty() && !choice.identification) take_looks(heir, point);
    replace_everywhere(point, heir);
}

// Objects that have become the same construction become one, the older.
void merge_identical_objects() {
    for (object* o = build.info->first; o;) {
        object* twin = accepter(o);
        const bool numbers = o->type->number == TYPE_NUMBER;
        if (!twin || twin == o || !o->index || !twin->index ||
            (numbers && !(o->display_flags & twin->display_flags & DISPLAY_HAS_TEXT))) {
            o = o->next;
            continue;
        }
        object *older = std::min(o, twin, [](auto*a, auto*b) { return a->index < b->index; }),
               *newer = older == o ? twin : o;
        replace_everywhere(newer, older);
        o = build.info->first;
    }
}

void replace(object* old, object* replacement) {
    if (replacement->texts.empty() && !choice.identification) take_looks(replacement, old);
    const_obj(replacement);
    const std::vector<object*> points = old->parents;
    const std::size_t count = redefinition_des_points_parents(old, replacement);
    replace_everywhere(old, replacement);
    for (std::size_t i = 0; i < count; ++i) merge_point(points[i], replacement, i);
    if (choice.identification) merge_identical_objects();
}

void choose_replacement(object** made) {
    matching.point_dynamic_creation = false;
    if (!manage_pt_creation_ambig(made)) return;
    object *replacement = designated().obj, *old = choice.object_to_redefine;
    if (!replacement) return;
    if (!old) return end_redefinition();
    const bool made_for_it = replacement->flags & FLAG_ON_THE_FLY;
    deselect_object();
    const bool depends = depends_on(replacement, old);
    init_flag(FLAG_TRANSIENT);
    if (!depends) {
        replace(old, replacement);
    } else {
        ShowMessage(redef_imp);
        if (made_for_it && replacement != old && !choice.identification)
            supp_select_object(replacement);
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

bool is_parent_of(const object* obj, const object* parent) {
    return contains(obj->parents, parent);
}

}  // namespace tirva
