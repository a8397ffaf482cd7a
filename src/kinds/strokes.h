// Strokes and fills in an object's own look, and dotted strokes of objects drawn in several pieces.
#pragma once
#include "figure/fwd.h"
#include "rendering/codes.h"
#include "rendering/pixels.h"

namespace tirva {

void stroke(DisplayDevice* device, const object* obj, RPoint a, RPoint b, int kind);  // STROKE_

// Whether a fill of this colour would change anything.
bool shows_fill(const object* obj, TMCOLOR colour);

// The pattern that was open when the object's drawing began. A stroke ends the pattern it takes, so
// it is opened again for each.
struct open_pattern {
    open_pattern() { raster.with_dotted = 0; }
    void again() const {
        if (on) open_dotted(style);
    }

private:
    bool on = raster.with_dotted;
    dot style{raster.pix_draw_nb, raster.pix_cycle};
};

}  // namespace tirva
