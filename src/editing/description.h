// The figure in words.
#pragma once
#include "figure/fwd.h"
#include "platform/fwd.h"

#include <string>

namespace tirva {

// No panel shows it yet.
inline bool is_textwin_visible(TMFigureView*) {
    return false;
}
void update_figure_description(TMFigureView* window);  // when it is shown

// "Point (Midpoint)": the kind of an object, and how it was built where that says more.
std::string type_construction_str(const object* obj);

}  // namespace tirva
