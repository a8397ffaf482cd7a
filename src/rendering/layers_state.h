// The layers being drawn and the switches of figure drawing.
#pragma once
#include "base/types.h"
#include "figure/fwd.h"

#include <vector>

namespace tirva {

struct drawn_object {
    object* obj = nullptr;
    bool resting = false;  // a point of the layer below, drawn again without its name
    bool moves = false;    // in a drag; else this is where it lies, device pixels:
    TMRECT box{};
};

struct LayersState {
    DisplayDevice* staticdisplaydevice = nullptr;  // layers of the view being drawn
    DisplayDevice* movingdisplaydevice = nullptr;
    bool offscreenhaschanged = false;        // a layer was drawn into since it was last shown
    TMRECT current_window_draw_rect;         // visible part of the figure
    bool mode_presentation = false;          // strokes and marks thick enough for a projector
    bool no_textout = false;                 // page overview: leave out texts
    bool dans_canvas = false;                // page overview: leave out marks
    bool clip_string_hori = false;           // cut strings to a table's column
    int x1clip = 0, x2clip = 0;              // width to skip at the start; width of the column
    bool premier_deplace_rencontre = false;  // the walk has met the first moving object
    int drawings = 0;                        // drawing_time: how many live
    std::uint32_t drawing_began = 0, time_given = 0;
    bool time_was_up = false;
    // The moving layer as the window shows it since the last step of a drag, and the rectangle
    // round what moves. Any copy of a whole picture forgets it.
    std::vector<drawn_object> dragged;
    TMRECT dragged_area;
};
inline LayersState layers;

}  // namespace tirva
