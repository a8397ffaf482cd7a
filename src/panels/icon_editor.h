// The items in which a macro's icon is painted, seen and chosen. The procedure holds the pixels.
#pragma once
#include "panels/form.h"

namespace tirva {

// The icon that setIcon gives it, enlarged, `size` cells a side. Reports WM_LBUTTONDOWN for the
// cell where a stroke begins and WM_MOUSEMOVE for each that it goes on to: cell << 16 | tag. By
// keys, arrows move a frame, Space begins a stroke, Shift with an arrow goes on.
form_item icon_editor(int tag, int size, const std::string& title);

form_item icon_shown(int tag);  // as a tool's button will show it

// Small icons in rows, their words as tips. While it is seen it reports Escape as item `escaped`,
// and a double click as `done`.
form_item icon_list(int tag, int done, int escaped, const std::string& title);

}  // namespace tirva
