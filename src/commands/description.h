// The figure in words: one line for each object.
#pragma once
#include "platform/fwd.h"

namespace tirva {

bool is_textwin_visible(TMFigureView* window);
void update_figure_description(TMFigureView* window);  // when it is shown
void resize_text_window(TMFigureView* window);

}  // namespace tirva
