// Colours of icon bytes and the icon that a new macro begins with.
#include "base/palette.h"
#include "figure/registry.h"

namespace tirva {

// The palette, then shades between any two of the colours that tools are drawn in: soft edges.
const std::array<TMCOLOR, 256> ExtendedIconColor = [] {
    constexpr std::size_t drawn[] = {0, 4, 21, 25, 30, 36, 37, 38, 39};
    constexpr int steps = 6;
    std::array<TMCOLOR, 256> colors{};
    std::size_t next = 0;
    for (const palette_entry& entry : palette_tirva) colors[next++] = entry.color;
    for (const std::size_t& a : drawn)
        for (const std::size_t* b = &a + 1; b != std::end(drawn); ++b)
            for (int i = 1; i < steps; ++i, ++next)
                for (int shift : {0, 8, 16}) {
                    const int from = colors[a] >> shift & 0xFF, to = colors[*b] >> shift & 0xFF;
                    colors[next] |= TMCOLOR(from + (to - from) * i / steps) << shift;
                }
    colors[254] = GRISfonce;
    return colors;
}();

const std::array<unsigned char, 128> M_icon = [] {
    constexpr char picture[] =
        "................"
        ".KKKKKKKKKKKKKK."
        ".K............K."
        ".K.BB......BB.K."
        ".K.BBB....BBB.K."
        ".K.BBBB..BBBB.K."
        ".K.BB.BBBB.BB.K."
        ".K.BB..BB..BB.K."
        ".K.BB..BB..BB.K."
        ".K.BB......BB.K."
        ".K.BB......BB.K."
        ".K.BB......BB.K."
        ".K.BB......BB.K."
        ".K............K."
        ".KKKKKKKKKKKKKK."
        "................";
    auto color = [&](std::size_t i) { return picture[i] == 'K' ? 15 : picture[i] == 'B' ? 6 : 0; };
    std::array<unsigned char, 128> icon{};
    for (std::size_t i = 0; i < icon.size(); ++i)
        icon[i] = static_cast<unsigned char>(color(2 * i) << 4 | color(2 * i + 1));
    return icon;
}();

}  // namespace tirva
