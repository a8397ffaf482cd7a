// Texts with styles, put together piece by piece. Places are bytes.
#pragma once
#include <string_view>
#include "figure/text_record.h"

namespace tirva {

text_run run_at(const rich_text& text, int place);
void add_run(rich_text& to, const text_run& run);  // unless the last one has its style
// Appends the bytes from start to end with their styles, raised by a level.
void append(rich_text& to, const rich_text& from, std::size_t start, std::size_t end,
            int raise = 0);
void append(rich_text& to, std::string_view letters, text_run style);
// Appends what an object shown in a text shows itself, in the style of its mark. Only a text with
// styles from a file keeps them.
void append_value(rich_text& to, const TErec& value, const text_run& mark);

}  // namespace tirva
