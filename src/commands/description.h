// The figure in words. No panel shows it yet.
#pragma once
#include "platform/fwd.h"

namespace tirva {

inline bool is_textwin_visible(TMFigureView*) {
    return false;
}
inline void update_figure_description(TMFigureView*) {}  // when it is shown

}  // namespace tirva
