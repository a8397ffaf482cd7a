// Mouse events of the figure view. A press designates; a release is a click of the tool in hand
// unless the press became a drag or a long click.
#include "app/editing_box.h"
#include "app/engine.h"
#include "app/view.h"
#include "base/meanwhile.h"
#include "commands/context_menu.h"
#include "commands/dispatcher.h"
#include "commands/enabling.h"
#include "commands/replay.h"
#include "editing/drag_state.h"
#include "editing/move_set.h"
#include "editing/pointer_state.h"
#include "editing/redraw.h"
#include "editing/session.h"
#include "editing/text_entry.h"
#include "figure/codes.h"
#include "figure/figure.h"
#include "figure/macro_state.h"
#include "figure/object_type.h"
#include "figure/registry.h"
#include "figure/state.h"
#include "figure/store.h"
#include "figure/tool_state.h"
#include "interaction/choice.h"
#include "interaction/drag.h"
#include "interaction/loops.h"
#include "interaction/selection_rectangle.h"
#include "interaction/translation.h"
#include "platform/codes.h"
#include "platform/commands.h"
#include "platform/messages.h"
#include "platform/state.h"
#include "platform/system.h"
#include "rendering/drawing_time.h"
#include "texts/active_text.h"
#include "toolbox/state.h"
#include "tools/designation.h"
#include "tools/filters.h"

#include <QApplication>
#include <QMouseEvent>

#include <cstdlib>

