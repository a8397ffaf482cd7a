// Images: loading and writing them, and drawing them on quadrilaterals and along segments.
#pragma once
#include "base/types.h"
#include "figure/fwd.h"
#include "figure/image.h"
#include "platform/fwd.h"

#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace tirva {

// The record of an image that an object or the background is to show. Replace the whole record to
// replace an image: the undo copy may share it.
std::shared_ptr<bitmap_info> create_bitmap_info(std::shared_ptr<TMUniversalBitmap> image,
                                                std::string name);
void free_bitmap_buffers(bitmap_info* image);  // forgets how it was last drawn

// Red, green, blue, 255; bottom row first. What is transparent comes out white.
std::vector<unsigned char> opaque_pixels(const TMUniversalBitmap& image);

// Null when it isn't an image.
std::shared_ptr<TMUniversalBitmap> load_image_file(const std::string& path);
// As BMP.
[[nodiscard]] bool RecordBitmapToFile(const TMUniversalBitmap& image, const std::string& path);

// The built-in pictures of calculator screens.
inline constexpr std::string_view TI_92_STR = "TI-92 Screen", TI_89_STR = "TI-89 Screen",
                                  TI_83_STR = "TI-83 Screen";
bool TI_screens(std::string_view name);  // the name is one of them
std::shared_ptr<TMUniversalBitmap> load_TI_bitmap_by_name(std::string_view name);
// 0 to 2, in this order.
std::shared_ptr<TMUniversalBitmap> load_TI_bitmap_by_idx(int index, std::string& name);

// Bytes of an image's row, a whole number of 32-bit words.
constexpr int bpl(int width, int bits_per_pixel) {
    return (width * bits_per_pixel + 31) / 32 * 4;
}

// A polygon's image, warped onto its four corners in device pixels. The image's lower left corner
// goes to the first one, its lower right corner to the second. White is transparent.
void DrawTM4PolygonBitmap(DisplayDevice* device, object* polygon, const TMPOINT corners[4]);

// A segment's or vector's image, laid along it and centred across it.
void DrawTMSegmentBitmap(DisplayDevice* device, object* segment);

void FreeAllBitmapBuffers();  // warped images of the current figure are made anew

}  // namespace tirva
