// Strokes and layers by number.
#pragma once

namespace tirva {

// clang-format off
enum { STROKE_LINE, STROKE_RAY, STROKE_SEGMENT };                  // dess_droite
enum { LAYER_MOVING, LAYER_STATIC, LAYER_ALL };                    // draw_it, draw_all_object
// clang-format on

}  // namespace tirva
