// Small pictures written in characters: '#' drawn in black, '.' white, 'x' anything else.
#pragma once
#include "base/palette.h"
#include "qt/qt_graf_port.h"
#include "rendering/devices.h"

#include <memory>
#include <string>

namespace tirva {

inline char ink(TMCOLOR colour) {
    colour &= 0xFFFFFF;
    return colour == BLANC ? '.' : colour == NOIR ? '#' : 'x';
}

// A device that shows the figure from (0, 0) on. With pixels the exact rasterisers draw on it,
// otherwise antialiased pens.
struct SmallDevice : DisplayDevice {
    SmallDevice(int width, int height, bool pixels) {
        portRect = {0, 0, width, height};
        if (pixels)
            SelectTMBitmapInDD(this, CreateTMColorBitmap(width, height));
        else
            picture = QtBitmap::create(width, height), dc = picture->port();
        EraseBitmapDD(this);
    }

    TMCOLOR at(int x, int y) const {
        if (bm) return bm->bits[std::size_t(y) * bm->width + x];
        return static_cast<QtBitmap&>(*picture).image.pixel(x, y) & 0xFFFFFF;
    }

    std::string text() const {
        std::string rows;
        int width = portRect.right - portRect.left, height = portRect.bottom - portRect.top;
        for (int y = 0; y < height; ++y, rows += '\n')
            for (int x = 0; x < width; ++x) rows += ink(at(x, y));
        return rows;
    }
};

}  // namespace tirva
