// Names of the abstract classes through which the kernel reaches the system.
#pragma once

namespace tirva {

// clang-format off
struct MessageTarget;                                // whatever takes window messages
struct TMFigureView;                                 // the view one figure lives in; a MessageTarget
struct TMGrafPort;
struct TMUniversalBitmap;                            // an image of the system
struct TMFont; struct TMCursor;
struct text_layout;                                  // the laid-out lines of a text
struct tirva_win_info; struct DisplayDevice; struct construct_class;  // records of figure/, passed on unread
// clang-format on

}  // namespace tirva
