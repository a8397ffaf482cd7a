// The user's preferences.
#pragma once
#include "base/palette.h"

#include <array>
#include <map>

namespace tirva {

// clang-format off
struct family_profile {
    TMCOLOR color = 0;
    unsigned char thickness = 0, dotted = 0, graph_type = 0, smartline_type = 0;  // dotted: place in predef_dotted_style
    double smartline_length = 1;
};
struct tirva2_profile {                              // the user's preferences; at first the factory's, but for the fonts' places
    bool manage_infinity = true, manage_ptsur = true, bitmap_copy = false;
    bool lkpt = true, envelop = false;               // new loci
    unsigned short nb_pts = 50;
    short length_decimals = 2, angle_decimals = 1, other_decimals = 2, length_unit = 1, angle_unit = 1;
    short equation_type = 3, axes_kind = 0;          // 1 line, 2 circle, 4 conic
    short tolerance = 2;                             // mm
    std::array<family_profile, 10> families{{        // SETT_POINT to SETT_ANGLE
        {.color = ROUGE, .graph_type = 1}, {.color = VERT, .graph_type = 1}, {.color = MAGENTA, .graph_type = 1},
        {.color = VIOLET, .graph_type = 1}, {.color = BLEU, .graph_type = 1}, {.color = BLEUclair, .graph_type = 1},
        {.color = GRISfonce}, {.color = ORANGE}, {.color = ROUGE}, {.color = NOIR}}};
    std::array<car_info, 7> texts{{{.size = 12}, {.size = 12}, {.size = 12}, {.size = 12}, {.size = 12}, {.size = 12}, {.size = 12}}};
                                                     // SETT_TEXT to SETT_EQUATION
    car_info cursor_font{.size = 12}, menu_font{.size = 14};
};
// clang-format on

// Which fields of a profile the user chose, by their place in memory, and which of their bits.
using chosen_fields = std::map<const void*, unsigned>;

// A profile on its way to what follows it. Where the user chose only some of its fields the others
// show how something is, and change nothing.
struct profile_choice {
    profile_choice(const tirva2_profile& profile, const chosen_fields* only = nullptr)
        : profile(profile), only(only) {}

    // Of a field of the profile.
    template <class Field>
    unsigned bits(const Field& field) const {
        if (!only) return ~0u;
        const auto found = only->find(&field);
        return found == only->end() ? 0 : found->second;
    }
    template <class Target, class Field>
    void give(Target& target, const Field& field) const {
        target = Target((target & ~bits(field)) | (field & bits(field)));
    }
    bool chose(const family_profile& look) const {
        return bits(look.color) || bits(look.thickness) || bits(look.dotted) ||
               bits(look.graph_type) || bits(look.smartline_type) || bits(look.smartline_length);
    }
    bool chose(const car_info& style) const {
        return bits(style.font) || bits(style.size) || bits(style.face) || bits(style.color);
    }
    void give(car_info& target, const car_info& style) const {
        give(target.font, style.font);
        give(target.size, style.size);
        give(target.face, style.face);
        give(target.color, style.color);
        give(target.charset, style.charset);
    }

    const tirva2_profile& profile;
    const chosen_fields* only;  // null: all
};

}  // namespace tirva
