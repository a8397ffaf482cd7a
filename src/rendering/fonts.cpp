#include "rendering/fonts.h"

#include "base/numbers.h"
#include "base/screen.h"
#include "base/utf8.h"
#include "figure/object.h"
#include "platform/system.h"
#include "rendering/devices.h"
#include "rendering/layers_state.h"

namespace tirva {

namespace {

const font_entry default_font{"Lucida Grande", 12};

// Bytes at the start of a text that take up at least this width.
std::size_t bytes_within(const DisplayDevice* device, std::string_view text, int width) {
    std::size_t n = 0;
    while (n < text.size() && StringWidthDD(device, text.substr(0, n)) < width)
        n += my_mbclen(text.substr(n));
    return n;
}

}  // namespace

std::uint32_t addMacFont(const std::string& name, int size) {
    const std::uint32_t first = GetFontIndex(name);
    for (std::uint32_t i = first; i && i <= fonts.MacFonts.size(); ++i)
        if (const font_entry& f = fonts.MacFonts[i - 1]; f.name == name && f.size == size) return i;
    fonts.MacFonts.push_back({name, size});
    const auto place = static_cast<std::uint32_t>(fonts.MacFonts.size());
    fonts.first_places.try_emplace(name, place);
    return place;
}

std::uint32_t GetFontIndex(std::string_view name) {
    const auto found = fonts.first_places.find(name);
    return found == fonts.first_places.end() ? 0 : found->second;
}

std::uint32_t GetLocalFontIndex(const std::string& name, int size) {
    const std::uint32_t place = GetFontIndex(name);
    return place || name.empty() ? place : addMacFont(name, size);
}

const font_entry& indexToMacFont(std::uint32_t font) {
    return font && font <= fonts.MacFonts.size() ? fonts.MacFonts[font - 1] : default_font;
}

std::string tmGetFontName(std::uint32_t font) {
    return font <= fonts.MacFonts.size() ? indexToMacFont(font).name : std::string();
}

bool EqualCarInfo(const car_info& a, const car_info& b) {
    return a.size == b.size && (tmGetFontName(a.font) == tmGetFontName(b.font) ||
                                (a.face == b.face && a.font == b.font));
}

int PointSize2Device(int size) {
    int height = to_int(size * std::floor(screen.screen_resolution) / 96 + 0.5);
    return height ? -height : size;
}

int Device2PointSize(int height) {
    return to_int(std::abs(double(height)) * 96 / std::floor(screen.screen_resolution) + 0.5);
}

void SelectFontDD(DisplayDevice* device, const car_info& style) {
    device->ft = sys->createFont(style);
    device->fi = {};
    if (!device->ft) return;
    auto& fi = device->fi;
    fi.ascent = device->ft->ascent();
    fi.descent = device->ft->descent();
    fi.highline = fi.ascent + fi.descent;
}

int StringWidthDD(const DisplayDevice* device, std::string_view text) {
    return device && device->ft ? device->ft->stringWidth(text) : 0;
}

void DrawStringTMColorDD(DisplayDevice* device, double x, double y, std::string_view text,
                         TMCOLOR colour) {
    if (layers.no_textout || text.empty() || !device->dc) return;
    layers.offscreenhaschanged = true;
    auto& port = *device->dc;
    port.selectFont(device->ft);
    auto [left, baseline] = device_point(device, x, y);
    if (!layers.clip_string_hori)
        return port.drawString(left, baseline, text, colour, device->ratio);

    auto skipped = bytes_within(device, text, layers.x1clip);
    x += StringWidthDD(device, text.substr(0, skipped));
    int right = device_point(device, x + layers.x2clip, y).x;
    left = device_point(device, x, y).x;
    port.save();
    port.clip({left, 0, right, port.getHeight()});
    port.drawString(left, baseline, text.substr(skipped), colour, device->ratio);
    port.restore();
}

}  // namespace tirva
