// Animations: objects that move by themselves, pulled by springs.
#pragma once
#include "base/types.h"

namespace tirva {

bool track_ressort(TMPOINT where, bool release);  // window point; true while a spring is pulled

bool multi_animation();          // the springs of the figure are ready to run together
void restore_multi_animation();  // gives the spring tool back
void dispose_animateinfo();      // forgets the animation under way

void prepare_animation_steps(RPoint from);  // of the one in hand, drag.animate_charact
bool advance_animation();                   // false while its next step is not yet due
bool set_up_springs();  // all of drag.objmove; false when nothing would move, or something pinned
bool nouveaux_ressorts();  // springs built since they began join in; true when there were any

}  // namespace tirva
