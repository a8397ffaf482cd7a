// Straight strokes, cut to what the device shows. Coordinates are figure units.
// Thickness t is a stroke 2t + 1 pixels wide. A pattern opened before the call overrides the style.
#pragma once
#include "base/types.h"
#include "figure/fwd.h"
#include "rendering/codes.h"

#include <span>

namespace tirva {

struct TMPen;

// kind: STROKE_LINE through both points, STROKE_RAY from the first one on, STROKE_SEGMENT.
void dess_droite(DisplayDevice* device, double x1, double y1, double x2, double y2, TMCOLOR colour,
                 unsigned char thickness, dot style, int kind);

void dess_rect(DisplayDevice* device, double x1, double y1, double x2, double y2, TMCOLOR colour,
               unsigned char thickness, dot style);
void dess_rect_court(DisplayDevice* device, int x1, int y1, int x2, int y2, TMCOLOR colour,
                     int style);  // place in base_dotted_style

// The outline of an object inside a text: the rectangles from box[0] to box[1] and from box[3] to
// box[2], joined.
void dess_include_obj_box(DisplayDevice* device, const TMPOINT box[4], TMCOLOR colour,
                          unsigned char thickness, dot style);

// Not opaque: multiplied with the picture.
void fill_polygon(DisplayDevice* device, std::span<const RPoint> corners, TMCOLOR colour,
                  bool opaque);

// The pen for a stroke on the device's port; takes an open pattern.
TMPen stroke_pen(const DisplayDevice* device, TMCOLOR colour, unsigned char thickness, dot style);

}  // namespace tirva
