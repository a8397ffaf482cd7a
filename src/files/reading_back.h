// A file is read before it takes the place of another: what was saved must open as it was.
#pragma once
#include "figure/fwd.h"

#include <memory>
#include <string>
#include <vector>

namespace tirva {

// Whether a file that was just written opens as the current figure. Nobody sees it, and nothing
// remembers it.
[[nodiscard]] bool opens_as_this_figure(const std::string& file);

// The same for another format, into which these objects went; null where a format builds others in
// their places, and only has to open whole. Answers the file, or nothing when the user doesn't want
// it as it is.
[[nodiscard]] std::string accepted_export(std::string file,
                                          const std::vector<const object*>* written);

// The current figure as it would open from its own file: with the hidden steps that macros make
// today. Null when it would open otherwise.
std::unique_ptr<tirva_win_info> reopened_figure();

}  // namespace tirva
