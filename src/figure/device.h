// Display devices: what every drawing call draws on.
#pragma once
#include "base/types.h"
#include "platform/fwd.h"

#include <memory>
#include <vector>

namespace tirva {

// clang-format off
struct TMBitmap { std::vector<TMCOLOR> bits; int width = 0, height = 0; };  // top row first
struct TMFontInfo { int ascent = 0, descent = 0, highline = 0; };
struct DisplayDevice {
    TMFigureView* FigureView = nullptr;
    std::shared_ptr<TMUniversalBitmap> picture;
    std::shared_ptr<TMGrafPort> dc;
    TMRECT portRect;                                 // the part of the figure it shows
    double ratio = 1;                                // zoom
    std::unique_ptr<TMBitmap> bm;                    // only the exact rasterisers need one
    std::shared_ptr<TMFont> ft;
    TMFontInfo fi;                                   // of ft, figure units
};
// clang-format on

}  // namespace tirva
