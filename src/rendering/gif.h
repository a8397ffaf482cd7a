// Reads the first image of a GIF file. Only tests call it: the system decodes the images of
// figures. It is kept for a system that can't.
#pragma once
#include <optional>
#include <string>
#include <vector>

namespace tirva {

struct packed_bitmap {
    // Header of 40 bytes, 256 colours of 4 bytes (blue, green, red, 0), then the rows: one colour
    // index for each pixel, bottom row first, each row a multiple of 4 bytes.
    std::vector<unsigned char> data;
    int width = 0, height = 0;
    int transparent = -1;  // 0x00BBGGRR; -1 for none
};

std::optional<packed_bitmap> LoadGIF(const std::string& path);

}  // namespace tirva
