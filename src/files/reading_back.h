// A file is read before it takes the place of another: what was saved must open as it was.
#pragma once

namespace tirva {

// Whether files.file_octets, which was just written, opens as the current figure. Nobody sees it,
// and nothing remembers it.
[[nodiscard]] bool opens_as_this_figure();

}  // namespace tirva
