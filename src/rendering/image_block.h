// Images inside figure files: a small header and zlib-compressed rows, written as base64 text.
#pragma once
#include "platform/fwd.h"

#include <memory>
#include <string>
#include <string_view>

namespace tirva {

inline constexpr int LARGEST_IMAGE_SIDE = 32767;  // pixels

// The bytes of a block; empty when it fails.
std::string compress_bitmap(const TMUniversalBitmap& image);
std::string encode64(std::string_view bytes);  // in lines of 76 characters, "*" at the end

// The image stored under a name in the images section of a file; null when there is none or its
// block is damaged.
std::shared_ptr<TMUniversalBitmap> load_included_bitmap(std::string_view section,
                                                        std::string_view name);

}  // namespace tirva
