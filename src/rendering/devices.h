// The life of display devices, and the drawing calls that take figure coordinates.
// Freeing a device frees its port, picture, bitmap and font.
#pragma once
#include "base/types.h"
#include "figure/device.h"
#include "figure/fwd.h"
#include "platform/fwd.h"

#include <memory>
#include <span>

namespace tirva {

// A device without a port. Set its portRect and ratio, then give it one.
std::unique_ptr<DisplayDevice> NewDisplayDevice();

// Gives a device that has no port a white picture as large as what it shows, and a port on it.
// False when it had one already, or when there is none to be had.
bool AddHDC2DisplayDevice(DisplayDevice* device, double density = 1);

// A pixel bitmap makes a device draw with the exact rasterisers. Only tests call these.
std::unique_ptr<TMBitmap> CreateTMColorBitmap(int width, int height);  // black
void SelectTMBitmapInDD(DisplayDevice* device, std::unique_ptr<TMBitmap> bitmap);

// The device pixel a figure point lands on. Undefined and infinite places land far outside.
TMPOINT device_point(const DisplayDevice* device, double x, double y);

void PaintBitmapDD(DisplayDevice* device, TMCOLOR colour);  // the whole picture
void EraseBitmapDD(DisplayDevice* device);                  // in white
// Through the view it belongs to.
void CopyBitmapDD(DisplayDevice* destination, DisplayDevice* source);
void DrawBitmapDD(DisplayDevice* device, double x, double y, const TMUniversalBitmap& image,
                  double scale, bool opaque);  // centred on the point

void FrameRectTMColorDD(DisplayDevice* device, const TMRECT& area, TMCOLOR colour);
void FillRectTMColorDD(DisplayDevice* device, const TMRECT& area, TMCOLOR colour, bool opaque);
inline void FillRectxyTMColorDD(DisplayDevice* device, int left, int top, int right, int bottom,
                                TMCOLOR colour, bool opaque) {
    FillRectTMColorDD(device, {left, top, right, bottom}, colour, opaque);
}

// Places in device pixels, as device_point answers them. Not opaque: multiplied with the picture.
void FillPolygonTMColor(TMGrafPort& port, std::span<const TMPOINT> corners, TMCOLOR colour,
                        bool opaque);
void FillPolygonTMColor(TMGrafPort& port, std::span<const RPoint> corners, TMCOLOR colour,
                        bool opaque);

}  // namespace tirva
