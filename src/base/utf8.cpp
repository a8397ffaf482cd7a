#include "base/utf8.h"

namespace tirva {
namespace {

constexpr char32_t DAMAGED = 0xFFFD;

// The character at a place and its length.
struct decoded {
    char32_t character = 0;
    std::size_t length = 0;
};

decoded decode(std::string_view text, std::size_t at) {
    if (at >= text.size()) return {};
    const auto lead = static_cast<unsigned char>(text[at]);
    if (lead < 0x80) return {lead, 1};
    const std::size_t length = lead >= 0xF0 ? 4 : lead >= 0xE0 ? 3 : 2;
    if (lead < 0xC2 || lead > 0xF4 || at + length > text.size()) return {DAMAGED, 1};
    char32_t c = lead & (0x7F >> length);
    for (std::size_t i = 1; i < length; ++i) {
        const auto next = static_cast<unsigned char>(text[at + i]);
        if ((next & 0xC0) != 0x80) return {DAMAGED, 1};
        c = c << 6 | (next & 0x3F);
    }
    const bool overlong = c < (length == 4 ? 0x10000u : length == 3 ? 0x800u : 0x80u);
    if (overlong || c > 0x10FFFF || (c >= 0xD800 && c < 0xE000)) return {DAMAGED, 1};
    return {c, length};
}

}  // namespace

std::size_t _mbclen(std::string_view text, std::size_t at) {
    return decode(text, at).length;
}

std::size_t _mbsdec(std::string_view text, std::size_t at) {
    if (at == 0) return 0;
    for (std::size_t length = 2; length <= 4 && length <= at; ++length)
        if (decode(text, at - length).length == length) return at - length;
    return at - 1;
}

char32_t character_at(std::string_view text, std::size_t at) {
    return decode(text, at).character;
}

void append_character(std::string& text, char32_t c) {
    if (c > 0x10FFFF || (c >= 0xD800 && c < 0xE000)) c = DAMAGED;
    if (c < 0x80) {
        text += char(c);
        return;
    }
    const int more = c < 0x800 ? 1 : c < 0x10000 ? 2 : 3;
    text += char(0x1F80 >> more | c >> 6 * more);
    for (int i = more - 1; i >= 0; --i) text += char(0x80 | (c >> 6 * i & 0x3F));
}

void _remove_gremlins(std::string& text) {
    for (char& c : text)
        if (static_cast<unsigned char>(c) < 32) c = ' ';
}

int my_mbclen(std::string_view text) {
    return text.substr(0, 2) == "\r\n" ? 2 : int(_mbclen(text));
}

}  // namespace tirva
