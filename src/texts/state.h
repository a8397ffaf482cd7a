// The frame of the next text, the font panel, and which parts of a table are drawn.
#pragma once
#include "figure/text_record.h"
#include "platform/fwd.h"

#include <cstdint>
#include <string>
#include <vector>

namespace tirva {

// What the editing box copied last. The clipboard has the words alone.
struct copied_text {
    struct value {
        std::uint32_t identity, display_flags;  // of the object
        rich_text words;                        // that it showed
    };
    std::string rtf;    // on the clipboard, while that is ours
    rich_text letters;  // with Draft::VALUE_SIGN for each value
    std::vector<value> values;
};

struct TextEditState {
    bool deleting_empty = false;                    // texts that show nothing are being deleted
    unsigned short part_of_table_to_draw = 0xFFFF;  // TABLE_
    int text_left = 0, text_top = 0, text_right = 0, text_bottom = 0;  // frame of the next text
    MessageTarget* font_panel = nullptr;                               // while it is open
    copied_text copied;
    // A new text that Undo took away while it was typed. Typing goes on when Redo brings it back.
    struct {
        std::uint32_t identity = 0, tool = 0;
    } undone;
};
inline TextEditState textedit;

}  // namespace tirva
