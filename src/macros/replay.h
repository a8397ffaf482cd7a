// The construction of a figure, shown again step by step.
#pragma once
#include "figure/fwd.h"

namespace tirva {

bool replay_is_offered();                     // the figure view marks its corner then
void replay_construction();                   // opens it for the figure in front
void replay_constructionEND();                // closes it
bool can_be_shown_replay(const object* obj);  // counts as a step

}  // namespace tirva
