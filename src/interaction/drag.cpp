#include "interaction/drag.h"

#include "editing/changes.h"
#include "editing/constructor.h"
#include "editing/description.h"
#include "editing/drag_state.h"
#include "editing/intersection_sets.h"
#include "editing/move_set.h"
#include "editing/partial_redraw.h"
#include "editing/redraw.h"
#include "editing/springs.h"
#include "editing/traces.h"
#include "editing/undo.h"
#include "figure/codes.h"
#include "figure/compute.h"
#include "figure/geometry.h"
#include "figure/object_type.h"
#include "figure/registry.h"
#include "figure/state.h"
#include "figure/store.h"
#include "figure/tool_state.h"
#include "interaction/animation.h"
#include "interaction/long_way.h"
#include "interaction/movers.h"
#include "interaction/spring_palette.h"
#include "platform/alerts.h"
#include "platform/codes.h"
#include "platform/commands.h"
#include "platform/figure_view.h"
#include "platform/system.h"
#include "rendering/codes.h"
#include "rendering/drawing_time.h"
#include "rendering/layers.h"
#include "rendering/layers_state.h"
#include "texts/codes.h"
#include "texts/naming.h"
#include "texts/state.h"
#include "texts/text_view.h"
#include "tools/handlers.h"
#include "tools/included_numbers.h"

#include <algorithm>

