// Images of objects and of the background.
#pragma once
#include "platform/fwd.h"

#include <memory>
#include <string>
#include <vector>

namespace tirva {

// clang-format off
struct bitmap_info {                                 // image of an object or of the background
    std::shared_ptr<TMUniversalBitmap> image;
    std::string name;                                // a plain name beside the figure, or a calculator screen's
    int width = 0, height = 0, warped_width = 0, warped_height = 0;
    std::vector<unsigned char> pixels;               // red, green, blue, alpha; bottom row first
    std::vector<unsigned char> warped_over, warped_alone;  // last warped drawing, over the ground and over white
    bool out_of_date = false, drawn_alone = false;   // state of the warped drawings
};
// clang-format on

}  // namespace tirva
