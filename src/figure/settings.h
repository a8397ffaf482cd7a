// How an object looks, and the defaults of each kind.
#pragma once
#include "base/types.h"
#include "figure/valeur.h"

#include <string>

namespace tirva {

// clang-format off
struct object_settings {
    TMCOLOR Color = 0, FillColor = 0;                // COLOR_DEFAULT: the kind's own
    signed char opaque = 0;
    unsigned char thickness = 0;                     // 0 thin, 1 thicker, 2 thick; 255 the kind's own
    dot dot_style{};
    unsigned char graph_type = 0;                    // point shape, number of segment marks, angle mark; 255 the kind's own
    unsigned char smartline_type = 0;                // 0 whole line, 1 cut to its points, 2 with arrows
    double smartline_length[2] = {};                 // margins, cm; -1 take the defaults
    bool smartline_pending = false;                  // margins just read or chosen, applied at the next drawing
    signed char visible = 0, sticky = 0, marked = 0; // shown; pinned; leaves a trace
    unsigned char nbre_decimales = 0;                // in the low seven bits; the top bit is carried along
    unsigned char contraint = 0;                     // the unit's family is fixed
    unsigned char unite = 0;                         // see make_unit
};
struct formula_choices {                             // what a formula was made with, beside its text
    unsigned char length_unit = 1, angle_unit = 1;   // places in their families: cm, degrees
    double digits = 0;                               // shown for each one that it gives, in a unit of another family; 0: one
    std::string letters{};                           // applied expression: those of its numbers, in their order
    bool same_units(const formula_choices& other) const { return length_unit == other.length_unit && angle_unit == other.angle_unit; }
};
struct label_settings { TMCOLOR Color = 0, FillColor = 0; signed char opaque = 0; unsigned char thickness = 0; dot dot_style; };
struct global_object_settings {                      // defaults of one kind
    object_settings settings{};
    tirva::math_info math_info{};                    // typeunite: axes kind; format: equation forms, 1 line, 2 circle, 4 conic
    unsigned char point_shape = 0, angle_mark = 0, segment_mark = 0, line_end = 0;  // angle_mark: high half for right angles
    car_info style{};
};
// clang-format on

}  // namespace tirva
