// A place in the text of a file. It never leaves the text; whatever isn't there reads as absent.
#pragma once
#include <cstddef>
#include <cstdint>
#include <string_view>

namespace tirva {

struct text_cursor {
    std::string_view text;
    std::size_t at = 0;

    bool done() const { return at >= text.size(); }
    char peek(std::size_t ahead = 0) const {
        return at + ahead < text.size() ? text[at + ahead] : '\0';
    }
    std::string_view rest() const { return text.substr(at < text.size() ? at : text.size()); }
    bool begins(std::string_view word) const { return rest().starts_with(word); }
    bool take(std::string_view word);                // passes over the word when it stands here
    void skip(std::string_view characters);          // passes over any run of these
    void skip_blanks() { skip(" ,"); }               // between fields
    void skip_lines() { skip("\r\n\t "); }           // between lines
    std::string_view word(std::string_view enders);  // up to one of these characters or the end
    std::string_view field(std::string_view enders = ",\r\n");  // a word and the blanks behind it
    std::string_view line();  // the rest of the line; its end stays
    void supprendline();      // the rest of the line and its end: CR LF, LF CR, CR or LF

    // Numbers. Each passes over everything up to the next digit and answers 0 when none follows.
    std::uint32_t number();  // no sign
    int integer();           // a '-' just before the digits belongs to it; cut to what an int holds
    double real();
    bool real(double& value);  // false, and the value stays, when none follows
};

}  // namespace tirva
