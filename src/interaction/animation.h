// Animations and the springs that drive them.
#pragma once
#include "base/types.h"
#include "figure/fwd.h"
#include "platform/fwd.h"

namespace tirva {

void auto_animate();  // starts the springs of a figure that asks for it when opened
void stop_animation(MessageTarget* window);
void stop_animationAX();             // only while the spring palette is open
void redessine_tout_les_ressorts();  // every spring into the static layer

bool track_ressort(TMPOINT where, bool release);  // window point; true while a spring is pulled

bool multi_animation();  // the springs of the figure are ready to run together
void prepare_multi_animation();
void restore_multi_animation();  // gives the spring tool back
void nouveaux_ressorts();        // springs made while the others run join them
void dispose_animateinfo();      // forgets the animation under way

void prepare_animation_steps();  // of the animation in hand, drag.animate_charact
bool advance_animation();        // false while its next step is not yet due

}  // namespace tirva
