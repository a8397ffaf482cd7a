// Animations and the springs that drive them.
#pragma once
#include "platform/fwd.h"

namespace tirva {

void auto_animate();  // starts the springs of a figure that asks for it when opened
void stop_animation(MessageTarget* window);
void stop_animationAX();             // only while the spring palette is open
void dispose_animateinfo();          // forgets the animation under way
void redessine_tout_les_ressorts();  // every spring into the static layer

}  // namespace tirva
