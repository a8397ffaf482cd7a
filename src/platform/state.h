// Windows and panels that the kernel may address, and the pointer's history.
#pragma once
#include "base/types.h"
#include "platform/fwd.h"

#include <cstdint>
#include <string>

namespace tirva {

// clang-format off
struct WindowsState {
    TMFigureView* FrontHwnd = nullptr;       // the view that commands act on
    MessageTarget* ToolbarWindow = nullptr;  // open panels, null when closed
    MessageTarget* AttributeWindow = nullptr;
    MessageTarget* WPalette = nullptr;
    MessageTarget* tools_dialog = nullptr;
    MessageTarget* WSpring = nullptr;
    MessageTarget* pulldownmenuwindow = nullptr;
    MessageTarget* texteditwindow = nullptr;  // the editing box
};
inline WindowsState windows;

struct MouseState {
    TMPOINT fig_mouse_pos{-1, -1}, last_mouse_pos;  // last two places, window points
    std::uint32_t mouse_toc = 0, mouse_tic = 0;  // and their times, ms
    bool mouse_is_down = false;
    TMPOINT last_mouse_down_pos;
    std::uint32_t last_mouse_down_tm = 0;
    bool DoubleClic = false;
    bool long_clic_or_drag = false;      // the press became a long click or drag
    bool dont_care_on_fly_drag = false;  // nothing here would move
    bool kill_activate_mouse_down = false;  // a list is open, ignore presses
    bool track_popup_done = true;           // no pop-up menu is open
    TMCursor *arrow = nullptr, *cursor_hand = nullptr, *cursor_grab_hand = nullptr, *cursor_empty = nullptr, *cursor_select = nullptr,
             *cursor_selectMD = nullptr, *cursor_unselect = nullptr, *cursor_ibeam = nullptr, *cursor_cross = nullptr,
             *cursor_pencil = nullptr, *cursor_pt_on = nullptr, *cursor_finger = nullptr, *cursor_finger_press = nullptr,
             *cursor_brush = nullptr, *cursor_fillcolor = nullptr, *cursor_ecarte = nullptr, *cursor_drag = nullptr,
             *cursor_ready_to_grab = nullptr, *cursor_grow_text = nullptr, *cursor_GrowText2 = nullptr, *cursor_resizeRight = nullptr,
             *cursor_resizeUp = nullptr, *cursor_resizeLeft = nullptr, *cursor_resizeDown = nullptr, *cursor_current = nullptr;
};
inline MouseState mouse;

struct AlertsState {
    bool shown = true;    // else alerts are held back and count as answered OK
    std::string delayed;  // the plain message held back last
};
inline AlertsState alerts;
// clang-format on

}  // namespace tirva
