// Words of the text format that its writer and its reader share.
#pragma once
#include <array>
#include <string>
#include <string_view>

namespace tirva {

// Every word is told from the others by its beginning, in this order.
inline constexpr std::array<std::string_view, 6> equation_words{
    "AX_BY_CEG0", "YEGAX_B", "X2PY2EG0", "X2PY2EGR2", "X2PXYPY2EG0", "X2A2PY2B2EG1"};
inline constexpr std::array<std::string_view, 4> coordinate_words{"cart", "pol deg", "pol grad",
                                                                  "pol rad"};
inline constexpr std::array<std::string_view, 5> point_shape_words{"1x1", "3x3", "CIRCLE", "TIMES",
                                                                   "PLUS"};
inline constexpr std::array<std::string_view, 3> thickness_words{"thin", "thicker", "thick"};

inline constexpr std::string_view images_separator = "************ BITMAPS ************";

// What readers look for where a macro's name stands too: no name may hold one.
inline constexpr std::array<std::string_view, 7> section_words{"Figure description:",
                                                               "Menu bar description:",
                                                               "Toolbar description:",
                                                               "Used macro",
                                                               "Password:",
                                                               "Mth:",
                                                               images_separator};
inline constexpr std::string_view trash_word = "Trash";  // among the tools of a menus file

// Writes a field of a record.
inline void item(std::string& out, std::string_view word, std::string_view value = {}) {
    out += word;
    out += value;
    out += ", ";
}

// The place of the word that a text begins with, -1 for none.
template <std::size_t N>
int find_word(std::string_view text, const std::array<std::string_view, N>& words) {
    for (std::size_t i = 0; i < N; i++)
        if (text.starts_with(words[i])) return int(i);
    return -1;
}

}  // namespace tirva
