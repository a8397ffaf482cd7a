// Springs: how they are drawn and hit, and the palette that places them and starts animations.
#pragma once
#include "base/types.h"
#include "figure/fwd.h"
#include "platform/message_target.h"

#include <array>
#include <cstdint>
#include <memory>
#include <utility>
#include <vector>

namespace tirva {

// A zigzag between two places.
void dess_sinusoide(DisplayDevice* device, double x1, double y1, double x2, double y2,
                    TMCOLOR colour);
void DrawTMSpring(DisplayDevice* device, object* spring);
int dist_spring(object* spring, TMPOINT where);

// The springs of the animation in preparation, into the static layer.
void redessine_tout_les_ressorts();

// A spring that is let go snaps back while the movement begins. draw_released_springs shows it on
// the moving layer: call it each time that layer is drawn during a drag.
void release_spring(TMPOINT from, TMPOINT to);
void release_all_springs();
void draw_released_springs();

// The palette. windows.WSpring takes WM_LBUTTONUP with the code of a button and WM_CLOSE; it is
// null while the palette is closed.
enum : int { SPRING_DEFINE = 1, SPRING_DELETE, SPRING_ANIMATE, SPRING_STOP, SPRING_RETURN };
struct spring_button {
    int code = 0;
    const char* icon = "";  // icon_named
    bool pressed = false;
};
std::array<spring_button, 4> spring_buttons();  // as they are to be shown now, two in a row

void show_spring_palette();
void set_palette_stop();      // an animation starts
void restore_palette_stop();  // it has ended

void auto_animate();  // opens the palette and starts all springs of the figure
void stop_animation(MessageTarget* window);
void stop_animationAX();  // only while the palette is open

struct SpringsState {
    std::vector<std::pair<TMPOINT, TMPOINT>> released;  // from where each was pulled, and how far
    std::uint32_t released_at = 0;                      // ms
    std::unique_ptr<MessageTarget> palette;
    bool start_with_figure = false;  // they are about to start because the figure was opened
};
inline SpringsState springs;

}  // namespace tirva
