// Colours of icon bytes.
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

}  // namespace tirva
