// The user's preferences.
#pragma once
#include "base/types.h"

#include <array>

namespace tirva {

// clang-format off
struct family_profile {
    TMCOLOR color = 0;
    unsigned char thickness = 0, dotted = 0, graph_type = 0, smartline_type = 0;  // dotted: place in predef_dotted_style
    double smartline_length = 0;
};
struct tirva2_profile {                              // the user's preferences
    bool manage_infinity = false, manage_ptsur = false, bitmap_copy = false;
    bool lkpt = false, envelop = false;              // new loci
    unsigned short nb_pts = 0;
    short length_decimals = 0, angle_decimals = 0, other_decimals = 0, length_unit = 0, angle_unit = 0;
    short equation_type = 0, axes_kind = 0;          // 1 line, 2 circle, 4 conic; also: coordinate system
    short tolerance = 0;                             // mm
    std::array<family_profile, 10> families;         // SETT_POINT to SETT_ANGLE
    std::array<car_info, 7> texts;                   // SETT_TEXT to SETT_EQUATION
    car_info cursor_font, menu_font;
};
// clang-format on

}  // namespace tirva
