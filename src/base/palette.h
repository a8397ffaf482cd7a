// The colour palette: names, places and distances of colours.
#pragma once
#include "base/types.h"

#include <array>
#include <string>
#include <string_view>

namespace tirva {

// clang-format off
inline constexpr TMCOLOR BLANC = 0xFFFFFF, JAUNE = 0xFFFF00, ORANGE = 0xFF8C00, ROUGE = 0xFF0000, POURPRE = 0x800080, VIOLET = 0x000080,
    BLEU = 0x0000FF, BLEUclair = 0x00FFFF, VERT = 0x00FF00, VERTfonce = 0x008000, MARRONfonce = 0x8B4513, MARRON = 0x800000,
    GRISclair = 0xC0C0C0, GRIS = 0x808080, GRISfonce = 0x404040, NOIR = 0x000000, MAGENTA = 0xFF00FF, COLOR_DEFAULT = 0xFFFFFFFF;
// clang-format on

inline constexpr int NB_COLOR_MAX = 41;
struct palette_entry {
    TMCOLOR color;
    const char *name, *short_name;
};
extern const std::array<palette_entry, NB_COLOR_MAX> palette_tirva;

// The 16 colours of earlier editions, in their order.
struct old_color {
    const char* name;
    TMCOLOR color;
};
extern const std::array<old_color, 16> old_16colors;

// A place outside the palette, which files may hold, is black.
TMCOLOR INDHEXCOLORTOTMCOLOR(int index);
TMCOLOR INDCOLOR16TOTMCOLOR(int index);         // of the old 16
int TMCOLORTOINDHEXCOLOR(TMCOLOR color);        // exactly this colour; 40, black, when none is
int TMCOLORTOCLOSESTINDEXCOLOR(TMCOLOR color);  // the lowest place wins a tie
int TMCOLORTOCLOSESTINDCOLOR16(TMCOLOR color);  // of the old 16

std::string TIRVACOLORNAME(int index);       // "DarkOrange"
std::string TIRVACOLORSHORTNAME(int index);  // "O"
std::string TMCOLORSHORTNAME(TMCOLOR color);
TMCOLOR COLORNAMETMCOLOR(std::string_view name);  // black for an unknown name
// Only tests call these.
std::string TMCOLORNAME(TMCOLOR color);  // "Black" for a colour outside the palette
TMCOLOR SHORTNAMETMCOLOR(std::string_view name);

// Colours as 0x02BBGGRR, the form of old files and of window messages.
constexpr std::uint32_t TMCOLOR2COLORREF(TMCOLOR c) {
    return 0x02000000 | (c & 0xFF) << 16 | (c & 0xFF00) | (c >> 16 & 0xFF);
}
constexpr TMCOLOR COLORREF2TMCOLOR(std::uint32_t c) {
    return (c & 0xFF) << 16 | (c & 0xFF00) | (c >> 16 & 0xFF);
}

int distanceColor(TMCOLOR a, TMCOLOR b);  // sum of the squared differences
bool close_color(TMCOLOR a, TMCOLOR b);   // hard to tell apart as text and ground

}  // namespace tirva
