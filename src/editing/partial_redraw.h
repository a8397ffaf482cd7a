// Drawing less: in a large figure a step of a drag changes a small part of the picture.
#pragma once

namespace tirva {

// Shows what redraw_list_only would. From the second call on, unless something else was drawn or
// shown in between, it draws only the rectangle round the old and new places of what moves.
void redraw_what_moves();

}  // namespace tirva
