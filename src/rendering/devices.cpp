#include "rendering/devices.h"

#include "base/numbers.h"
#include "base/palette.h"
#include "figure/state.h"
#include "platform/figure_view.h"
#include "platform/system.h"
#include "rendering/layers_state.h"

#include <algorithm>
#include <utility>

namespace tirva {

std::unique_ptr<DisplayDevice> NewDisplayDevice() {
    return std::make_unique<DisplayDevice>();
}

bool AddHDC2DisplayDevice(DisplayDevice* device, double density) {
    if (device->dc) return false;
    auto& [left, top, right, bottom] = device->portRect;
    device->picture = sys->createBitmap(to_pixel((right - left) * device->ratio),
                                        to_pixel((bottom - top) * device->ratio), density);
    if (device->picture) device->dc = device->picture->port();
    return device->dc != nullptr;
}

std::unique_ptr<TMBitmap> CreateTMColorBitmap(int width, int height) {
    auto pixels = std::vector<TMCOLOR>(std::size_t(width) * height);
    return std::make_unique<TMBitmap>(TMBitmap{std::move(pixels), width, height});
}

void SelectTMBitmapInDD(DisplayDevice* device, std::unique_ptr<TMBitmap> bitmap) {
    device->bm = std::move(bitmap);
    if (!device->bm) return;
    device->portRect.right = device->portRect.left + device->bm->width;
    device->portRect.bottom = device->portRect.top + device->bm->height;
}

TMPOINT device_point(const DisplayDevice* device, double x, double y) {
    return {to_pixel((x - device->portRect.left) * device->ratio),
            to_pixel((y - device->portRect.top) * device->ratio)};
}

void PaintBitmapDD(DisplayDevice* device, TMCOLOR colour) {
    if (device->bm) std::ranges::fill(device->bm->bits, colour);
    if (device->dc) device->dc->drawBackground(colour);
}

void EraseBitmapDD(DisplayDevice* device) {
    PaintBitmapDD(device, BLANC);
}

void CopyBitmapDD(DisplayDevice* destination, DisplayDevice* source) {
    layers.dragged.clear();
    if (destination->FigureView)
        destination->FigureView->figureCopyBitmapDD(destination, source);
    else if (destination->dc && source->dc)
        destination->dc->copyPicture(*source->dc);
}

void DrawBitmapDD(DisplayDevice* device, double x, double y, const TMUniversalBitmap& image,
                  double scale, bool opaque) {
    if (!device->dc) return;
    double zoom = device->ratio * scale;
    int w = image.width(), h = image.height();
    int half_w = w / 2, half_h = h / 2;
    auto [X, Y] = device_point(device, x, y);
    if (zoom != 1) {
        half_w = to_pixel(w * zoom / 2);
        half_h = to_pixel(h * zoom / 2);
        w = 2 * half_w;
        h = 2 * half_h;
        X += to_pixel(zoom / 2);
        Y += to_pixel(zoom / 2);
    }
    X -= half_w;
    Y -= half_h;
    bool visible =
        X + w > 0 && X < device->dc->getWidth() && Y + h > 0 && Y < device->dc->getHeight();
    if (visible) device->dc->drawImage(image, {X, Y, X + w, Y + h}, opaque);
}

void FrameRectTMColorDD(DisplayDevice* device, const TMRECT& area, TMCOLOR colour) {
    if (!device->dc) return;
    auto corner = device_point(device, area.left, area.top);
    auto opposite = device_point(device, area.right, area.bottom);
    device->dc->frameRect({corner.x, corner.y, opposite.x, opposite.y}, colour);
}

void FillRectTMColorDD(DisplayDevice* device, const TMRECT& area, TMCOLOR colour, bool opaque) {
    auto [left, top] = device_point(device, area.left, area.top);
    auto [right, bottom] = device_point(device, area.right, area.bottom);
    if (device->dc) device->dc->fillRect({left, top, right, bottom}, colour, opaque);
    if (!device->bm) return;
    auto& [bits, width, height] = *device->bm;
    for (int y = std::max(top, 0); y < std::min(bottom, height); ++y)
        for (int x = std::max(left, 0); x < std::min(right, width); ++x) {
            auto& pixel = bits[std::size_t(y) * width + x];
            pixel = opaque ? colour : pixel & colour;
        }
}

void FillPolygonTMColor(TMGrafPort& port, std::span<const TMPOINT> corners, TMCOLOR colour,
                        bool opaque) {
    std::vector<RPoint> places;
    for (TMPOINT p : corners) places.emplace_back(p.x, p.y);
    FillPolygonTMColor(port, places, colour, opaque);
}

void FillPolygonTMColor(TMGrafPort& port, std::span<const RPoint> places, TMCOLOR colour,
                        bool opaque) {
    // The edge belongs to an opaque polygon. A blended one would come out darker there.
    auto mode = port.setROP2(opaque ? blending::copy : blending::multiply);
    port.selectPen({.color = colour, .style = opaque ? PEN_SOLID : PEN_NONE});
    port.selectBrush(colour);
    port.polygon(places);
    port.selectBrush({});
    port.setROP2(mode);
}

}  // namespace tirva
