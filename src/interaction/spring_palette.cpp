#include "interaction/spring_palette.h"

#include "base/vectors.h"
#include "editing/pointer_state.h"
#include "editing/redraw.h"
#include "editing/selection.h"
#include "editing/springs.h"
#include "editing/undo.h"
#include "figure/registry.h"
#include "figure/state.h"
#include "figure/tool_state.h"
#include "interaction/animation.h"
#include "platform/application.h"
#include "platform/codes.h"
#include "platform/commands.h"
#include "platform/figure_view.h"
#include "platform/messages.h"
#include "platform/system.h"
#include "toolbox/menus.h"
#include "toolbox/state.h"
#include "tools/filters.h"

namespace tirva {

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
    if (windows.FrontHwnd && !build.drag_en_cours)
        windows.FrontHwnd->sendMessage(WM_CHAR, KEY_RETURN, 0);
}

void undo_animation() {
    Undo1();
    restore_multi_animation();
    choose_spring_tool(SPRING_DEFINE);
    show_anew();
}

void press_button(std::intptr_t code) {
    if (code == SPRING_ANIMATE) start_animation();
    if (code == SPRING_STOP) stop_animation(nullptr);
    if (build.drag_en_cours) return;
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
        sys->postMessage(windows.ToolbarWindow->weak(), WM_USER, USER_CHOOSE_TOOL, BACK_TO_POINTER);
    springs.palette.reset();
}

}  // namespace

std::array<spring_button, 4> spring_buttons() {
    const bool runs = build.drag_en_cours;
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
    show_anew();
}

void stop_animation(MessageTarget*) {
    if (build.drag_en_cours && windows.FrontHwnd) {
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
    show_anew();
    show_spring_palette();
    sys->setTimer(windows.WSpring->weak(), AUTO_ANIMATE_TIMER, 500, [] {
        sys->killTimer(windows.WSpring->weak(), AUTO_ANIMATE_TIMER);
        springs.start_with_figure = !build.drag_en_cours;
        start_animation();
    });
}

}  // namespace tirva
