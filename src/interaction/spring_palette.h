// The palette that places springs and starts their animations.
#pragma once
#include "platform/fwd.h"

#include <array>

namespace tirva {

// windows.WSpring takes WM_LBUTTONUP with the code of a button and WM_CLOSE; it is null while the
// palette is closed.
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

}  // namespace tirva
