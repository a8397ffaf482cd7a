// Springs: how they are drawn and hit, and how they snap back.
#pragma once
#include "base/types.h"
#include "figure/fwd.h"
#include "platform/message_target.h"

#include <cstdint>
#include <memory>
#include <utility>
#include <vector>

namespace tirva {

// A zigzag between two places.
void dess_sinusoide(DisplayDevice* device, double x1, double y1, double x2, double y2,
                    TMCOLOR colour);
// A spring on a number hangs in the middle of a text, which may grow or go without a word to it.
void follow_number(object* spring);
void DrawTMSpring(DisplayDevice* device, object* spring);
int dist_spring(object* spring, TMPOINT where);

// The springs of the animation in preparation, into the static layer.
void redessine_tout_les_ressorts();

// A spring that is let go snaps back while the movement begins. draw_released_springs shows it on
// the moving layer: call it each time that layer is drawn during a drag.
void release_spring(TMPOINT from, TMPOINT to);
void release_all_springs();
void draw_released_springs();

struct SpringsState {
    std::vector<std::pair<TMPOINT, TMPOINT>> released;  // from where each was pulled, and how far
    std::uint32_t released_at = 0;                      // ms
    std::unique_ptr<MessageTarget> palette;
    bool start_with_figure = false;  // as the figure was opened, and nothing has moved yet
};
inline SpringsState springs;

}  // namespace tirva
