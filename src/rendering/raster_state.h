// Patterns of dotted strokes, how highlights are drawn, and what the pixel writers remember.
#pragma once
#include "base/types.h"

namespace tirva {

struct TMBitmap;

struct RasterState {
    unsigned char pix_dep = 0;      // phase at which dotted strokes start
    unsigned char with_dotted = 0;  // a pattern is open: the next stroke takes it
    unsigned char pix_draw_nb = 1;  // pixels drawn out of pix_cycle
    unsigned char pix_cycle = 1;
    bool marching_ants = false;    // a highlight is drawn
    bool draw_fill_object = true;  // fills are drawn
    bool doProjectif = false;      // images on quadrilaterals in perspective; only tests set it

    // The pixel writers, on devices with a pixel bitmap only.
    TMBitmap* target = nullptr;
    TMPOINT off_set, off_set_cer;          // right-hand and left-hand write position, pixels
    int pointille = 0, pointille_cer = 0;  // their phases; the second counts down
    TMCOLOR cur_motif_color = 0;
    TMCOLOR couleur_arc = 0;         // what INITIALISE_cercle takes
    int thickness_for_afficher = 0;  // t: thick runs have 2t + 1 pixels
    bool fill_circle = false;        // rows are filled, outlines aren't written
    bool opaque_circle = false;      // the fill replaces pixels; else it is combined with them
};
inline RasterState raster;

}  // namespace tirva
