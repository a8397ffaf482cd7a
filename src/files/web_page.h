// A figure on a web page of its own.
#pragma once
#include "base/types.h"
#include "platform/fwd.h"

#include <string>

namespace tirva {

bool is_web_page(const std::string& path);  // by its name

// The figure and its picture lie beside the page, under its name.
std::string beside_page(const std::string& page, const char* extension);

// Writes the page for a figure that has this picture. Its element is larger by the room of the
// bars.
[[nodiscard]] bool write_web_page(const std::string& path, const TMUniversalBitmap& picture,
                                  TMPOINT bars);

}  // namespace tirva