namespace tirva {

namespace {

TMPOINT place(const QPointF& p) {
    return {int(p.x()), int(p.y())};
}

tir_EventRecord record(unsigned short what, TMPOINT where) {
    return {what, modifierKeyStatus(), 0, where};
}

// A list is open: the figure takes no part.
bool list_open() {
    return windows.pulldownmenuwindow || mouse.kill_activate_mouse_down;
}

bool fills_designated_table() {
    return build.default_const == &classe_tabulate && build.info->edited_table &&
           build.info->edited_table == designated().obj;
}

// A spring is pulled out of its object, a button from corner to corner; or two clicks do the same.
bool begins_a_pull() {
    return (build.default_const == &classe_spring && build.info->constituents.empty()) ||
           (build.default_const == &classe_button && !choice.text_en_cours && !designated().obj);
}

// How far the pointer is from its press. A tick has no place to compare.
int moved_since_press(const TMPOINT* where) {
    return where ? std::abs(where->x - mouse.last_mouse_down_pos.x) +
                       std::abs(where->y - mouse.last_mouse_down_pos.y)
                 : 0;
}

// The press has become a long click or a drag.
bool long_click_or_drag(const TMPOINT* where) {
    bool building = build.default_const;
    return moved_since_press(where) > (building ? 20 : 6) ||
           mouse_down_since_more_than(building ? 1000 : 500);
}

void refresh_designation() {
    filtre_select(build.default_const);
    pointer.change_cursor_string = true;
}

}  // namespace

unsigned short modifierKeyStatus() {
    unsigned short held = 0;
    for (unsigned short mod : {MOD_SHIFT, MOD_COMMAND, MOD_OPTION})
        if (sys->modifierKeyDown(mod)) held |= mod;
    return held;
}

// Acts on a figure that stays behind the one in front, as a click here would find it: with the
// Pointer in hand. What the front figure selects or builds stays as it is.
template <class Act>
void FigureView::visit(Act act) {
    ViewLock lock(this);
    if (!lock || !figure || !build.info || build.drag_en_cours || macros.en_replay_const ||
        list_open())
        return;
    {
        const current_figure_guard current(figure.get());
        const meanwhile front(windows.FrontHwnd, this);
        const meanwhile construction(build.default_const, nullptr);
        const meanwhile no_tool(tool.current_tool, TOOL_POINTER);
        const meanwhile no_mask(tool.current_graph_tool, 0);
        const meanwhile pointed(pointer, {});
        const meanwhile no_rectangle(view.rect_de_selection, false);
        filtre_select(nullptr);
        act();
    }
    refresh_designation();
}

void FigureView::cursorSelect(TMPOINT where) {
    globalToLocalDDM(where);
    curseur_select(where);
}

// Press.

void FigureView::mouseDown(const TMPOINT* event_place, bool double_click) {
    setCurrentView();
    update_mouse_modifiers(EV_PRESS);
    ViewLock lock(this);
    if (!lock || !figure) return;
    TMPOINT where = event_place ? *event_place : mouse.fig_mouse_pos;
    mouse.last_mouse_down_tm = sys->getTickCount();
    mouse.last_mouse_down_pos = mouse.fig_mouse_pos = where;
    mouse.DoubleClic = double_click;
    if (!list_open()) {
        if (bars.special_menu_config) {
            if (windows.ToolbarWindow)
                sys->postMessage(windows.ToolbarWindow->weak(), WM_USER, USER_CHOOSE_TOOL,
                                 BACK_TO_POINTER);
        } else {
            mouse.long_clic_or_drag = mouse.dont_care_on_fly_drag = false;
            pointer.change_cursor_string = true;
            cursorSelect(where);
            auto event = record(EV_PRESS, where);
            if (sys->modifierKeyDown(MOD_COMMAND))
                translate(where, false);
            else
                press_tool(event);
            my_adjustmenu();
        }
    }
    CheckFigureTimer();
}

// Most tools wait for the release. At the press they act where the user must choose first.
void FigureView::press_tool(tir_EventRecord& event) {
    bool ran = pointer.ambiguite;
    switch (tool.current_tool) {
        case TOOL_CONSTRUCTION:
            pulls = begins_a_pull();
            ran = ran || pulls || pointer.with_showing || fills_designated_table() ||
                  (build.default_const == &classe_redef && choice.with_construct_choice);
            if (ran) object_construction_loop(event);
            break;
        case TOOL_POINTER:
        case TOOL_TRACE:
        case TOOL_MACRO:
        case TOOL_COLOR_NUMBER:
            if (!ran) break;
            object_selection_drag_loop(event);
            if (windows.FrontHwnd) windows.FrontHwnd->setFocus();
            mouse.mouse_is_down = false;
            break;
        case TOOL_FIX:
        case TOOL_ATTRIBUTE:
            if (ran) object_graphic_change_loop(event);
            break;
        case TOOL_ANIMATION:
        case TOOL_MULTI_ANIMATION: {
            ran = false;
            bool running = build.drag_en_cours;
            if (running) {
                mouse.mouse_is_down = true;
                sendMessage(WM_LBUTTONUP, 0, 0);
            }
            if (!running || tool.current_tool == TOOL_ANIMATION) object_selection_drag_loop(event);
            break;
        }
        default:
            ran = false;
    }
    if (ran) refresh_designation();
}

// Moves.

void FigureView::mouseDragged(TMPOINT where) {
    update_mouse_modifiers(EV_MOVE);
    ViewLock lock(this);
    if (!lock || !figure) return;
    if (windows.FrontHwnd != this || list_open()) {
        sys->my_setcursor(mouse.arrow);
    } else if (!bars.special_menu_config) {
        track(&where);
    }
    CheckFigureTimer();
}

void FigureView::TirvaMouseMoved(const TMPOINT* where) {
    if (mouse.mouse_is_down && where) return;
    if (where) update_mouse_modifiers(EV_MOVE);
    ViewLock lock(this);
    if (!lock || !figure) return;
    if ((where && windows.FrontHwnd != this) || list_open()) {
        sys->my_setcursor(mouse.arrow);
    } else if (!bars.special_menu_config) {
        track(where);
    }
    CheckFigureTimer();
}

// Goes on with what is under way; else shows what the pointer means.
void FigureView::track(const TMPOINT* where) {
    auto event = record(EV_MOVE, mouse.fig_mouse_pos);
    if (build.drag_en_cours) {
        dragging(event, drag.obj_move);
        save_file_step_session(figure.get(), STEP_MOVE);
    } else if (view.select_rect_en_cours) {
        track_select_rect(event.where, !mouse.mouse_is_down);
    } else if (view.translate_en_cours) {
        if (where) translate(event.where, false);
    } else if (drag.track_ressort_en_cours) {
        deplace(event, drag.obj_move);
        save_file_step_session(figure.get(), STEP_ANIMATION);
    } else if (mouse.mouse_is_down) {
        hold(where);
    } else {
        cursorSelect(event.where);
    }
}

// The button is held and nothing is under way yet.
void FigureView::hold(const TMPOINT* where) {
    switch (tool.current_tool) {
        case TOOL_CONSTRUCTION:
        case TOOL_TRACE:
        case TOOL_FIX:
        case TOOL_ATTRIBUTE:
            if (long_click_or_drag(where) && drag_on_the_fly())
                hold(where);
            else
                cursorSelect(mouse.fig_mouse_pos);
            break;
        case TOOL_POINTER:
        case TOOL_MACRO:
            if (long_click_or_drag(where)) {
                const drawing_time time;  // of the picture before the first step, too
                auto event = record(EV_PRESS, mouse.last_mouse_down_pos);
                mouse.long_clic_or_drag = true;
                object_selection_drag_loop(event);
                if (build.drag_en_cours) track(where);  // this move may be the only one
            }
            break;
        default:
            break;
    }
}

// An object can be dragged without leaving the tool: the pointer is borrowed until the release.
// False when nothing would move.
bool FigureView::drag_on_the_fly() {
    if (mouse.dont_care_on_fly_drag || !on_fly_switch_to_pointer()) return false;
    auto former_tool = tool.current_tool;
    auto former_pointer = tool.current_pointeur;
    auto* former_class = build.default_const;
    auto* text = build.info->active_text;
    auto event = record(EV_PRESS, mouse.last_mouse_down_pos);

    tool.current_tool = TOOL_POINTER;
    tool.current_pointeur = POINTER_TRANSLATE;
    build.default_const = nullptr;
    change_active_text(nullptr);
    refresh_designation();
    cursorSelect(mouse.last_mouse_down_pos);
    tool.current_tool = former_tool;
    tool.current_pointeur = former_pointer;
    build.default_const = former_class;

    if (!pointer.ambiguite && designated().obj &&
        former_liste_deplace(event, designated().obj, false, true)) {
        return_on = tool.last_choice;
        choix_menu(BACK_TO_POINTER);
        return true;
    }
    refresh_designation();
    cursorSelect(mouse.last_mouse_down_pos);
    mouse.dont_care_on_fly_drag = true;
    dispose_liste_deplace();
    resume_active_text(text);
    return false;
}

// Release.

bool FigureView::in_marker(TMPOINT where) {
    if (!replay_is_offered(figure.get()) && !windows.WSpring) return false;
    auto corner = InitDisplayTriangle(this);
    return where.x > 0 && where.x <= corner[2].x && where.y > corner[0].y && where.y <= corner[1].y;
}

void FigureView::mouseUp(const TMPOINT* where) {
    const bool used_up = where && !mouse.mouse_is_down;  // a menu took the press
    update_mouse_modifiers(EV_RELEASE);
    ViewLock lock(this);
    if (!lock || !figure) return;
    if (where) mouse.fig_mouse_pos = *where;
    if (!list_open()) {
        if (bars.special_menu_config) return;
        end_click(where, used_up);
    } else if (!windows.pulldownmenuwindow) {
        mouse.kill_activate_mouse_down = false;
    }
    if (where) TirvaMouseMoved(where);
    CheckFigureTimer();
}

void FigureView::end_click(const TMPOINT* where, bool used_up) {
    auto event = record(EV_RELEASE, mouse.fig_mouse_pos);
    bool from_kernel = std::exchange(animIsDemanded, false);
    bool moved_view = std::exchange(view.translate_en_cours, false);
    if (build.drag_en_cours) {
        mouse.mouse_is_down = false;
        dragging(event, drag.obj_move);
        save_file_step_session(figure.get(), STEP_MOVE_END);
    } else if (view.select_rect_en_cours) {
        track_select_rect(event.where, true);
    } else if (moved_view) {
        save_file_step_session(figure.get(), STEP_TRANSLATE);
    } else if (drag.track_ressort_en_cours) {
        deplace(event, drag.obj_move);
        save_file_step_session(figure.get(), STEP_ANIMATION_END);
    } else if (where && !from_kernel && in_marker(*where) && in_marker(mouse.last_mouse_down_pos)) {
        if (windows.WSpring) windows.WSpring->sendMessage(WM_CLOSE, 0, 0);
        replay_construction();
    } else {
        cursorSelect(event.where);
        event = record(EV_PRESS, event.where);
        used_up |= std::exchange(pulls, false) && moved_since_press(where) <= 6;
        if (!used_up) click_tool(event);
    }
    if (!build.drag_en_cours && return_on) choix_menu(std::exchange(return_on, 0));
    refresh_designation();
    my_adjustmenu();
}

void FigureView::click_tool(tir_EventRecord& event) {
    switch (tool.current_tool) {
        case TOOL_CONSTRUCTION:
            if (!fills_designated_table()) object_construction_loop(event);
            break;
        case TOOL_POINTER:
        case TOOL_TRACE:
        case TOOL_MACRO:
        case TOOL_COLOR_NUMBER:
            pointer.patch_special_transparenc = true;
            object_selection_drag_loop(event);
            pointer.patch_special_transparenc = false;
            break;
        case TOOL_FIX:
        case TOOL_ATTRIBUTE:
            object_graphic_change_loop(event);
            break;
        default:
            break;
    }
}

// What Qt sends.

void FigureView::mousePressEvent(QMouseEvent* event) {
    if (event->button() != Qt::LeftButton || textEditor->takeGrip(event->pos())) return;
    engine().closeSplasher();
    TMPOINT where = place(event->position());
    mouseDown(&where, event->type() == QEvent::MouseButtonDblClick);
}

// The right button, or the Menu key. Where the pointer is on nothing the key means the selection.
void FigureView::contextMenuEvent(QContextMenuEvent* event) {
    engine().closeSplasher();
    setCurrentView();
    ViewLock lock(this);
    if (!lock || !figure || mouse.mouse_is_down || list_open() || windows.FrontHwnd != this ||
        !can_be_chosen(CMD_POINTER))
        return;
    const bool by_key = event->reason() == QContextMenuEvent::Keyboard;
    if (by_key && textEditor->is_open())
        return editing_box_menu(place(textEditor->caretRect().bottomLeft()));
    if (!by_key) mouse.fig_mouse_pos = place(event->pos());
    const bool inside = rect().contains(mouse.fig_mouse_pos.x, mouse.fig_mouse_pos.y);
    if (tool.current_tool != TOOL_POINTER || build.drag_en_cours || bars.special_menu_config)
        return;
    pointer.change_cursor_string = true;
    pointer.lequel.clear();
    pointer.ambiguite = false;
    if (inside) cursorSelect(mouse.fig_mouse_pos);
    if (by_key && pointer.lequel.empty() && figure->selection->size() == 1)
        pointer.lequel = *figure->selection;
    do_contextual_menu(inside ? mouse.fig_mouse_pos : place(rect().center()));
    my_adjustmenu();
    CheckFigureTimer();
}

void FigureView::mouseMoveEvent(QMouseEvent* event) {
    if (event->buttons() & Qt::LeftButton && textEditor->pullGrip(event->pos())) return;
    left = false;
    if (windows.FrontHwnd && windows.FrontHwnd != this && !event->buttons() && !mouse.mouse_is_down)
        return visit([&] { cursorSelect(place(event->position())); });
    mouse.last_mouse_pos = mouse.fig_mouse_pos;
    mouse.mouse_tic = mouse.mouse_toc;
    mouse.mouse_toc = sys->getTickCount();
    mouse.fig_mouse_pos = place(event->position());
    if (event->buttons() & Qt::LeftButton) {
        mouseDragged(mouse.fig_mouse_pos);
    } else if (std::exchange(mouse.mouse_is_down, false)) {  // a dialog took the release
        TMPOINT where = mouse.last_mouse_pos;
        mouseUp(&where);
    } else if (!printing) {
        TirvaMouseMoved(&mouse.fig_mouse_pos);
    }
}

// The hint goes with the pointer. An open menu has its own way of looking at the figure.
void FigureView::leaveEvent(QEvent*) {
    if (windows.FrontHwnd != this) return InvalidateRect(nullptr);
    left = mouse.mouse_is_down || !mouse.track_popup_done || list_open();
    if (left) return;
    mouse.fig_mouse_pos = {-1, -1};
    TirvaMouseMoved(&mouse.fig_mouse_pos);
}

void FigureView::mouseReleaseEvent(QMouseEvent* event) {
    if (event->button() != Qt::LeftButton || textEditor->stopResizing()) return;
    TMPOINT where = place(event->position());
    mouseUp(&where);
}

// One line moves the figure by 5 pixels. What is less than a pixel waits for the next event.
void FigureView::wheelEvent(QWheelEvent* event) {
    if (windows.FrontHwnd && windows.FrontHwnd != this) return visit([&] { wheelEvent(event); });
    update_mouse_modifiers(EV_MOVE);
    ViewLock lock(this);
    if (!lock || !figure || view.translate_en_cours) return;
    constexpr int line = 5;
    wheel_rest += QPointF(event->angleDelta()) / 120 * QApplication::wheelScrollLines() * line;
    TMPOINT from = place(event->position());
    TMPOINT step = place(wheel_rest);
    wheel_rest -= QPointF(step.x, step.y);
    view.translate_en_cours = true;
    view.move_figure = false;
    view.ancp = from;
    translate({from.x + step.x, from.y + step.y}, false);
    view.translate_en_cours = false;
}

}  // namespace tirva
