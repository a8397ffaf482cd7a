#include "base/palette.h"

#include <algorithm>
#include <cstdlib>

namespace tirva {

const std::array<palette_entry, NB_COLOR_MAX> palette_tirva{{
    {0xFFFFFF, "White", "W"},           {0xFFB6C1, "LightPink", "ltp"},
    {0xF0E68C, "Khaki", "kki"},         {0x98FB98, "PaleGreen", "pag"},
    {0xAFEEEE, "PaleTurquoise", "pat"}, {0x87CEEB, "SkyBlue", "skb"},
    {0xDDA0DD, "Plum", "plm"},          {0xFF0000, "Red", "R"},
    {0xFF8C00, "DarkOrange", "O"},      {0xFFFF00, "Yellow", "Y"},
    {0xADFF2F, "GreenYellow", "gry"},   {0x00FF00, "Lime", "G"},
    {0x00FF7F, "SpringGreen", "spg"},   {0x00FFFF, "Cyan", "lBl"},
    {0x1E90FF, "DodgerBlue", "dob"},    {0x0000FF, "Blue", "Bl"},
    {0x8A2BE2, "BlueViolet", "blv"},    {0xFF00FF, "Magenta", "ma"},
    {0xFF1493, "DeepPink", "dep"},      {0x800000, "Maroon", "dBr"},
    {0x8B4513, "SaddleBrown", "Br"},    {0xDAA520, "Goldenrod", "gor"},
    {0x808000, "Olive", "olv"},         {0x6B8E23, "OliveDrab", "old"},
    {0x006400, "DarkGreen", "dkg"},     {0x008000, "Green", "dG"},
    {0x32CD32, "LimeGreen", "lig"},     {0x00FA9A, "MediumSpringGreen", "msg"},
    {0x008080, "Teal", "tea"},          {0x20B2AA, "LightSeaGreen", "lsg"},
    {0x4169E1, "RoyalBlue", "rob"},     {0x000080, "Navy", "V"},
    {0x4B0082, "Indigo", "ind"},        {0xBA55D3, "MediumOrchid", "meo"},
    {0x800080, "Purple", "P"},          {0xC71585, "MediumVioletRed", "mvr"},
    {0xDC143C, "Crimson", "crs"},       {0xC0C0C0, "LightGray", "lGr"},
    {0x808080, "Gray", "Gr"},           {0x404040, "DarkGray", "dGr"},
    {0x000000, "Black", "B"},
}};

const std::array<old_color, 16> old_16colors{{
    {"BLANC", BLANC},
    {"JAUNE", JAUNE},
    {"ORANGE", ORANGE},
    {"ROUGE", ROUGE},
    {"POURPRE", POURPRE},
    {"VIOLET", VIOLET},
    {"BLEU", BLEU},
    {"BLEUclair", BLEUclair},
    {"VERT", VERT},
    {"VERTfonce", VERTfonce},
    {"MARRONfonce", MARRONfonce},
    {"MARRON", MARRON},
    {"GRISclair", GRISclair},
    {"GRIS", GRIS},
    {"GRISfonce", GRISfonce},
    {"NOIR", NOIR},
}};

namespace {

constexpr int BLACK = NB_COLOR_MAX - 1;

const palette_entry& entry(int index) {
    return palette_tirva[std::size_t(index >= 0 && index < NB_COLOR_MAX ? index : BLACK)];
}

// Place of the first entry whose field has this value, black's when none has.
template <typename Field, typename Value>
int place_of(Field field, const Value& value) {
    for (int i = 0; i < NB_COLOR_MAX; ++i)
        if (entry(i).*field == value) return i;
    return BLACK;
}

template <typename Colors>
int closest(const Colors& colors, TMCOLOR color) {
    return int(
        std::ranges::min_element(
            colors, {}, [=](const auto& entry) { return distanceColor(entry.color, color); }) -
        colors.begin());
}

int channel(TMCOLOR color, int shift) {
    return int(color >> shift & 0xFF);
}

}  // namespace

TMCOLOR INDHEXCOLORTOTMCOLOR(int index) {
    return entry(index).color;
}

TMCOLOR INDCOLOR16TOTMCOLOR(int index) {
    return index >= 0 && index < 16 ? old_16colors[std::size_t(index)].color : NOIR;
}

int TMCOLORTOINDHEXCOLOR(TMCOLOR color) {
    return place_of(&palette_entry::color, color);
}

int TMCOLORTOCLOSESTINDEXCOLOR(TMCOLOR color) {
    return closest(palette_tirva, color);
}

int TMCOLORTOCLOSESTINDCOLOR16(TMCOLOR color) {
    return closest(old_16colors, color);
}

std::string TIRVACOLORNAME(int index) {
    return entry(index).name;
}

std::string TIRVACOLORSHORTNAME(int index) {
    return entry(index).short_name;
}

std::string TMCOLORNAME(TMCOLOR color) {
    return TIRVACOLORNAME(TMCOLORTOINDHEXCOLOR(color));
}

std::string TMCOLORSHORTNAME(TMCOLOR color) {
    return TIRVACOLORSHORTNAME(TMCOLORTOINDHEXCOLOR(color));
}

TMCOLOR COLORNAMETMCOLOR(std::string_view name) {
    return INDHEXCOLORTOTMCOLOR(place_of(&palette_entry::name, name));
}

TMCOLOR SHORTNAMETMCOLOR(std::string_view name) {
    return INDHEXCOLORTOTMCOLOR(place_of(&palette_entry::short_name, name));
}

int distanceColor(TMCOLOR a, TMCOLOR b) {
    int sum = 0;
    for (int shift : {16, 8, 0}) {
        const int d = channel(a, shift) - channel(b, shift);
        sum += d * d;
    }
    return sum;
}

bool close_color(TMCOLOR a, TMCOLOR b) {
    int sum = 0;
    for (int shift : {16, 8, 0}) sum += std::abs(channel(a, shift) - channel(b, shift));
    return sum < 100;
}

}  // namespace tirva
