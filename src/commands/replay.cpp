#include "commands/replay.h"

#include "base/strings.h"
#include "base/utf8.h"
#include "editing/description.h"
#include "editing/drag_state.h"
#include "editing/redraw.h"
#include "editing/selection.h"
#include "figure/codes.h"
#include "figure/construction.h"
#include "figure/figure.h"
#include "figure/macro_state.h"
#include "figure/object_type.h"
#include "figure/registry.h"
#include "figure/store.h"
#include "figure/tool_state.h"
#include "files/management.h"
#include "interaction/choice.h"
#include "interaction/spring_palette.h"
#include "platform/alerts.h"
#include "platform/application.h"
#include "platform/commands.h"
#include "platform/figure_view.h"
#include "platform/system.h"
#include "rendering/layers_state.h"
#include "texts/drawing.h"
#include "toolbox/tool_icons.h"
#include "tools/designation.h"

namespace tirva {

namespace {

constexpr std::uint32_t FIRST_STEP = 3;  // after origin and axes
constexpr int REPLAY_TIMER = 10;

// Describing.

// Empty when it has none.
std::string label_cut(object* obj, int characters) {
    const std::string label = readable(obj, build_object_name(obj));
    std::size_t end = 0;
    while (characters-- > 0) end += _mbclen(label, end);
    return end < label.size() ? label.substr(0, end) + "..." : label;
}

std::string called(object* parent) {
    const std::string label = label_cut(parent, 8);
    const std::string& kind = parent->type->type_text;  // "This point"
    return label.empty() ? kind.substr(kind.find(' ') + 1) + " _" : label;
}

std::string parents_listed(const object* obj) {
    constexpr std::size_t most = 4;
    std::vector<object*> parents;
    if (obj->type->number != TYPE_TEXT) parents = named_parents(obj);
    std::erase(parents, nullptr);
    std::string listed = " ";
    for (std::size_t i = 0; i < parents.size() && i < most; i++)
        listed += (i ? between_names() : "") + called(parents[i]);
    return parents.size() > most ? listed + "..." : listed;
}

// Stepping.

// A macro's password is asked for at its first hidden step.
bool can_be_shown_replay_testpassword(const object* obj) {
    if (macros.show_macrosteps && !obj->final_number && obj->macro_application)
        ask_macro_password(*obj->macro_application->macro);
    return can_be_shown_replay(obj);
}

// The next step that way; the same when there is none.
object* step_from(object* from, object* object::*way) {
    for (object* obj = from->*way; obj && obj->index >= FIRST_STEP; obj = obj->*way)
        if (can_be_shown_replay_testpassword(obj)) return obj;
    return from;
}

// Drawing leaves out all that is marked as moving.
void update_with_new_object(DialogItems& items, object* step) {
    macros.obj_en_replay = step;
    init_flag(FLAG_MOVING);
    for (object* later = step->next; later; later = later->next) later->flags |= FLAG_MOVING;
    deselect_object();
    build.info->selection->push_back({step});  // select_object would press a button
    update_offscreen();
    curseur_select(figure_point(mouse.fig_mouse_pos));  // shows it, highlighted
    update_figure_description(windows.FrontHwnd);
    items.setDlgItemText(REPLAY_LINE, build_string_for_obj(step));
}

void open_panel(DialogItems& items) {
    items.setIcon(REPLAY_FIRST, {.icon = &icon_named("first_step"), .size = 24});
    items.setIcon(REPLAY_BACK, {.icon = &icon_named("step_back"), .size = 24});
    items.setIcon(REPLAY_FORWARD, {.icon = &icon_named("step_forward"), .size = 24});
    items.setIcon(REPLAY_LAST, {.icon = &icon_named("last_step"), .size = 24});
    items.tirvaShowWindow(REPLAY_ANIMATE, build.info->animate_on_open);
    items.focusItem(REPLAY_FORWARD);
    update_with_new_object(items, build.info->last);
}

void carry_out(DialogItems& items, std::intptr_t item) {
    object* now = macros.obj_en_replay;
    switch (item) {
        case REPLAY_FIRST:
            return update_with_new_object(items, ind2ptr(FIRST_STEP));
        case REPLAY_BACK:
            return update_with_new_object(items, step_from(now, &object::prev));
        case REPLAY_FORWARD:
            return update_with_new_object(items, step_from(now, &object::next));
        case REPLAY_LAST:
            return update_with_new_object(items, build.info->last);
        case REPLAY_MACRO_STEPS:
            macros.show_macrosteps =
                items.getDlgItemInt(REPLAY_MACRO_STEPS) && ask_figure_password();
            items.setDlgItemInt(REPLAY_MACRO_STEPS, macros.show_macrosteps);
            return update_with_new_object(items, now);
        default:
            break;
    }
}

bool ReplayConstDlgProcAXM(DialogItems& items, unsigned message, std::intptr_t wparam) {
    if (message == WM_INITDIALOG) open_panel(items);
    if (message == WM_COMMAND) carry_out(items, wparam);
    if (message == WM_CHAR) carry_out(items, REPLAY_FORWARD);
    return true;
}

void replay_constructionEND(TMFigureView* window) {
    const current_figure_guard current(window->info());
    sys->killTimer(window->weak(), REPLAY_TIMER);
    macros.en_replay_const = macros.show_macrosteps = false;
    macros.obj_en_replay = nullptr;
    init_flag(FLAG_MOVING);
    deselect_object();
    update_figure_description(windows.FrontHwnd);
    window->InvalidateRect(nullptr);
}

}  // namespace

void replay_construction() {
    TMFigureView* window = windows.FrontHwnd;
    if (macros.en_replay_const || !window) return;
    if (tool.current_graph_tool != ATTR_HIDE_SHOW) choix_menu(BACK_TO_POINTER);
    if (!replay_is_offered(build.info)) return;
    macros.en_replay_const = true;
    view.rect_de_selection = false;
    mouse.fig_mouse_pos = {-1, -1};                   // no hint names what is still to come
    sys->setTimer(window->weak(), REPLAY_TIMER, 20);  // the highlight marches under the panel
    const int ended_by = app->runDialog(REPLAYCONSTRUCTION, ReplayConstDlgProcAXM);
    replay_constructionEND(window);
    if (ended_by == REPLAY_ANIMATE) auto_animate();
    if (ended_by == REPLAY_SAVE_AS) windows.ToolbarWindow->sendMessage(WM_COMMAND, CMD_SAVE_AS, 0);
}

std::string build_string_for_obj(object* obj) {
    std::string line = label_cut(obj, 4);
    if (!line.empty()) line += ':';
    // An intersection point is told by its set, which knows the two curves.
    const object* built = obj->construction == &classe_ptint ? obj->parents[0] : obj;
    line +=
        obj->macro_application ? obj->macro_application->macro->name : built->construction->name;
    line += parents_listed(built);
    return obj->index == FIRST_STEP ? line + firstreplayobjstr
           : obj->next              ? line
                                    : line + lastreplayobjstr;
}

}  // namespace tirva
