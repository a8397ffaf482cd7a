// Saving under a name that the user chooses, and exporting: the kinds of files and their options.
#pragma once
#include "files/management.h"

namespace tirva {

// Asks for a name and a kind, and writes the view's figure, a macro or the menus. False when
// nothing was written: the figure is as it was then, and the user knows why.
bool SaveAs(TMFigureView* view, save_mode mode, const construct_class* macro = nullptr);

// Without a question for a name. The first is for a figure that has_own_file; it asks before it
// replaces what others have written there meanwhile. The second saves or exports as the extension
// says; any other is a figure's.
bool has_own_file(const tirva_win_info& figure);
[[nodiscard]] bool save_figure(TMFigureView* view);
[[nodiscard]] bool save_figure_to(TMFigureView* view, const std::string& path);

}  // namespace tirva
