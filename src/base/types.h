// Plain values that every folder uses.
#pragma once
#include <array>
#include <cstdint>

namespace tirva {

// clang-format off
using TMCOLOR = std::uint32_t;                       // 0x00RRGGBB
using tool_icon = std::array<unsigned char, 1280>;   // palette indices: 16 x 16, then 32 x 32
struct TMPOINT { int x = 0, y = 0; };
struct TMRECT { int left = 0, top = 0, right = 0, bottom = 0; };
struct RPoint { double x = 0, y = 0; bool operator==(const RPoint&) const = default; };
struct dot { unsigned char lg = 0, cycle = 0; };     // lg pixels drawn out of cycle; solid when equal or cycle is 0
struct car_info {                                    // character style
    std::uint32_t font = 0;                          // place in the font list, from 1; 0 the default face
    int size = 0;                                    // points
    unsigned short face = 0;                         // FACE_
    TMCOLOR color = 0;
    unsigned char charset = 0;
    bool operator==(const car_info&) const = default;
};
// clang-format on

}  // namespace tirva
