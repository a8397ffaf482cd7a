// Colours of icon bytes and the icon that a new macro begins with.
#include "base/palette.h"
#include "figure/registry.h"

namespace tirva {

const std::array<TMCOLOR, 256> ExtendedIconColor = [] {
    std::array<TMCOLOR, 256> colors{};
    for (std::size_t i = 0; i < palette_tirva.size(); ++i) colors[i] = palette_tirva[i].color;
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
