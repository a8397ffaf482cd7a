// Part of a figure as records, and such records as part of a figure: what copy and paste carry.
#pragma once
#include <string>
#include <string_view>

namespace tirva {

// The selection of the current figure with all it needs. The figure stays as it is.
std::string selection_to_records();

// Adds the objects of the records to the current figure, so many pixels right and down, as one step
// for Undo. A damaged record is the last. False, and nothing has changed, when there was no object.
[[nodiscard]] bool paste_records(std::string_view records, int offset);

}  // namespace tirva
