// A system whose letters are all 8 x 16 pixels, so that texts can be measured exactly.
#pragma once
#include "figure/text_record.h"
#include "platform/system.h"

#include <algorithm>

namespace tirva {

struct SquareLetters : System {
    struct Lines : text_layout {
        std::vector<int> ends;  // of the lines, bytes
        std::string text;
        int columns = 0;
        int width() const override { return 8 * columns; }
        int height() const override { return 16 * int(ends.size()); }
        TMRECT range(int start, int end) const override {
            const int line =
                int(std::upper_bound(ends.begin(), ends.end() - 1, start) - ends.begin());
            const int first = line ? ends[line - 1] : 0;
            return {8 * (start - first), 16 * line, 8 * (end - first), 16 * (line + 1)};
        }
        int position(TMPOINT) const override { return 0; }
    };

    std::shared_ptr<const text_layout> layout(const rich_text& text, int width, int) override {
        ++layouts;
        auto lines = std::make_shared<Lines>();
        lines->text = text.text;
        const int room = width ? std::max(width / 8, 1) : 1 << 20, size = int(text.text.size());
        for (int at = 0; at < size; at += room) {
            lines->ends.push_back(std::min(at + room, size));
            lines->columns = std::max(lines->columns, lines->ends.back() - at);
        }
        return lines;
    }

    SquareLetters() { sys = this; }
    ~SquareLetters() override { sys = &no_system; }
    int layouts = 0;  // how many texts were laid out so far
};

}  // namespace tirva
