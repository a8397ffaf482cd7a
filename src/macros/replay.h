// The construction of a figure, shown again step by step.
#pragma once
#include "figure/fwd.h"

namespace tirva {

void replay_construction();     // opens it for the figure in front
void replay_constructionEND();  // closes it

}  // namespace tirva
