#include "files/picture.h"

#include "base/memory.h"
#include "base/numbers.h"
#include "base/screen.h"
#include "editing/redraw.h"
#include "figure/store.h"
#include "platform/figure_view.h"
#include "platform/system.h"
#include "rendering/devices.h"
#include "rendering/drawing_time.h"

#include <algorithm>

namespace tirva {

namespace {

std::shared_ptr<TMUniversalBitmap> cropped(const DisplayDevice& whole, const TMRECT& area) {
    const int width = whole.picture->width(), height = whole.picture->height();
    const TMPOINT from = device_point(&whole, area.left, area.top),
                  to = device_point(&whole, area.right, area.bottom);
    const int left = std::max(from.x, 0), top = std::max(from.y, 0), right = std::min(to.x, width),
              bottom = std::min(to.y, height);
    if (left >= right || top >= bottom) return whole.picture;
    auto part = sys->createBitmap(right - left, bottom - top);
    if (part)
        part->port()->drawImage(*whole.picture, {-left, -top, width - left, height - top}, true);
    return part;
}

}  // namespace

// The whole view is drawn even for a part: arrows and graduations stand by the view's edges.
std::shared_ptr<TMUniversalBitmap> figure_picture(TMFigureView* view,
                                                  const std::optional<TMRECT>& area) {
    const TMRECT size = view ? view->bounds() : TMRECT{};
    if (size.right <= 0 || size.bottom <= 0) return nullptr;
    const DisplayDevice& shown = *view->getStaticDisplayDevice();
    DisplayDevice device;
    device.portRect = shown.portRect;
    device.ratio = shown.ratio;
    device.picture = sys->createBitmap(size.right, size.bottom);
    if (!device.picture) return nullptr;
    device.dc = device.picture->port();
    const current_figure_guard current(view->info());
    const drawing_time time;
    draw_clean_figure(&device);
    if (drawing_time::was_up()) return nullptr;
    device.dc = nullptr;
    return area ? cropped(device, *area) : device.picture;
}

// A header, one directory of fields in the order of their tags, the values too long for a field,
// and the pixels in one strip.
std::string picture_as_tiff(const TMUniversalBitmap& picture) {
    enum : std::uint16_t { SHORT = 3, LONG, RATIONAL };
    struct field {
        std::uint16_t tag, type;
        std::uint32_t count, value;
    };
    constexpr std::uint32_t directory = 8, count = 12, bits = directory + 2 + 12 * count + 4,
                            resolution = bits + 6, strip = resolution + 8;
    const auto width = std::uint32_t(picture.width()), height = std::uint32_t(picture.height());
    // clang-format off
    const field fields[count] = {
        {256, LONG,     1, width},
        {257, LONG,     1, height},
        {258, SHORT,    3, bits},                // of each sample
        {259, SHORT,    1, 1},                   // no compression
        {262, SHORT,    1, 2},                   // red, green, blue
        {273, LONG,     1, strip},
        {277, SHORT,    1, 3},                   // samples of a pixel
        {278, LONG,     1, height},              // rows of the strip
        {279, LONG,     1, 3 * width * height},  // and its bytes
        {282, RATIONAL, 1, resolution},          // across
        {283, RATIONAL, 1, resolution},          // down
        {296, SHORT,    1, 3},                   // per centimetre: lengths keep their size on paper
    };
    // clang-format on
    std::string out = "II";
    auto shorts = [&](std::initializer_list<std::uint16_t> values) {
        for (std::uint16_t value : values) append_little_endian(out, value);
    };
    auto longs = [&](std::initializer_list<std::uint32_t> values) {
        for (std::uint32_t value : values) append_little_endian(out, value);
    };
    shorts({42});
    longs({directory});
    shorts({count});
    for (const field& f : fields) {
        shorts({f.tag, f.type});
        longs({f.count, f.value});
    }
    longs({0});  // no further directory
    shorts({8, 8, 8});
    longs({std::uint32_t(screen.PixelPerCm), 1});

    const std::vector<unsigned char> pixels = picture.pixels();
    out.resize(strip + std::size_t(3) * width * height);
    char* to = &out[strip];
    for (std::size_t row = height; row-- > 0;)
        for (std::size_t x = 0; x < width; ++x)
            to = std::copy_n(&pixels[4 * (row * width + x)], 3, to);
    return out;
}

}  // namespace tirva
