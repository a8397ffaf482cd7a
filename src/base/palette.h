// Named colours.
#pragma once
#include "base/types.h"

namespace tirva {

// clang-format off
inline constexpr TMCOLOR BLANC = 0xFFFFFF, JAUNE = 0xFFFF00, ORANGE = 0xFF8C00, ROUGE = 0xFF0000, POURPRE = 0x800080, VIOLET = 0x000080,
    BLEU = 0x0000FF, BLEUclair = 0x00FFFF, VERT = 0x00FF00, VERTfonce = 0x008000, MARRONfonce = 0x8B4513, MARRON = 0x800000,
    GRISclair = 0xC0C0C0, GRIS = 0x808080, GRISfonce = 0x404040, NOIR = 0x000000, MAGENTA = 0xFF00FF, COLOR_DEFAULT = 0xFFFFFFFF;
// clang-format on

}  // namespace tirva
