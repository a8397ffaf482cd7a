#include "plugin/self_check.h"

#include "editing/drag_state.h"
#include "editing/pointer_state.h"
#include "figure/codes.h"
#include "figure/figure.h"
#include "figure/macro_state.h"
#include "figure/state.h"
#include "figure/tool_state.h"
#include "measures/state.h"

#include <algorithm>
#include <unordered_map>
#include <utility>

namespace tirva {

namespace {

struct Check {
    std::unordered_map<const object*, std::uint32_t> places;  // in the list, from 1
    const infomacro* checked = nullptr;  // the objects of one application stand together
    std::vector<std::vector<std::uint32_t>> built_on{};       // by place: who names it as a parent
    std::string fault{};

    void expect(bool holds, std::string_view otherwise) {
        if (!holds && fault.empty()) fault = otherwise;
    }
    void alive(const object* obj, const std::string& owner) {
        if (obj && !places.count(obj)) expect(false, owner + " names an object that is gone");
    }
    void alive(const dyn_array_object& list, const std::string& owner) {
        for (const picked& p : list) alive(p.obj, owner);
    }

    void list(const tirva_win_info& figure) {
        const object* last = nullptr;
        for (const object* o = figure.first; o; last = o, o = o->next) {
            expect(o->in_use && o->type && o->construction && o->prev == last,
                   "the list of objects is broken");
            if (!fault.empty() || !places.emplace(o, places.size() + 1).second) return;
        }
        expect(last == figure.last, "the list of objects does not end with the last one");
    }

    std::string name_of(const object& o) {
        return o.construction->name_us + " " + std::to_string(places[&o]);
    }

    // After links(). A point may have 200,000 children: none is searched for.
    void children(const object& o) {
        std::vector<std::uint32_t> listed;
        for (const object* child : o.children) {
            const auto found = places.find(child);
            if (found == places.end()) return alive(child, name_of(o));
            listed.push_back(found->second);
        }
        std::ranges::sort(listed);
        auto& built = built_on[places[&o]];
        for (auto* list : {&listed, &built})
            list->erase(std::unique(list->begin(), list->end()), list->end());
        if (listed != built) expect(false, name_of(o) + " lists other children than it has");
    }

    void links(const object& o) {
        const std::uint32_t place = places[&o];
        const std::string name = name_of(o);
        for (const object* parent : o.parents) {
            if (!parent) continue;
            const auto found = places.find(parent);
            if (found == places.end()) return alive(parent, name);
            if (found->second >= place)
                return expect(false, name + " comes before one of its parents");
            built_on[found->second].push_back(place);
        }
        for (const insert_object& shown : o.included) alive(shown.object, name);
        for (const object* hidden : o.button_objects) alive(hidden, name);
        for (const inter_point& crossing : o.inter_points) alive(crossing.point, name);
        for (const auto& color : {o.param_color, o.param_fillcolor})
            if (color)
                for (const object* number : {color->red, color->green, color->blue})
                    alive(number, name);
        const infomacro* application = o.macro_application.get();
        if (application && std::exchange(checked, application) != application)
            for (const auto* named : {&application->initial_objects, &application->steps})
                for (const object* obj : *named) alive(obj, name + "'s macro");
    }

    void lists(const tirva_win_info& figure) {
        alive(figure.active_text, "the text being edited");
        alive(figure.axes, "the axes");
        alive(figure.edited_table, "the table being filled");
        alive(figure.constituents, "the construction in progress");
        alive(figure.initial_objects, "the macro being defined");
        alive(figure.final_objects, "the macro being defined");
        alive(figure.own_selection, "the selection");
        alive(*figure.selection, "the list in place of the selection");
        for (const auto& [method, initial] : figure.method_slots) alive(initial, "a macro");
    }

    void tools() {
        alive(pointer.lequel, "the pointer");
        alive(pointer.lequel_pt_sur, "the pointer");
        alive(pointer.lequel_pt_inter, "the pointer");
        alive(pointer.parents_of, "the pointer");
        alive(pointer.object_pointed_in_a_text, "the pointer");
        for (const construction_frame& f : choice.stack_de_construction)
            alive(f.constituents, "a suspended construction");
        alive(choice.object_to_redefine, "the redefinition");
        alive(build.liste_deplace, "the drag");
        alive(drag.obj_move, "the drag");
        alive(drag.placed_text, "the drag");
        for (const object* moved : drag.selection_deplace) alive(moved, "the drag");
        std::vector<animation> animations = drag.objmove;
        animations.push_back(drag.animate_charact);
        for (const animation& a : animations) {
            alive(a.obj, "the animation");
            alive(a.spring, "the animation");
        }
        alive(tool.param_color_object, "the colour tool");
        alive(calc.change_calcul, "the calculator");
        alive(macros.obj_en_replay, "the replay");
    }

    // Marks of an operation go with it.
    void marks(const tirva_win_info& figure) {
        for (const object* o = figure.first; o; o = o->next) {
            const bool chosen = std::any_of(figure.constituents.begin(), figure.constituents.end(),
                                            [o](const picked& p) { return p.obj == o; });
            expect(!(o->flags & FLAG_DELETE), "an object was marked for deletion and stayed");
            expect(chosen || !(o->flags & FLAG_CHOSEN) || !choice.stack_de_construction.empty(),
                   "an object stays marked as chosen");
            const bool moving = o->flags & FLAG_MOVING;
            if (const object* step = macros.obj_en_replay)
                expect(moving == (o->index > step->index), "the replay hides the wrong objects");
            else
                expect(build.drag_en_cours || drag.track_ressort_en_cours || !moving,
                       "an object stays marked as moving");
        }
    }
};

}  // namespace

std::string find_fault(const tirva_win_info& figure) {
    Check check;
    check.list(figure);
    check.built_on.resize(check.places.size() + 1);
    for (const object* o = figure.first; o && check.fault.empty(); o = o->next) check.links(*o);
    for (const object* o = figure.first; o && check.fault.empty(); o = o->next) check.children(*o);
    if (!check.fault.empty()) return check.fault;
    check.lists(figure);
    if (build.info == &figure) check.tools();
    if (build.info == &figure) check.marks(figure);
    if (check.fault.empty() && figure.undo_copy) {
        check.fault = find_fault(*figure.undo_copy);
        if (!check.fault.empty()) check.fault += ", in the undo copy";
    }
    return check.fault;
}

}  // namespace tirva
