// Images of objects and of the background.
#pragma once
#include "base/types.h"
#include "platform/fwd.h"

#include <array>
#include <memory>
#include <string>
#include <vector>

namespace tirva {

// Rows of red, green, blue, alpha; bottom row first.
struct pixel_rows {
    int width = 0, height = 0;
    std::vector<unsigned char> pixels;
};

// clang-format off
struct bitmap_info {                                 // image of an object or of the background
    std::shared_ptr<TMUniversalBitmap> image;
    std::string name;                                // a plain name beside the figure, or a calculator screen's
    int width = 0, height = 0;
    std::shared_ptr<pixel_rows> rows = std::make_shared<pixel_rows>();  // filled once it was warped; shared like the image
    std::shared_ptr<TMUniversalBitmap> warped;       // as drawn last on a quadrilateral at rest
    std::array<TMPOINT, 4> warped_onto;              // whose corners lay here
};
// clang-format on

}  // namespace tirva
