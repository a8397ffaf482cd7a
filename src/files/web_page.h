// A figure on a web page of its own.
#pragma once
#include "platform/fwd.h"

#include <string>

namespace tirva {

// The figure and its picture lie beside the page, under its name.
std::string beside_page(const std::string& page, const char* extension);

// Writes the page for a figure that has this picture.
[[nodiscard]] bool write_web_page(const std::string& path, const TMUniversalBitmap& picture);

}  // namespace tirva
