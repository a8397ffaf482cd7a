// A text while it is typed: letters with their styles, live values and the selection. A value
// stands in the letters as one sign, so that it is selected and deleted only whole. Places are
// bytes of the letters and never cut a character or a line end.
#pragma once
#include "figure/fwd.h"
#include "figure/text_record.h"

#include <algorithm>
#include <functional>
#include <string_view>
#include <vector>

namespace tirva {

class Draft {
public:
    static constexpr char VALUE_SIGN = '\x1F';
    static constexpr std::size_t MOST_VALUES = 99;  // marks have two digits

    Draft() = default;
    explicit Draft(object* obj);  // from the source of its text
    Draft(std::string_view letters, const car_info& style);

    const std::string& text() const { return letters.text; }
    int size() const { return int(letters.text.size()); }
    const std::vector<object*>& values() const { return objects; }  // one for each sign

    // The selection runs from the anchor to the caret, either way.
    int anchor() const { return anchor_; }
    int caret() const { return caret_; }
    int start() const { return std::min(anchor_, caret_); }
    int end() const { return std::max(anchor_, caret_); }
    void select(int anchor, int caret);  // widened to whole characters
    int after(int place) const;          // the next character
    int before(int place) const;
    int word_start(int place) const;  // of the word at or before it
    int word_end(int place) const;    // at or behind it
    bool in_word(int place) const;

    // Of the first selected letter; without a selection of what is typed next.
    const text_run& style() const { return typing; }
    using restyling = std::function<void(text_run&)>;
    void restyle(const restyling& change);
    void restyle_all(const restyling& change);

    // These take the place of the selection; the caret stands behind them.
    void replace(std::string_view plain);
    void replace(const rich_text& styled, const std::vector<object*>& its_values = {});
    void insert_value(object* value);  // at the start of the selection, which stays in the text

    // With a mark for each value, numbered in the order they stand, and the list that they name.
    rich_text source(std::vector<insert_object>& included) const;
    bool reads_back() const;  // no typed letters would be taken for a mark

    rich_text part(int from, int to) const;
    // With what the values show now in place of their signs.
    rich_text shown(int from, int to) const;
    int to_shown(int place) const;
    int from_shown(int shown_place) const;  // inside a value: its nearer end

private:
    int whole(int place, bool forward) const;
    std::size_t values_before(int place) const;
    int shown_length(std::size_t value) const;
    void restyle(int from, int to, const restyling& change);

    rich_text letters;
    std::vector<object*> objects;
    int anchor_ = 0, caret_ = 0;
    text_run typing;
};

// What may get into a draft of a text from outside: no control characters, pictures or damaged
// characters; line ends as CR LF. Where there is one line only they and tabs are blanks, and none
// at its end.
rich_text typable(const rich_text& text, bool lines);

}  // namespace tirva
