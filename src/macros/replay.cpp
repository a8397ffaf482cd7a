#include "macros/replay.h"

namespace tirva {

void replay_construction() {}
void replay_constructionEND() {}

}  // namespace tirva
