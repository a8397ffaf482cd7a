#include "macros/replay.h"

namespace tirva {

// There is no replay panel yet.
bool replay_is_offered() {
    return false;
}
void replay_construction() {}
void replay_constructionEND() {}
bool can_be_shown_replay(const object*) {
    return false;
}

}  // namespace tirva
