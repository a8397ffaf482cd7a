// The figure in words. No panel shows it yet.
#pragma once
#include "figure/fwd.h"
#include "platform/fwd.h"

#include <string>

namespace tirva {

inline bool is_textwin_visible(TMFigureView*) {
    return false;
}
inline void update_figure_description(TMFigureView*) {}  // when it is shown

// "Point (Midpoint)": the kind of an object, and how it was built where that says more.
std::string type_construction_str(const object* obj);

}  // namespace tirva
