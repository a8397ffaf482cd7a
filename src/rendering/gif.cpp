#include "rendering/gif.h"

#include "base/files.h"
#include "base/memory.h"
#include "rendering/images.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <string_view>

namespace tirva {

namespace {

using colour_map = std::array<std::array<unsigned char, 3>, 256>;  // red, green, blue

struct image_frame {
    int width = 0, height = 0;
    bool interlaced = false;
};

// Reads on past the end as zeros.
struct gif_reader {
    std::string_view rest;

    int byte() {
        if (rest.empty()) return 0;
        int value = static_cast<unsigned char>(rest[0]);
        rest.remove_prefix(1);
        return value;
    }
    int word() {
        int low = byte();
        return low | byte() << 8;
    }
    std::string_view take(std::size_t count) {
        auto taken = rest.substr(0, count);
        rest.remove_prefix(taken.size());
        return taken;
    }
    // Sub-blocks up to the empty one that ends them, joined.
    std::string data() {
        std::string joined;
        while (int count = byte()) joined += take(count);
        return joined;
    }
    void colours(int count, colour_map& map) {
        for (int i = 0; i < count; ++i)
            for (auto& channel : map[i]) channel = static_cast<unsigned char>(byte());
    }
};

// Codes of up to 12 bits, the first in the lowest bits.
struct code_reader {
    const std::string& data;
    std::size_t at = 0;
    std::uint32_t bits = 0;
    int have = 0;

    // -1 when the data has ended.
    int next(int size) {
        for (; have < size && at < data.size(); have += 8)
            bits |= std::uint32_t(static_cast<unsigned char>(data[at++])) << have;
        if (have < size) return -1;
        int code = int(bits & ((1u << size) - 1));
        bits >>= size;
        have -= size;
        return code;
    }
};

// Turns variable-length codes into colour indices, up to the end code, the first damaged one or the
// wanted count.
std::vector<unsigned char> decode(const std::string& data, int root_bits, std::size_t wanted) {
    constexpr int most_codes = 4096;
    struct entry {
        short prefix = -1;
        unsigned char last = 0, first = 0;
    };
    std::vector<unsigned char> out;
    if (root_bits < 1 || root_bits > 8) return out;
    const int clear = 1 << root_bits, end = clear + 1;
    std::array<entry, most_codes> table;
    for (int i = 0; i < clear; ++i)
        table[i] = {-1, static_cast<unsigned char>(i), static_cast<unsigned char>(i)};

    int size = root_bits + 1, next = clear + 2, previous = -1;
    code_reader codes{data};
    while (out.size() < wanted) {
        const int code = codes.next(size);
        if (code == clear) {
            size = root_bits + 1;
            next = clear + 2;
            previous = -1;
            continue;
        }
        if (code < 0 || code == end || code > next || (code == next && previous < 0)) break;
        if (previous >= 0 && next < most_codes) {
            auto first = table[code == next ? previous : code].first;
            table[next] = {short(previous), first, table[previous].first};
            if (++next == 1 << size && size < 12) ++size;
        } else if (code >= next) {
            break;
        }
        // Prefixes are always older codes, so that the chain ends.
        auto start = out.size();
        for (int c = code; c >= 0; c = table[c].prefix) out.push_back(table[c].last);
        std::reverse(out.begin() + std::ptrdiff_t(start), out.end());
        previous = code;
    }
    out.resize(std::min(out.size(), wanted));
    return out;
}

// Rows of an interlaced image come in four passes.
std::vector<int> row_order(const image_frame& frame) {
    constexpr int passes[][2] = {{0, 8}, {4, 8}, {2, 4}, {1, 2}};
    std::vector<int> order;
    if (frame.interlaced)
        for (auto [first, step] : passes)
            for (int y = first; y < frame.height; y += step) order.push_back(y);
    else
        for (int y = 0; y < frame.height; ++y) order.push_back(y);
    return order;
}

packed_bitmap pack(const image_frame& frame, const colour_map& map,
                   const std::vector<unsigned char>& indices) {
    constexpr std::uint32_t resolution = 2835;  // pixels per metre
    std::string data;
    for (std::uint32_t field : {40u, std::uint32_t(frame.width), std::uint32_t(frame.height),
                                8u << 16 | 1, 0u, 0u, resolution, resolution, 0u, 0u})
        append_little_endian(data, field);
    for (auto& c : map) append_little_endian(data, std::uint32_t(c[0] << 16 | c[1] << 8 | c[2]));

    auto pixels = data.size(), row_bytes = std::size_t(bpl(frame.width, 8));
    data.resize(pixels + row_bytes * frame.height);
    auto from = indices.begin();
    for (int y : row_order(frame)) {
        auto count = std::min<std::ptrdiff_t>(frame.width, indices.end() - from);
        std::copy_n(from, count, &data[pixels + row_bytes * (frame.height - 1 - y)]);
        from += count;
    }
    return {{data.begin(), data.end()}, frame.width, frame.height};
}

// The transparent colour's place, -1 for none.
int read_extension(gif_reader& in) {
    constexpr int graphic_control = 249;
    bool control = in.byte() == graphic_control;
    auto data = in.data();
    return control && data.size() >= 4 && data[0] & 1 ? static_cast<unsigned char>(data[3]) : -1;
}

}  // namespace

std::optional<packed_bitmap> LoadGIF(const std::string& path) {
    constexpr std::size_t largest_size = 1 << 28, most_packed = 4096;  // pixels in a code
    constexpr int own_colours = 0x80, interlaced = 0x40;
    auto bytes = read_file(path);
    if (!bytes || !bytes->starts_with("GIF")) return {};
    gif_reader in{*bytes};
    in.take(10);  // signature, version, screen size
    int flags = in.byte();
    in.take(2);
    colour_map map = {};
    if (flags & own_colours) in.colours(2 << (flags & 7), map);

    int transparent = -1, block = in.byte();
    for (; block == '!'; block = in.byte()) transparent = std::max(transparent, read_extension(in));
    if (block != ',') return {};
    if (transparent >= 0)
        transparent = map[transparent][0] | map[transparent][1] << 8 | map[transparent][2] << 16;

    in.take(4);  // place on the screen
    image_frame frame{in.word(), in.word()};
    flags = in.byte();
    frame.interlaced = flags & interlaced;
    if (flags & own_colours) in.colours(2 << (flags & 7), map);
    auto size = std::size_t(frame.width) * std::size_t(frame.height);
    if (size == 0 || size > std::min(largest_size, most_packed * bytes->size())) return {};

    int root_bits = in.byte();
    auto image = pack(frame, map, decode(in.data(), root_bits, size));
    image.transparent = transparent;
    return image;
}

}  // namespace tirva
