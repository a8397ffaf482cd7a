// Small marks of fixed size: points, segment marks, arrow heads, letters of axes.
#pragma once
#include "base/types.h"
#include "figure/fwd.h"

namespace tirva {

// clang-format off
enum {  // shapes; the first five are a point's settings.graph_type
    MARK_SMALL, MARK_SQUARE, MARK_RING, MARK_CROSS, MARK_PLUS,
    MARK_SMALL_PLUS, MARK_ARROW, MARK_BIG_ARROW, MARK_DASH, MARK_MEDIUM_DASH, MARK_BIG_DASH
};
// clang-format on

// Draws the shape at a figure point, turned clockwise by the angle in degrees. With a pattern of
// 8 x 8 pixels (8 rows, bit 0x80 leftmost) that is drawn instead.
void DrawTMMotif(DisplayDevice* device, double x, double y, int angle, unsigned char thickness,
                 TMCOLOR colour, int shape, const unsigned char* pattern = nullptr);

// An arrow head with the letter x, y or r of an axis beside it, 0 for none. False when the point
// is outside the device.
bool dess_fleche(DisplayDevice* device, double x, double y, TMCOLOR colour, char letter, int angle,
                 bool big);

}  // namespace tirva
