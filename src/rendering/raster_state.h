// Phase and pattern of dotted strokes, and how highlights are drawn.
#pragma once

namespace tirva {

struct RasterState {
    unsigned char pix_dep = 0;      // phase at which dotted strokes start
    unsigned char with_dotted = 0;  // the current stroke is dotted
    unsigned char pix_draw_nb = 0;  // pixels drawn out of pix_cycle
    unsigned char pix_cycle = 0;
    unsigned char thick_incx = 0;   // 1 while the clipped stroke is steep
    bool marching_ants = false;     // a highlight is drawn
    bool draw_fill_object = true;   // fills are drawn
};
inline RasterState raster;

}  // namespace tirva
