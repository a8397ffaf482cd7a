#include "rendering/image_block.h"

#include "base/memory.h"
#include "figure/reading.h"
#include "platform/system.h"
#include "rendering/images.h"

#include <zlib.h>
#include <algorithm>
#include <cstdint>

namespace tirva {

namespace {

constexpr std::string_view cvt = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";
constexpr char bm_stopchar = '*';
constexpr std::size_t line_length = 76;

// Before the compressed rows: type, width, height, room for each row in bytes (32 bits each),
// planes and bits per pixel (16 bits each). Four zero bytes follow the rows.
constexpr std::size_t header_size = 20, trailer_size = 4;

// Room for a row: 32 bits for each pixel, and a multiple of four pixels.
constexpr std::uint64_t padded_row(std::uint64_t width) {
    return (width + 3) / 4 * 16;
}

// Takes no notice of line ends. Stops at the padding.
std::string decode64(std::string_view text) {
    std::string bytes;
    std::uint32_t bits = 0;
    int count = 0;
    for (char c : text) {
        if (c == '\r' || c == '\n') continue;
        if (c == '=') break;
        auto value = cvt.find(c);
        bits = bits << 6 | (value == cvt.npos ? 0 : std::uint32_t(value));
        if (++count % 4 != 1) bytes += char(bits >> (6 - 2 * ((count - 1) % 4)));
    }
    return bytes;
}

// From rows of blue, green, red and maybe a fourth byte to red, green, blue, 255.
std::vector<unsigned char> to_pixels(const std::string& rows, int width, int height,
                                     int bytes_per_pixel) {
    std::vector<unsigned char> pixels(std::size_t(width) * height * 4, 255);
    auto* out = pixels.data();
    for (int y = 0; y < height; ++y) {
        auto* p = rows.data() + std::size_t(y) * bpl(width, 8 * bytes_per_pixel);
        for (int x = 0; x < width; ++x, p += bytes_per_pixel, out += 4)
            std::reverse_copy(p, p + 3, out);
    }
    return pixels;
}

std::shared_ptr<TMUniversalBitmap> uncompress_bitmap(const std::string& block) {
    constexpr std::uint32_t largest_side = LARGEST_IMAGE_SIDE;
    constexpr std::uint64_t largest_size = 1 << 28, most_packed = 1100;
    if (block.size() <= header_size + trailer_size) return nullptr;
    auto field = [&](int place) { return little_endian<std::uint32_t>(&block[place]); };
    auto width = field(4), height = field(8), row_bytes = field(12);
    int bits = little_endian<std::uint16_t>(&block[18]);
    if (width == 0 || width > largest_side || height == 0 || height > largest_side) return nullptr;
    if (bits != 24 && bits != 32) return nullptr;
    auto size = std::uint64_t(row_bytes) * height;
    if (row_bytes < std::uint32_t(bpl(int(width), bits)) || size > largest_size) return nullptr;
    // No stream holds more than that: a few damaged bytes would cost the memory of a huge image.
    if (size > most_packed * (block.size() - header_size - trailer_size)) return nullptr;
    // A file may state rows that are far longer than their pixels.
    reading.allowance.pixels -=
        std::int64_t(std::max<std::uint64_t>(width, row_bytes / 16) * height);
    if (reading.allowance.pixels < 0) return nullptr;

    // What a damaged stream doesn't give stays black: the image keeps its size.
    std::string rows(size, '\0');
    uLongf length = size;
    uncompress(reinterpret_cast<Bytef*>(rows.data()), &length,
               reinterpret_cast<const Bytef*>(&block[header_size]),
               uLong(block.size() - header_size - trailer_size));
    return sys->imageFromPixels(int(width), int(height),
                                to_pixels(rows, int(width), int(height), bits / 8));
}

constexpr std::string_view line_ends = "\r\n";

// The text after the line that begins the rest, up to the stop character; empty without one.
std::string_view block_after_line(std::string_view rest) {
    auto start =
        rest.find_first_not_of(line_ends, std::min(rest.find_first_of(line_ends), rest.size()));
    if (start == rest.npos) return {};
    auto end = rest.find(bm_stopchar, start);
    return end == rest.npos ? std::string_view() : rest.substr(start, end - start);
}

}  // namespace

std::string compress_bitmap(const TMUniversalBitmap& image) {
    auto pixels = opaque_pixels(image);
    auto width = std::uint32_t(image.width()), height = std::uint32_t(image.height());
    if (pixels.empty()) return {};
    for (std::size_t i = 0; i < pixels.size(); i += 4) std::swap(pixels[i], pixels[i + 2]);
    auto row_bytes = std::uint32_t(padded_row(width));
    pixels.resize(std::size_t(row_bytes) * height);

    std::string block;
    for (std::uint32_t field : {0u, width, height, row_bytes, 32u << 16 | 1})
        append_little_endian(block, field);
    uLongf length = compressBound(pixels.size());
    block.resize(header_size + length);
    if (compress(reinterpret_cast<Bytef*>(&block[header_size]), &length, pixels.data(),
                 pixels.size()) != Z_OK)
        return {};
    block.resize(header_size + length);
    return block.append(trailer_size, '\0');
}

std::string encode64(std::string_view bytes) {
    std::string text;
    std::size_t count = 0;
    auto put = [&](char c) {
        if (count && count % line_length == 0) text += "\r\n";
        text += c;
        ++count;
    };
    for (std::size_t i = 0; i < bytes.size(); i += 3) {
        auto group = bytes.substr(i, 3);
        std::uint32_t bits = 0;
        for (std::size_t k = 0; k < 3; ++k)
            bits = bits << 8 | (k < group.size() ? static_cast<unsigned char>(group[k]) : 0);
        for (std::size_t k = 0; k < 4; ++k)
            put(k > group.size() ? '=' : cvt[bits >> (18 - 6 * k) & 63]);
    }
    return text + bm_stopchar;
}

image_section::image_section(std::string_view section) : text(section) {
    // Lines with a name alternate with blocks.
    for (auto rest = section;;) {
        rest.remove_prefix(std::min(rest.find_first_not_of(line_ends), rest.size()));
        if (rest.empty()) break;
        auto line = rest.substr(0, rest.find_first_of(line_ends));
        lines.try_emplace(line, rest);
        bool heading = line.find(bm_stopchar) != line.npos;
        auto end = heading ? line.size() - 1 : rest.find(bm_stopchar);
        if (end == rest.npos) break;
        rest.remove_prefix(end + 1);
    }
}

std::string_view image_section::block(std::string_view name) const {
    if (auto found = lines.find(name); found != lines.end()) return block_after_line(found->second);
    // Some old files have more than the name on its line. Thousands of such names would take hours.
    constexpr std::size_t searched_for_a_pixel = 25;
    reading.allowance.pixels -= std::int64_t(text.size() / searched_for_a_pixel);
    auto place = reading.allowance.pixels < 0 ? text.npos : text.find(name);
    return place == text.npos ? std::string_view() : block_after_line(text.substr(place));
}

std::shared_ptr<TMUniversalBitmap> load_included_bitmap(const image_section& section,
                                                        std::string_view name) {
    if (name.empty()) return nullptr;
    return uncompress_bitmap(decode64(section.block(name)));
}

}  // namespace tirva
