// The kernel's side of a figure view's life: painting, coming to the front, closing, zoom.
#pragma once
#include "figure/fwd.h"
#include "platform/fwd.h"

#include <memory>

namespace tirva {

// Draws the window's figure into its layers and shows them. During a drag the layers stay as they
// are.
void FigurePaintProc(TMFigureView* window);

// The window comes to the front: its figure becomes the current one, the pointer tool is chosen.
void Mac_WM_MDIACTIVATE(TMFigureView* window);

// The window goes away and its figure with it. Another figure that was current stays so.
void Mac_WM_DESTROY(TMFigureView* window, std::unique_ptr<tirva_win_info> figure);

// Scales the figure about its origin; with_axes scales the axes and their unit too.
void zoom_figure(double factor, bool with_axes);

}  // namespace tirva