namespace tirva {
namespace {

bool starts_springs(const tir_EventRecord& event) {
    return event.what == EV_KEY && (event.message == KEY_RETURN || event.message == KEY_ENTER);
}

// Start.

// The pointer's place, or the first step of an animation.
void init_value_for_move(const tir_EventRecord& event) {
    drag.move_beginning = true;
    drag.ev_beginning = event;
    drag.manage_keydown = event.what == EV_KEY;
    if (drag.manage_keydown) return;
    const RPoint where = at(figure_point(event.where));
    if (is_animation_tool()) return prepare_animation_steps(where);
    drag.dir_initiale = where - drag.animate_charact.centre;
    drag.mouse = where;
}

// What moves leaves the static layer.
void draw_layers_for_drag() {
    const drawing_time time;
    object* table = build.info->edited_table;
    const bool part_moves =
        table && table->flags & FLAG_MOVING && textedit.part_of_table_to_draw != TABLE_ALL;
    if (part_moves) {  // the rest of it stays
        table->flags &= ~FLAG_MOVING;
        textedit.part_of_table_to_draw ^= TABLE_ALL;
    }
    update_offscreen();
    if (part_moves) {
        table->flags |= FLAG_MOVING;
        textedit.part_of_table_to_draw ^= TABLE_ALL;
    }
    redraw_what_moves();
}

bool start_drag(tir_EventRecord& event, object* obj) {
    begin_undo();
    build.drag_en_cours = true;
    draw_layers_for_drag();
    if (tool.current_tool != TOOL_MULTI_ANIMATION) init_value_for_move(event);
    drag.obj_move = obj;
    drag.work_of_loci = 0;
    remember_crossings();
    look_for_marks_on_curves();
    if (drag.cursor_during_drag) sys->my_setcursor(drag.cursor_during_drag);
    return true;
}

// A spring follows the pointer. Let go, it moves its object at once or waits for the others.
bool pull_spring(tir_EventRecord& event, object* obj) {
    if (track_ressort(event.where, event.what == EV_RELEASE)) return true;
    const bool pulled = !is_null(drag.dir_translate);
    drag.animate_charact.obj = obj;
    if (tool.current_tool == TOOL_ANIMATION) {
        if (pulled) return start_drag(event, obj);
        dispose_liste_deplace();
    } else if (pulled && obj) {
        drag.objmove.push_back(drag.animate_charact);
    }
    return true;
}

bool start_springs(tir_EventRecord& event, object* obj) {
    if (!set_up_springs()) return false;
    release_all_springs();
    start_drag(event, obj);
    set_palette_stop();
    return true;
}

// A name label, the end of a cut line, or objects: the first that agrees to move.
bool find_what_moves(tir_EventRecord& event, object* obj) {
    drag.grip = {};
    object* held = obj;
    if (!is_animation_tool() && obj) {
        drag.move_a_label = move_label(0, held, event);
        if (!drag.move_a_label) drag.move_a_smartline_end = move_smartline_end(0, held, event);
        if (drag.move_a_label || drag.move_a_smartline_end) return true;
    }
    return former_liste_deplace(event, obj, false, event.what != EV_KEY);
}

// A number shown inside a text is held by that text, unless it is the one being changed.
object* holder_of(object* obj, const tir_EventRecord& event) {
    if (is_animation_tool() || event.what == EV_KEY || !obj || obj->type->number != TYPE_NUMBER ||
        !(obj->display_flags & DISPLAY_IN_TEXT) || obj == build.info->active_text)
        return obj;
    return text_contenu_ou_obj(obj);
}

bool init_deplacement(tir_EventRecord& event, object* obj) {
    drag.cursor_during_drag = mouse.cursor_drag;
    if (drag.track_ressort_en_cours) return pull_spring(event, obj);
    drag.move_a_label = drag.move_a_smartline_end = drag.deja_contraint = false;
    drag.animate_charact.centre_pinned = false;
    drag.correction = {1, 0};

    obj = holder_of(obj, event);
    const bool several = tool.current_tool == TOOL_MULTI_ANIMATION;
    if (several && starts_springs(event) && !drag.objmove.empty()) return start_springs(event, obj);
    if (!find_what_moves(event, obj)) return false;
    if (!is_animation_tool() || (several && event.what == EV_KEY)) return start_drag(event, obj);
    if (several) {  // a new spring takes the place of the object's former one
        dispose_liste_deplace();
        std::erase_if(drag.objmove, [&](const animation& a) { return a.obj == obj; });
        show_anew();
    }
    drag.obj_move = obj;
    return pull_spring(event, obj);
}

// Steps.

// Where the pointer has come to. False while the next step of an animation is not due.
bool incremente_value_for_move(const tir_EventRecord& event) {
    if (event.what == EV_RELEASE) return true;
    if (is_animation_tool()) return advance_animation();
    RPoint where = at(figure_point(event.where));
    const animation& turn = drag.animate_charact;
    const bool turns = tool.current_pointeur == POINTER_ROTATE || turn.centre_pinned;
    if (turns && event.modifiers & MOD_SHIFT) {
        RPoint arm = where - turn.centre;
        constr(arm, false);
        where = turn.centre + arm;
    }
    drag.delta = where - drag.mouse;
    drag.mouse = where;
    return true;
}

signed char move(object* obj, tir_EventRecord& event) {
    if (drag.move_a_label) return move_label(1, obj, event);
    if (drag.move_a_smartline_end) return move_smartline_end(1, obj, event);
    auto mover = method_of(obj).drag;
    return mover ? mover(1, obj, event) : NOTHING_MORE;
}

struct step_result {
    bool moved = false, goes_on = false;
    void add(signed char answer) {
        moved |= answer == MOVED;
        goes_on |= answer != NOTHING_MORE;
    }
};

// Every spring has its own pace. All end with the first that has arrived.
step_result step_springs(tir_EventRecord& event) {
    step_result result;
    bool arrived = false;
    for (animation& a : drag.objmove) {
        drag.animate_charact = a;
        const signed char answer = incremente_value_for_move(event) ? move(a.obj, event) : NOT_NOW;
        result.add(answer);
        arrived |= answer == NOTHING_MORE;
        a = drag.animate_charact;
    }
    if (arrived) result.goes_on = false;
    return result;
}

void take_selection_rectangle_along() {
    for (TMPOINT* corner : {&view.rect_de_selectionHG, &view.rect_de_selectionBD}) {
        corner->x += int(drag.delta.x);
        corner->y += int(drag.delta.y);
    }
}

step_result step_objects(tir_EventRecord& event) {
    step_result result;
    if (!incremente_value_for_move(event)) {
        result.add(NOT_NOW);
        return result;
    }
    const auto nodes =
        drag.selection_deplace.empty() ? std::vector{build.liste_deplace} : drag.selection_deplace;
    for (object* obj : nodes)
        if (obj) result.add(move(obj, event));
    if (result.goes_on && view.rect_de_selection && !drag.selection_deplace.empty())
        take_selection_rectangle_along();
    return result;
}

void compute_what_moves() {
    if (drag.move_a_label || drag.move_a_smartline_end) return;
    for (object* o = build.info->first; o; o = o->next)
        if (o->flags & FLAG_MOVING && o != drag.placed_text) const_obj(o);
}

bool is_selected(const object* obj) {
    return obj && std::ranges::count(*build.info->selection, obj, &picked::obj);
}

// A press that moves nothing is no step for Undo. What moves because the figure was opened is no
// change to save.
void record_first_movement() {
    if (!build.info->before_construction) return;
    const bool unasked = std::exchange(springs.start_with_figure, false) &&
                         tool.current_tool == TOOL_MULTI_ANIMATION && !build.info->modified;
    record_begun(ONLY_MOVED);
    if (unasked) _undo_dirty(build.info);
}

bool step(tir_EventRecord& event) {
    const bool springs = tool.current_tool == TOOL_MULTI_ANIMATION;
    const before_a_trace before;
    const long_way way;
    const step_result result = springs ? step_springs(event) : step_objects(event);
    if (result.moved) {
        record_first_movement();
        drag.nouvelle_valeur_parceque_bouge = true;
        way.compute(compute_what_moves);
        const object* table = build.info->edited_table;
        if (is_animation_tool() && is_selected(table) && !table->parents.empty()) {
            if (build.info->modified) _do_dirty(build.info);  // else the figure moves by itself
            add_table_row();
        }
        redraw_what_moves();
        before.draw_marked_object();
        if (springs && nouveaux_ressorts()) {
            draw_layers_for_drag();
            look_for_marks_on_curves();
        }
    }
    if (!result.goes_on) build.drag_en_cours = false;
    return result.moved;
}

// A number that was moved onto the text being edited goes into it, at the caret.
void drop_number() {
    object *number = drag.obj_move, *text = build.info->active_text;
    const bool moved = !build.info->before_construction && drag.selection_deplace.empty();
    if (!moved || is_animation_tool() || !is_type(number, TYPE_NUMBER) || !is_type(text, TYPE_TEXT))
        return;
    if (TErec* te = text->text(); te && !windows.texteditwindow) {  // no caret is shown: the end
        regenrtfFromFileInfoStringTextIfNec(*te);
        te->sel_start = te->sel_end = int(te->source.text.size());
    }
    if (introduce_number_in_text(number, text, false)) _do_dirty(build.info), parents_changed();
}

void end_drag() {
    drag.crossings_at_start.clear();
    dispose_animateinfo();
    dispose_liste_deplace();
    update_offscreen();
    transfert_screens();
    sys->my_setcursor(mouse.cursor_cross);
}

// The keys + and - make animations faster and slower.
bool change_pace(std::uint32_t key) {
    const int change = key == '+' ? -1 : key == '-' ? 1 : 0;
    for (animation& a : drag.objmove) a.deltat = std::max(1, a.deltat + change);
    drag.animate_charact.deltat = std::max(1, drag.animate_charact.deltat + change);
    return false;
}

}  // namespace

bool deplace(tir_EventRecord& event, object* obj) {
    if (!build.info || build.drag_en_cours) return false;
    if (init_deplacement(event, obj)) return true;
    dispose_animateinfo();
    dispose_liste_deplace();
    return false;
}

bool dragging(tir_EventRecord& event, object*) {
    if (!build.drag_en_cours || !build.info) return false;
    if (event.what == EV_KEY) return change_pace(event.message);
    const bool row_is_shown = std::int32_t(drag.table_row_shown_until - sys->getTickCount()) > 0;
    if (event.what != EV_RELEASE && drag.table_row_shown_until && row_is_shown) return false;
    drag.table_row_shown_until = 0;
    const bool moved = step(event);
    if (build.drag_en_cours) return moved;
    drop_number();
    end_drag();
    return moved;
}

bool apply_key(tir_EventRecord& key, object* obj) {
    if (build.drag_en_cours || is_animation_tool()) return false;
    obj = holder_of(obj, key);
    const bool taken = find_what_moves(key, obj);
    if (taken) {
        init_value_for_move(key);
        look_for_marks_on_curves();
        const long_way way;
        tir_EventRecord tick{.where = key.where};
        move(build.liste_deplace, tick);
        if (obj->construction == &classe_nombre) {  // its digits don't tell the values in between
            const_obj(obj);
            drag.placed_text = obj;
        }
        way.compute(compute_what_moves, true);
        layers.offscreenhaschanged = true;
    }
    end_drag();
    return taken;
}

void add_table_row() {
    object* table = build.info->edited_table;
    const_table_manuel(table);
    textedit.part_of_table_to_draw = TABLE_LAST_ROW;
    draw_object_screen_offscreen(table);
    textedit.part_of_table_to_draw = TABLE_ALL;
}

}  // namespace tirva
