// The screen's resolution and the conventions of the user's language.
#pragma once
#include <array>
#include <string>

namespace tirva {

struct ScreenState {
    double PixelPerCm = 38;         // pixels per centimetre, a whole number
    double screen_resolution = 96;  // dots per inch
};
inline ScreenState screen;

struct LanguageState {
    char pt_decimal = ',';    // decimal separator
    char sep_milliers = ' ';  // thousands separator
    char sep_coord = ';';     // between two coordinates
    std::string name;         // of the language, empty before the first is loaded
    std::array<std::string, 976>
        strings_table;  // the interface texts in file order; base/strings.h names them
};
inline LanguageState lang;

}  // namespace tirva
