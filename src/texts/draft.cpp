#include "texts/draft.h"

#include "base/utf8.h"
#include "figure/object.h"
#include "texts/records.h"
#include "texts/runs.h"
#include "texts/text_view.h"

#include <cctype>

namespace tirva {
namespace {

constexpr char32_t PICTURE = 0xFFFC, DAMAGED = 0xFFFD;
constexpr std::string_view value_sign(&Draft::VALUE_SIGN, 1);

// Quotes, dashes, blanks, operators. Joiners are parts of letters.
bool is_sign(char32_t c) {
    constexpr std::u32string_view letters = U"ª°²³µ¹º";
    return (c < 0xC0 && letters.find(c) == letters.npos) || c == U'×' || c == U'÷' ||
           (c >= 0x2000 && c < 0x2070 && c != 0x200C && c != 0x200D) || (c >= 0x2190 && c < 0x2300);
}

}  // namespace

Draft::Draft(object* obj) {
    const std::vector<text_reference> marks = ListOfRangesAndObjects(obj);
    rich_text source = obj->text()->source;
    std::ranges::replace(source.text, VALUE_SIGN, ' ');
    std::size_t at = 0;
    for (const text_reference& mark : marks) {
        append(letters, source, at, mark.start);
        at = mark.start + mark.length;
        if (!mark.included->object) continue;
        append(letters, value_sign, run_at(source, mark.start));
        objects.push_back(mark.included->object);
    }
    append(letters, source, at, source.text.size());
    typing.style = obj->text()->style;
    select(size(), size());
}

Draft::Draft(std::string_view plain, const car_info& style) {
    typing.style = style;
    replace(plain);
}

// Places.

int Draft::whole(int place, bool forward) const {
    place = std::clamp(place, 0, size());
    if (place == 0 || place == size()) return place;
    if (text().compare(place - 1, 2, "\r\n") == 0) return place + (forward ? 1 : -1);
    for (int first = place - 1; first >= std::max(0, place - 3); --first)
        if (const int last = first + int(_mbclen(text(), first)); last > place)
            return forward ? last : first;
    return place;
}

int Draft::after(int place) const {
    return whole(place + 1, true);
}

int Draft::before(int place) const {
    return whole(place - 1, false);
}

bool Draft::in_word(int place) const {
    if (place < 0 || place >= size()) return false;
    const auto digit = [&](int at) { return at >= 0 && at < size() && is_digit(text()[at]); };
    while (place > 0 && (text()[place] & 0xC0) == 0x80) --place;
    const char32_t c = character_at(text(), place);
    if (c == '.' || c == ',') return digit(place - 1) && digit(place + 1);
    return c < 0x80 ? c == VALUE_SIGN || std::isalnum(int(c)) : !is_sign(c);
}

int Draft::word_start(int place) const {
    while (place > 0 && !in_word(place - 1)) --place;
    while (in_word(place - 1)) --place;
    return place;
}

int Draft::word_end(int place) const {
    while (place < size() && !in_word(place)) ++place;
    while (in_word(place)) ++place;
    return place;
}

void Draft::select(int anchor, int caret) {
    anchor_ = whole(anchor, anchor > caret);
    caret_ = whole(caret, caret > anchor);
    if (size()) typing = run_at(letters, start() < end() ? start() : std::max(0, start() - 1));
}

// Changes.

void Draft::restyle(int from, int to, const restyling& change) {
    rich_text restyled = part(from, to), all;
    std::ranges::for_each(restyled.runs, change);
    append(all, letters, 0, from);
    append(all, restyled, 0, restyled.text.size());
    append(all, letters, to, size());
    letters = std::move(all);
    change(typing);
}

void Draft::restyle(const restyling& change) {
    restyle(start(), end(), change);
}

void Draft::restyle_all(const restyling& change) {
    restyle(0, size(), change);
}

void Draft::replace(std::string_view plain) {
    rich_text styled;
    append(styled, plain, typing);
    replace(styled);
}

void Draft::replace(const rich_text& styled, const std::vector<object*>& its_values) {
    const auto place = objects.erase(objects.begin() + values_before(start()),
                                     objects.begin() + values_before(end()));
    objects.insert(place, its_values.begin(), its_values.end());
    rich_text all;
    append(all, letters, 0, start());
    append(all, styled, 0, styled.text.size());
    const int behind = int(all.text.size());
    append(all, letters, end(), size());
    letters = std::move(all);
    select(behind, behind);
}

void Draft::insert_value(object* value) {
    anchor_ = caret_ = start();
    rich_text sign;
    append(sign, value_sign, typing);
    replace(sign, {value});
}

// Values.

std::size_t Draft::values_before(int place) const {
    return objects.empty() ? 0 : std::count(text().begin(), text().begin() + place, VALUE_SIGN);
}

int Draft::shown_length(std::size_t value) const {
    const TErec* te = objects[value]->text();
    return te ? int(te->shown.text.size()) : 0;
}

rich_text Draft::source(std::vector<insert_object>& included) const {
    rich_text marked;
    std::size_t at = 0;
    included.clear();
    for (object* value : objects) {
        const std::size_t sign = text().find(VALUE_SIGN, at);
        append(marked, letters, at, sign);
        append(marked, mark_object_str(new_insert_object(value, included)),
               run_at(letters, int(sign)));
        at = sign + 1;
    }
    append(marked, letters, at, size());
    return marked;
}

bool Draft::reads_back() const {
    if (objects.empty()) return true;
    std::vector<insert_object> included;
    const std::string marked = source(included).text;
    std::string read;
    for (std::size_t at = 0; at < marked.size();) {
        int length = 0;
        const bool mark = is_insert_object(std::string_view(marked).substr(at), included, length);
        read += mark ? VALUE_SIGN : marked[at];
        at += mark ? length : 1;
    }
    return read == text();
}

rich_text Draft::part(int from, int to) const {
    rich_text out;
    append(out, letters, from, to);
    return out;
}

rich_text Draft::shown(int from, int to) const {
    rich_text out;
    std::size_t at = from;
    for (std::size_t value = values_before(from), last = values_before(to); value < last; ++value) {
        const std::size_t sign = text().find(VALUE_SIGN, at);
        append(out, letters, at, sign);
        if (shown_length(value))
            append_value(out, *objects[value]->text(), run_at(letters, int(sign)));
        at = sign + 1;
    }
    append(out, letters, at, to);
    return out;
}

int Draft::to_shown(int place) const {
    for (std::size_t value = values_before(place); value-- > 0;) place += shown_length(value) - 1;
    return place;
}

int Draft::from_shown(int place) const {
    int sign = -1;
    for (std::size_t value = 0; value < objects.size(); ++value) {
        sign = int(text().find(VALUE_SIGN, sign + 1));
        const int length = shown_length(value);
        if (place < sign + length)
            return place <= sign ? place : sign + (2 * (place - sign) > length);
        place -= length - 1;
    }
    return std::min(place, size());
}

rich_text typable(const rich_text& text, bool lines) {
    rich_text clean;
    std::string_view all = text.text;
    if (!lines) all = all.substr(0, all.find_last_not_of("\r\n\t") + 1);
    auto run = text.runs.begin();
    for (std::size_t at = 0; at < all.size() && run != text.runs.end();) {
        while (run + 1 != text.runs.end() && run[1].start <= int(at)) ++run;
        const char32_t c = character_at(all, at);
        const std::string_view character = all.substr(at, my_mbclen(all.substr(at)));
        at += character.size();
        if (c == '\r' || c == '\n' || c == U'\u2028' || c == U'\u2029')
            append(clean, lines ? "\r\n" : " ", *run);
        else if (c == '\t')
            append(clean, lines ? "\t" : " ", *run);
        else if (!my_iscntrl(c) && (c < 0x80 || c >= 0xA0) && c != PICTURE && c != DAMAGED)
            append(clean, character, *run);
    }
    return clean;
}

}  // namespace tirva
