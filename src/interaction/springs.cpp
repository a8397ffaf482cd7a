#include "interaction/springs.h"

#include "base/palette.h"
#include "commands/codes.h"
#include "commands/menus.h"
#include "commands/state.h"
#include "figure/codes.h"
#include "figure/registry.h"
#include "figure/state.h"
#include "interaction/animation.h"
#include "interaction/codes.h"
#include "interaction/state.h"
#include "interaction/undo.h"
#include "kinds/geometry.h"
#include "kinds/hit_state.h"
#include "kinds/lines.h"
#include "kinds/points.h"
#include "platform/application.h"
#include "platform/figure_view.h"
#include "platform/messages.h"
#include "platform/system.h"
#include "rendering/layers.h"
#include "rendering/layers_state.h"
#include "rendering/lines.h"
#include "tools/filters.h"
#include "tools/selection.h"
#include "tools/state.h"

namespace tirva {

void dess_sinusoide(DisplayDevice* device, double x1, double y1, double x2, double y2,
                    TMCOLOR colour) {
    constexpr int peaks = 20;  // ten waves, three pixels to each side
    const RPoint from{x1, y1}, d = RPoint{x2, y2} - from;
    if (is_null(d)) return;
    const RPoint aside = 3 / norm(d) * perpendicular(d);
    RPoint last = from;
    for (int i = 0; i <= peaks; ++i) {
        const RPoint next =
            i == peaks ? from + d : from + (i + 0.5) / peaks * d + (i % 2 ? -1 : 1) * aside;
        dess_droite(device, last.x, last.y, next.x, next.y, colour, 0, {1, 1}, STROKE_SEGMENT);
        last = next;
    }
}

void DrawTMSpring(DisplayDevice* device, object* spring) {
    const RPoint end = at(value_of(spring)), other = end - at(value_of(spring, 1));
    dess_sinusoide(device, end.x, end.y, other.x, other.y, get_color_of(spring));
}

int dist_spring(object* spring, TMPOINT where) {
    hit.which_part = PART_WHOLE;
    if (spring->flags & (FLAG_INFINITY | FLAG_UNDEFINED)) return 0;
    const valeur end = value_of(spring);
    valeur other = end;
    put(other, at(end) - at(value_of(spring, 1)));
    if (dist_pt(end, where) || dist_pt(other, where)) return 1;
    return scal(at(end) - at(where), at(other) - at(where)) <= 0 && dist_pt_pt(end, other, where);
}

// Springs of animations.

namespace {

constexpr int SHORTEST = 3;  // pixels; what is pulled no further is no spring
constexpr double RELEASE_MS = 250;

void draw_spring(DisplayDevice* device, TMPOINT from, RPoint to) {
    dess_sinusoide(device, from.x, from.y, to.x, to.y, NOIR);
}

void release(TMPOINT from, TMPOINT to) {
    if (norm1(at(to) - at(from)) > SHORTEST) springs.released.push_back({from, to});
    springs.released_at = sys->getTickCount();
}

}  // namespace

void redessine_tout_les_ressorts() {
    for (const animation& a : drag.objmove)
        draw_spring(layers.staticdisplaydevice, a.start, at(a.end));
}

void release_spring(TMPOINT from, TMPOINT to) {
    springs.released.clear();
    release(from, to);
}

void release_all_springs() {
    springs.released.clear();
    for (const animation& a : drag.objmove) release(a.start, a.end);
}

void draw_released_springs() {
    if (springs.released.empty() || !layers.movingdisplaydevice) return;
    const double part = (sys->getTickCount() - springs.released_at) / RELEASE_MS;
    if (part >= 1) return springs.released.clear();
    // Ever faster, and half its length beyond the place where it was pulled from.
    for (auto [from, to] : springs.released)
        draw_spring(layers.movingdisplaydevice, from,
                    at(to) - 1.5 * part * part * (at(to) - at(from)));
}

// The palette.

namespace {

constexpr int AUTO_ANIMATE_TIMER = 15;

void show_buttons() {
    if (windows.WSpring) app->showSpringPalette(true);
}

// 1 places springs, 2 deletes them.
void choose_spring_tool(short which) {
    choice.spring_tool = which;
    filtre_select(build.default_const);
}

void start_animation() {
    if (windows.FrontHwnd && !drag.drag_en_cours)
        windows.FrontHwnd->sendMessage(WM_CHAR, KEY_RETURN, 0);
}

void undo_animation() {
    Undo1();
    restore_multi_animation();
    choose_spring_tool(SPRING_DEFINE);
    if (windows.FrontHwnd) windows.FrontHwnd->InvalidateRect(nullptr);
}

void press_button(std::intptr_t code) {
    if (code == SPRING_ANIMATE) start_animation();
    if (code == SPRING_STOP) stop_animation(nullptr);
    if (drag.drag_en_cours) return;
    if (code == SPRING_DEFINE || code == SPRING_DELETE) choose_spring_tool(short(code));
    if (code == SPRING_RETURN) undo_animation();
}

void close_palette();

struct SpringPalette : MessageTarget {
    std::intptr_t sendMessage(unsigned message, std::intptr_t wparam, std::intptr_t) override {
        if (message == WM_CLOSE) {
            close_palette();  // and this with it
        } else if (message == WM_LBUTTONUP) {
            press_button(wparam);
            show_buttons();
            if (windows.FrontHwnd) windows.FrontHwnd->setFocus();
        }
        return 0;
    }
};

// Closed by the user the palette takes its tool along; a tool chosen meanwhile stays.
void close_palette() {
    if (!windows.WSpring) return;
    windows.WSpring = nullptr;
    app->showSpringPalette(false);
    if (tool.reset_tools && build.default_const == &classe_spring && windows.ToolbarWindow)
        sys->postMessage(windows.ToolbarWindow->weak(), WM_USER, 101, 0);
    springs.palette.reset();
}

}  // namespace

std::array<spring_button, 4> spring_buttons() {
    const bool runs = drag.drag_en_cours;
    return {{{SPRING_DEFINE, "ma_definir", !runs && choice.spring_tool == SPRING_DEFINE},
             {SPRING_DELETE, "ma_supprimer", !runs && choice.spring_tool == SPRING_DELETE},
             {runs ? SPRING_STOP : SPRING_ANIMATE, runs ? "ma_stopper" : "ma_animer", false},
             {SPRING_RETURN, "ma_revenir", false}}};
}

void show_spring_palette() {
    // A new one each time: what was sent to a former one, to close it, doesn't reach this.
    springs.palette = std::make_unique<SpringPalette>();
    windows.WSpring = springs.palette.get();
    choose_spring_tool(SPRING_DEFINE);
    show_buttons();
}

void set_palette_stop() {
    show_buttons();
}

void restore_palette_stop() {
    if (!windows.WSpring) return;
    choose_spring_tool(SPRING_DEFINE);
    show_buttons();
    if (windows.FrontHwnd) windows.FrontHwnd->InvalidateRect(nullptr);
}

void stop_animation(MessageTarget*) {
    if (drag.drag_en_cours && windows.FrontHwnd) {
        windows.FrontHwnd->sendMessage(WM_LBUTTONDOWN, 0, 0);
        windows.FrontHwnd->sendMessage(WM_LBUTTONUP, 0, 0);
    }
    choice.spring_tool = SPRING_DEFINE;
    show_buttons();
}

void stop_animationAX() {
    if (windows.WSpring) stop_animation(windows.WSpring);
}

void auto_animate() {
    if (windows.WSpring || !build.info) return;
    build.default_const = &classe_spring;
    tool.current_tool = TOOL_CONSTRUCTION;
    change_select_object(&build.info->constituents);
    for (operation& o : bars.Toperation)
        if (o.kind == TOOL_MULTI_ANIMATION) select_menu(search_corresponding_ID({.operation = &o}));
    app->displayHelp(classe_spring.help_text);
    update_offscreen(false);
    if (windows.FrontHwnd) windows.FrontHwnd->InvalidateRect(nullptr);
    show_spring_palette();
    sys->setTimer(windows.WSpring->weak(), AUTO_ANIMATE_TIMER, 500, [] {
        sys->killTimer(windows.WSpring->weak(), AUTO_ANIMATE_TIMER);
        springs.start_with_figure = true;
        start_animation();
    });
}

}  // namespace tirva
