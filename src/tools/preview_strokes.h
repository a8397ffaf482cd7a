// What the previews have in common: the constituents chosen so far, Shift, and strokes in the
// default look of a kind, on the moving layer.
#pragma once
#include "base/numbers.h"
#include "figure/state.h"
#include "platform/codes.h"
#include "platform/system.h"
#include "rendering/lines.h"

namespace tirva {

inline const object* chosen(std::size_t place) {  // null while there is none
    const dyn_array_object& constituents = build.info->constituents;
    return place < constituents.size() ? constituents[place].obj : nullptr;
}

inline bool shift_down() {
    return sys->modifierKeyDown(MOD_SHIFT);
}

inline TMPOINT pixel(RPoint place) {
    return {to_pixel(place.x), to_pixel(place.y)};
}

inline void set_default(std::size_t cell, RPoint place, double radius = 0) {
    build.val_default[cell] = {place.x, place.y, {radius}};
}

// Keeps the stretch from a place to the pointer to whole directions and shows where it ends.
RPoint constrained_end(RPoint from, TMPOINT* pointer, bool show);

void draw_segment(RPoint a, RPoint b, const object_settings& look, dot style,
                  int kind = STROKE_SEGMENT);
inline void draw_segment(RPoint a, RPoint b, const object_settings& look) {
    draw_segment(a, b, look, look.dot_style);
}
void draw_circle(RPoint centre, double radius, const object_settings& look, dot style);
void draw_point(RPoint where, int shape);
void draw_point(RPoint where);  // as a new point would look

}  // namespace tirva
