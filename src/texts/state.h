// The frame of the next text, the font panel, and which parts of a table are drawn.
#pragma once
#include "platform/fwd.h"

namespace tirva {

struct TextEditState {
    bool deleting_empty = false;                    // texts that show nothing are being deleted
    unsigned short part_of_table_to_draw = 0xFFFF;  // TABLE_
    int text_left = 0, text_top = 0, text_right = 0, text_bottom = 0;  // frame of the next text
    MessageTarget* font_panel = nullptr;                               // while it is open
};
inline TextEditState textedit;

}  // namespace tirva
