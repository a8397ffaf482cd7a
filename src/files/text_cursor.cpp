#include "files/text_cursor.h"

#include <algorithm>
#include <charconv>
#include <limits>
#include <type_traits>

namespace tirva {

namespace {

template <class Number>
Number read_digits(text_cursor& in) {
    Number value = 0;
    const char* start = in.text.data() + in.at;
    const char* end = in.text.data() + in.text.size();
    auto [stop, error] = std::from_chars(start, end, value);
    if (error == std::errc::result_out_of_range)
        value = std::is_integral_v<Number> ? std::numeric_limits<Number>::max() : 0;
    in.at += stop - start;
    return value;
}

// Goes to the next digit, or to a sign just before it. False, nothing passed over, when none
// follows.
bool find_number(text_cursor& in, bool sign) {
    std::size_t digit = in.text.find_first_of("0123456789", in.at);
    if (digit == std::string_view::npos) return false;
    in.at = sign && digit > in.at && in.text[digit - 1] == '-' ? digit - 1 : digit;
    return true;
}

}  // namespace

bool text_cursor::take(std::string_view word) {
    if (!begins(word)) return false;
    at += word.size();
    return true;
}

void text_cursor::skip(std::string_view characters) {
    std::size_t next = text.find_first_not_of(characters, at);
    at = next == std::string_view::npos ? text.size() : next;
}

std::string_view text_cursor::word(std::string_view enders) {
    std::size_t start = at;
    at = std::min(text.find_first_of(enders, start), text.size());
    return text.substr(start, at - start);
}

std::string_view text_cursor::field(std::string_view enders) {
    std::string_view found = word(enders);
    skip_blanks();
    return found;
}

std::string_view text_cursor::line() {
    return word(std::string_view("\r\n\0", 3));
}

void text_cursor::supprendline() {
    line();
    if (char end = peek(); end == '\r' || end == '\n') {
        char other = end == '\r' ? '\n' : '\r';
        at += peek(1) == other ? 2 : 1;
    }
}

std::uint32_t text_cursor::number() {
    return find_number(*this, false) ? read_digits<std::uint32_t>(*this) : 0;
}

int text_cursor::integer() {
    if (!find_number(*this, true)) return 0;
    auto value = read_digits<std::int64_t>(*this);
    return int(std::clamp<std::int64_t>(value, -std::numeric_limits<int>::max(),
                                        std::numeric_limits<int>::max()));
}

bool text_cursor::real(double& value) {
    if (!find_number(*this, true)) return false;
    value = read_digits<double>(*this);
    return true;
}

double text_cursor::real() {
    double value = 0;
    real(value);
    return value;
}

}  // namespace tirva
