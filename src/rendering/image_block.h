// Images inside figure files: a small header and zlib-compressed rows, written as base64 text.
#pragma once
#include "platform/fwd.h"

#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>

namespace tirva {

inline constexpr int LARGEST_IMAGE_SIDE = 32767;  // pixels

// The bytes of a block; empty when it fails.
std::string compress_bitmap(const TMUniversalBitmap& image);
std::string encode64(std::string_view bytes);  // in lines of 76 characters, "*" at the end

// The images section of a file, whose text must outlive it.
class image_section {
public:
    explicit image_section(std::string_view section);
    bool empty() const { return text.empty(); }
    std::string_view block(std::string_view name) const;

private:
    std::string_view text;
    std::unordered_map<std::string_view, std::string_view> lines;  // with the text from there on
};

// The image stored under a name; null when there is none or its block is damaged.
std::shared_ptr<TMUniversalBitmap> load_included_bitmap(const image_section& section,
                                                        std::string_view name);

}  // namespace tirva
