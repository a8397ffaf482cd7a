// Characters of UTF-8 texts. Places are byte positions; texts may come damaged from outside: a byte
// that begins no whole character counts as one of its own.
#pragma once
#include <string>
#include <string_view>

namespace tirva {

constexpr bool is_digit(char32_t c) {
    return c >= '0' && c <= '9';
}
constexpr char small_letter(char c) {  // of the Latin alphabet; others stay
    return c >= 'A' && c <= 'Z' ? char(c - 'A' + 'a') : c;
}

// Bytes of a character; 0 at the end.
std::size_t _mbclen(std::string_view text, std::size_t at = 0);
// Where the character before a place begins.
std::size_t _mbsdec(std::string_view text, std::size_t at);
// U+FFFD for a damaged character, 0 at the end.
char32_t character_at(std::string_view text, std::size_t at);
void append_character(std::string& text, char32_t character);

void _remove_gremlins(std::string& text);  // control characters become blanks

int my_mbclen(std::string_view text);  // bytes of the first character; CR LF is one

}  // namespace tirva
