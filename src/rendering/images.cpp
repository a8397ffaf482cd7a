#include "rendering/images.h"

#include "base/files.h"
#include "base/lists.h"
#include "base/memory.h"
#include "base/numbers.h"
#include "base/vectors.h"
#include "figure/codes.h"
#include "figure/geometry.h"
#include "figure/object.h"
#include "figure/state.h"
#include "platform/system.h"
#include "rendering/devices.h"
#include "rendering/layers_state.h"
#include "rendering/warp.h"

#include <algorithm>
#include <filesystem>

namespace tirva {

namespace {

constexpr std::string_view screens[] = {TI_92_STR, TI_89_STR, TI_83_STR};

bool same_corners(const std::array<TMPOINT, 4>& a, const std::array<TMPOINT, 4>& b) {
    return std::ranges::equal(a, b, [](TMPOINT p, TMPOINT q) { return p.x == q.x && p.y == q.y; });
}

// What the box shows of the image laid into the corners, in device pixels. A moving image is made
// anew for every step: quickly. At rest the good one is kept.
std::shared_ptr<TMUniversalBitmap> warped_image(bitmap_info& image,
                                                const std::array<TMPOINT, 4>& onto,
                                                const TMRECT& box, double density, bool moves) {
    auto scaled = [=](int v) { return to_pixel(v * density); };
    TMRECT fine{scaled(box.left), scaled(box.top), scaled(box.right), scaled(box.bottom)};
    if (const auto& kept = image.warped; !moves && kept && same_corners(image.warped_onto, onto) &&
                                         kept->width() == fine.right - fine.left &&
                                         kept->height() == fine.bottom - fine.top)
        return kept;
    if (image.rows->pixels.empty())
        *image.rows = {image.width, image.height, opaque_pixels(*image.image)};
    if (image.rows->pixels.empty()) return nullptr;
    auto places = onto;
    for (auto& [x, y] : places) x = scaled(x), y = scaled(y);
    auto rows = warp(*image.rows, places, fine, !moves);
    auto warped = sys->imageFromPixels(rows.width, rows.height, rows.pixels);
    if (!warped) return nullptr;
    image.warped = moves ? nullptr : warped;
    image.warped_onto = onto;
    return warped;
}

}  // namespace

std::shared_ptr<bitmap_info> create_bitmap_info(std::shared_ptr<TMUniversalBitmap> image,
                                                std::string name) {
    if (!image) return nullptr;
    auto record = std::make_shared<bitmap_info>();
    record->width = image->width();
    record->height = image->height();
    record->image = std::move(image);
    record->name = std::move(name);
    return record;
}

void free_bitmap_buffers(bitmap_info* image) {
    if (image) image->warped.reset();
}

std::vector<unsigned char> opaque_pixels(const TMUniversalBitmap& image) {
    auto pixels = image.pixels();
    for (std::size_t i = 0; i + 3 < pixels.size(); i += 4) {
        int alpha = pixels[i + 3];
        if (alpha == 255) continue;
        for (std::size_t channel = i; channel < i + 3; ++channel)
            pixels[channel] =
                static_cast<unsigned char>(255 + (pixels[channel] - 255) * alpha / 255);
        pixels[i + 3] = 255;
    }
    return pixels;
}

std::shared_ptr<TMUniversalBitmap> load_image_file(const std::string& path) {
    constexpr std::uintmax_t LARGEST_FILE = 1 << 28;
    std::error_code no_file;  // nor is a device or a pipe, whose end may never come
    if (std::filesystem::file_size(path, no_file) > LARGEST_FILE) return nullptr;
    auto bytes = read_file(path);
    return bytes ? sys->decodeImage(*bytes) : nullptr;
}

bool RecordBitmapToFile(const TMUniversalBitmap& image, const std::string& path) {
    constexpr std::uint32_t header_size = 14 + 40;
    auto pixels = opaque_pixels(image);
    if (pixels.empty()) return false;
    for (std::size_t i = 0; i < pixels.size(); i += 4) std::swap(pixels[i], pixels[i + 2]);

    std::string file = "BM";
    auto size = std::uint32_t(pixels.size());
    for (std::uint32_t field :
         {header_size + size, 0u, header_size, 40u, std::uint32_t(image.width()),
          std::uint32_t(image.height()), 32u << 16 | 1, 0u, size, 0u, 0u, 0u, 0u})
        append_little_endian(file, field);
    file.append(pixels.begin(), pixels.end());
    return write_file(path, file);
}

bool TI_screens(std::string_view name) {
    return contains(screens, name);
}

std::shared_ptr<TMUniversalBitmap> load_TI_bitmap_by_name(std::string_view name) {
    return TI_screens(name)
               ? load_image_file(addApplicationPath("screens/" + std::string(name) + ".png"))
               : nullptr;
}

std::shared_ptr<TMUniversalBitmap> load_TI_bitmap_by_idx(int index, std::string& name) {
    if (index < 0 || index > 2) return nullptr;
    name = screens[index];
    return load_TI_bitmap_by_name(name);
}

void DrawTM4PolygonBitmap(DisplayDevice* device, object* polygon, const TMPOINT corners[4]) {
    auto* image = polygon->image.get();
    if (!device->dc || !image || !image->image) return;
    std::array<TMPOINT, 4> onto{corners[0], corners[1], corners[2], corners[3]};
    auto [left, right] = std::ranges::minmax(onto, {}, &TMPOINT::x);
    auto [top, bottom] = std::ranges::minmax(onto, {}, &TMPOINT::y);
    TMRECT box{std::max(left.x, 0), std::max(top.y, 0), std::min(right.x, device->dc->getWidth()),
               std::min(bottom.y, device->dc->getHeight())};
    if (box.left >= box.right || box.top >= box.bottom) return;

    bool moves = build.liste_deplace && polygon->flags & FLAG_MOVING;
    auto warped = warped_image(*image, onto, box, moves ? 1 : device->dc->getDensity(), moves);
    if (!warped) return;
    device->dc->drawImage(*warped, box, polygon->settings.opaque);
    layers.offscreenhaschanged = true;
}

void DrawTMSegmentBitmap(DisplayDevice* device, object* segment) {
    auto* image = segment->image.get();
    if (!device->dc || !image || !image->image || image->width <= 0) return;
    auto end = [&](int i) {
        auto& place = value_of(segment, i);
        auto& area = device->portRect;
        return device->ratio * RPoint{place.h - area.left, place.v - area.top};
    };
    RPoint a = end(0), b = end(1), d = b - a;
    if (!(norm1(d) > 0)) return;
    RPoint up = double(image->height) / image->width / 2 * -perpendicular(d);
    RPoint corners[] = {a + up, b + up, a - up};
    device->dc->drawImage(*image->image, corners, segment->settings.opaque);
    layers.offscreenhaschanged = true;
}

void FreeAllBitmapBuffers() {
    for (object* o = build.info ? build.info->first : nullptr; o; o = o->next)
        if (o->image) free_bitmap_buffers(o->image.get());
}

}  // namespace tirva
