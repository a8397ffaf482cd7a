// Where a drawing would come to lie: a device that draws nothing, but notes the rectangle round it.
#pragma once
#include "base/types.h"
#include "figure/device.h"

#include <cstdint>

namespace tirva {

// Rectangles of device pixels, right and bottom edge excluded.
inline bool is_empty(const TMRECT& r) {
    return r.left >= r.right || r.top >= r.bottom;
}
inline bool overlap(const TMRECT& a, const TMRECT& b) {
    return a.left < b.right && b.left < a.right && a.top < b.bottom && b.top < a.bottom;
}
TMRECT united(const TMRECT& a, const TMRECT& b);

struct ExtentDevice : DisplayDevice {
    explicit ExtentDevice(const DisplayDevice& like);  // which has a port
    // Holds every pixel of the picture that was drawn on since the last call, and a few more.
    TMRECT take_extent();
    // Differs when anything was drawn elsewhere since the last call than before that.
    std::uint64_t take_shape();
};

}  // namespace tirva
