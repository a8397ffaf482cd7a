// Rounding to pixels, and numbers as text. Numbers in files always have a decimal point.
#pragma once
#include <algorithm>
#include <cmath>
#include <string>
#include <string_view>

namespace tirva {

// Rounded coordinates stay within this distance of 0, so that sums and products by 2 fit an int.
inline constexpr int PIXEL_LIMIT = 1 << 29;

// False when a coordinate is undefined: draw nothing and hit nothing.
template <typename... Coordinates>
bool drawable(Coordinates... v) {
    return !(std::isnan(v) || ...);
}

// floor(v + 0.5): the one way from a coordinate to its pixel.
inline int to_pixel(double v) {
    if (std::isnan(v)) return -PIXEL_LIMIT;
    return int(std::clamp(std::floor(v + 0.5), double(-PIXEL_LIMIT), double(PIXEL_LIMIT)));
}

// Towards zero, for what is counted or cut rather than rounded; 0 for an undefined value.
inline int to_int(double v) {
    return std::isnan(v) ? 0 : int(std::clamp(v, double(-PIXEL_LIMIT), double(PIXEL_LIMIT)));
}

// As printf writes it, with a decimal point in every locale.
std::string number_text(double v, const char* format = "%.15G");

// Reads a number after any blanks. Answers how many bytes it took, 0 when no finite number stands
// there; the value then stays.
std::size_t read_number(std::string_view text, double& value);

}  // namespace tirva
