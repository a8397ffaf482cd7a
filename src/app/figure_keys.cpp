// Keys, timers and messages of the figure view.
#include "app/document.h"
#include "app/editing_box.h"
#include "app/engine.h"
#include "app/view.h"
#include "base/screen.h"
#include "commands/dispatcher.h"
#include "commands/tool_bar_dialog.h"
#include "editing/drag_state.h"
#include "editing/pointer_state.h"
#include "editing/undo.h"
#include "figure/codes.h"
#include "figure/figure.h"
#include "figure/macro_state.h"
#include "figure/object_type.h"
#include "figure/state.h"
#include "figure/tool_state.h"
#include "interaction/choice.h"
#include "interaction/keys.h"
#include "interaction/spring_palette.h"
#include "measures/state.h"
#include "platform/codes.h"
#include "platform/commands.h"
#include "platform/messages.h"
#include "platform/state.h"
#include "platform/system.h"
#include "toolbox/state.h"
#include "tools/calculator.h"

#include <QCursor>
#include <QKeyEvent>

namespace tirva {

namespace {

constexpr int FIGURE_TIMER = 1;
constexpr std::uint32_t KEY_F1 = 0xF704, KEY_F3 = 0xF706, KEY_F4 = 0xF707;

struct key_command {
    std::uint32_t key;
    unsigned short modifiers;  // held, among Ctrl and Alt
    int command;
};
constexpr key_command commands[] = {
    {'-', MOD_COMMAND | MOD_OPTION, CMD_REDUCE_FIGURE},
    {'-', MOD_COMMAND, CMD_ZOOM_OUT},
    {'+', MOD_COMMAND | MOD_OPTION, CMD_ENLARGE_FIGURE},
    {'+', MOD_COMMAND, CMD_ZOOM_IN},
    {'r', MOD_COMMAND, CMD_EDIT_CALCULATION},
    {'u', MOD_COMMAND, CMD_UNIT},
    {'d', MOD_COMMAND, CMD_PRESENTATION},
    {KEY_F1, 0, CMD_POINTER},
    {KEY_F3, MOD_OPTION, CMD_STOP_RECORDING},
    {KEY_F4, MOD_OPTION, CMD_CLOSE},
};

struct named_key {
    int pressed;
    std::uint32_t key;
};
constexpr named_key named_keys[] = {
    {Qt::Key_Backspace, KEY_BACKSPACE},
    {Qt::Key_Delete, KEY_BACKSPACE},
    {Qt::Key_Tab, KEY_TAB},
    {Qt::Key_Backtab, KEY_TAB},
    {Qt::Key_Return, KEY_RETURN},
    {Qt::Key_Enter, KEY_RETURN},
    {Qt::Key_Escape, KEY_ESCAPE},
    {Qt::Key_Left, KEY_LEFT},
    {Qt::Key_Up, KEY_UP},
    {Qt::Key_Right, KEY_RIGHT},
    {Qt::Key_Down, KEY_DOWN},
    {Qt::Key_F1, KEY_F1},
    {Qt::Key_F3, KEY_F3},
    {Qt::Key_F4, KEY_F4},
};

// Character or KEY_; 0 for keys that mean nothing alone.
std::uint32_t key_code(const QKeyEvent& event) {
    for (auto [pressed, key] : named_keys) {
        if (event.key() != pressed) continue;
        const bool of_the_page = key == KEY_TAB && event.modifiers() & Qt::ControlModifier;
        return of_the_page ? 0 : key;
    }
    if (event.modifiers() & (Qt::ControlModifier | Qt::AltModifier) && event.key() < 0x80) {
        QChar key(event.key());
        if (!(event.modifiers() & Qt::ShiftModifier)) key = key.toLower();
        return key == '=' ? '+' : key.unicode();
    }
    auto typed = event.text().toUcs4();
    return typed.isEmpty() ? 0 : typed.front();
}

// While its tool is in hand the calculator has all keys but Escape and the commands.
bool is_for_calculator(std::uint32_t key) {
    return calc.wcalculette && calc.calculate_is_active && key != KEY_ESCAPE &&
           (key < KEY_F1 || key > KEY_LAST) && !(modifierKeyStatus() & (MOD_COMMAND | MOD_OPTION));
}

}  // namespace

void FigureView::keyPressEvent(QKeyEvent* event) {
    if (textEditor->takeKey(*event)) return;
    // One menu item takes back and brings back by turns; hands know a key of its own for the
    // latter.
    if (event->matches(QKeySequence::Redo) || event->keyCombination() == (Qt::CTRL | Qt::Key_Y)) {
        if (offers_redo()) engine().commandeMenu(CMD_UNDO);
        return;
    }
    if (auto key = key_code(*event)) return keyDown(key);
    keyReleaseEvent(event);
    event->ignore();  // F6 leads to the bars
}

// Modifiers change what the pointer means, also while it rests.
void FigureView::keyReleaseEvent(QKeyEvent*) {
    update_mouse_modifiers(EV_MOVE);
    pointer.change_cursor_string = true;
}

// Characters of several keys: accents, other scripts.
void FigureView::inputMethodEvent(QInputMethodEvent* event) {
    if (ViewLock lock(this); lock && textEditor->is_open()) {
        if (!event->commitString().isEmpty()) textEditor->type(event->commitString().toStdString());
        return;
    }
    for (char32_t character : event->commitString().toUcs4()) keyDown(character);
}

// They show their choice at the caret, else where the last click was: that is what gets the name.
QVariant FigureView::inputMethodQuery(Qt::InputMethodQuery query) const {
    if (query == Qt::ImInputItemClipRectangle)  // the font panel keeps off it
        return textEditor->is_open() ? textEditor->geometry() + QMargins(8, 8, 8, 8) : QRect();
    if (query != Qt::ImCursorRectangle) return QWidget::inputMethodQuery(query);
    if (textEditor->is_open()) return textEditor->caretRect();
    return QRect(mouse.last_mouse_down_pos.x, mouse.last_mouse_down_pos.y - 10, 1, 20);
}

void FigureView::keyDown(std::uint32_t key) {
    if (bars.special_menu_config && key == KEY_ESCAPE) return cancel_arranging();
    if (bars.special_menu_config || macros.en_replay_const) return;
    setCurrentView();  // the keyboard may have stayed here while another figure came to the front
    ViewLock lock(this);
    if (!lock) return;
    if (is_for_calculator(key)) {
        calc.wcalculette->sendMessage(WM_CHAR, std::intptr_t(key), 0);
        return;
    }
    if (windows.pulldownmenuwindow)
        sys->postMessage(windows.pulldownmenuwindow->weak(), WM_CLOSE, 0, 0);
    if (mouse.kill_activate_mouse_down) return;

    tir_EventRecord event{EV_KEY, modifierKeyStatus(), key, mouse.fig_mouse_pos};
    for (const key_command& c : commands)
        if (c.key == key && c.modifiers == (event.modifiers & (MOD_COMMAND | MOD_OPTION))) {
            engine().commandeMenu(c.command);
            return;
        }
    if ((key == KEY_UP || key == KEY_DOWN) && event.modifiers & MOD_SHIFT && !mouse.mouse_is_down &&
        engine().stepInDescription(this, key == KEY_UP ? -1 : 1))
        return;
    if (key == KEY_ESCAPE && leave_empty_calculator()) return;
    if (key == KEY_ESCAPE) do_command_key(KEY_ESCAPE);
    HandleKeyDown(event);
}

// The timer looks at a resting pointer: hints, long clicks, and each step of an animation.

void FigureView::CheckFigureTimer() {
    const bool active = windows.FrontHwnd == this && figure && !isDeleting;
    // Nothing moves, and the pointer has been still for a while: no need to keep the machine awake.
    const bool rests = !mouse.mouse_is_down && !build.drag_en_cours &&
                       !drag.track_ressort_en_cours && !view.rect_de_selection &&
                       !pointer.change_cursor_string &&
                       sys->getTickCount() - mouse.mouse_toc > 1000;
    const unsigned wanted = !active ? 0 : rests ? 50 : is_animation_tool() ? 10 : 20;
    if (wanted == tick) return;
    stopTimer();
    tick = wanted;
    if (!tick) return;
    sys->setTimer(weak(), FIGURE_TIMER, tick, [this] {
        if (left && !rect().contains(mapFromGlobal(QCursor::pos()))) leaveEvent(nullptr);
        if (view.rect_de_selection) pointer.change_cursor_string = true;
        autoanimate();
        TirvaMouseMoved(nullptr);
    });
}

void FigureView::stopTimer() {
    sys->killTimer(weak(), FIGURE_TIMER);
    tick = 0;
}

// Each figure that comes to the front ends it, and those of a page come one after the other.
void FigureView::autoanimate() {
    if (!to_animate || windows.FrontHwnd != this || user_is_busy() || !engine().pageIsLoaded(this))
        return;
    to_animate = false;
    if (ViewLock lock(this); lock) auto_animate();
}

void FigureView::sendCurrentToolAction(std::uint32_t place, TMCOLOR color) {
    if (ViewLock lock(this); lock) choix_menuBase(place, color);
}

std::intptr_t FigureView::sendMessage(unsigned message, std::intptr_t wparam, std::intptr_t) {
    switch (message) {
        case WM_SETFOCUS:
            activateWindow();
            break;
        case WM_CLOSE:
            app->bringToFront(this);
            if (engine().pageMayClose(this)) app->closeWindow(this);
            break;
        case WM_CHAR:
            sys->postMessage(weak(), WM_USER, wparam, modifierKeyStatus());
            break;
        case WM_USER: {  // a character sent before
            tir_EventRecord event{EV_KEY, modifierKeyStatus(), std::uint32_t(wparam), {}};
            if (ViewLock lock(this); lock) HandleKeyDown(event);
            break;
        }
        case WM_TIMER:
            TirvaMouseMoved(nullptr);
            break;
        case WM_LBUTTONDOWN:
            mouseDown(nullptr, false);
            break;
        case WM_LBUTTONUP:
            animIsDemanded = true;
            mouseUp(nullptr);
            break;
        default:
            break;
    }
    return 0;
}

}  // namespace tirva
