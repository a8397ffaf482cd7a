#include "texts/runs.h"

#include "texts/codes.h"

#include <algorithm>
#include <climits>

namespace tirva {

text_run run_at(const rich_text& text, int place) {
    text_run run;
    for (const text_run& r : text.runs)
        if (r.start <= place) run = r;
    return run;
}

void add_run(rich_text& to, const text_run& run) {
    if (to.runs.empty() || to.runs.back().style != run.style || to.runs.back().level != run.level)
        to.runs.push_back(run);
}

void append(rich_text& to, const rich_text& from, std::size_t start, std::size_t end, int raise) {
    if (start >= end) return;
    const int shift = int(to.text.size() - start);
    for (std::size_t i = 0; i < from.runs.size(); ++i) {
        text_run run = from.runs[i];
        int run_end = i + 1 < from.runs.size() ? from.runs[i + 1].start : INT_MAX;
        if (run_end <= int(start) || run.start >= int(end)) continue;
        run.start = std::max(run.start, int(start)) + shift;
        run.level = static_cast<signed char>(run.level + raise);
        add_run(to, run);
    }
    to.text.append(from.text, start, end - start);
}

void append(rich_text& to, std::string_view letters, text_run style) {
    if (letters.empty()) return;
    style.start = int(to.text.size());
    add_run(to, style);
    to.text += letters;
}

void append_value(rich_text& to, const TErec& value, const text_run& mark) {
    for (const text_run& r : value.shown.runs) {
        text_run run{int(to.text.size()) + r.start,
                     value.style_origin > STYLE_VALUE ? r.style : mark.style,
                     static_cast<signed char>(r.level + mark.level)};
        add_run(to, run);
    }
    to.text += value.shown.text;
}

}  // namespace tirva
