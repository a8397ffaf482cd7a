// The user's preferences.
#pragma once
#include "base/palette.h"

#include <array>

namespace tirva {

// clang-format off
struct family_profile {
    TMCOLOR color = 0;
    unsigned char thickness = 0, dotted = 0, graph_type = 0, smartline_type = 0;  // dotted: place in predef_dotted_style
    double smartline_length = 1;
};
struct tirva2_profile {                              // the user's preferences; at first the factory's, but for the fonts' places
    bool manage_infinity = true, manage_ptsur = true, bitmap_copy = false;
    bool lkpt = true, envelop = false;               // new loci
    unsigned short nb_pts = 50;
    short length_decimals = 2, angle_decimals = 1, other_decimals = 2, length_unit = 1, angle_unit = 1;
    short equation_type = 3, axes_kind = 0;          // 1 line, 2 circle, 4 conic
    short tolerance = 2;                             // mm
    std::array<family_profile, 10> families{{        // SETT_POINT to SETT_ANGLE
        {.color = ROUGE, .graph_type = 1}, {.color = VERT, .graph_type = 1}, {.color = MAGENTA, .graph_type = 1},
        {.color = VIOLET, .graph_type = 1}, {.color = BLEU, .graph_type = 1}, {.color = BLEUclair, .graph_type = 1},
        {.color = GRISfonce}, {.color = ORANGE}, {.color = ROUGE}, {.color = NOIR}}};
    std::array<car_info, 7> texts{{{.size = 12}, {.size = 12}, {.size = 12}, {.size = 12}, {.size = 12}, {.size = 12}, {.size = 12}}};
                                                     // SETT_TEXT to SETT_EQUATION
    car_info cursor_font{.size = 12}, menu_font{.size = 14};
};
// clang-format on

}  // namespace tirva
