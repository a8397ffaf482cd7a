#include "base/numbers.h"

#include <charconv>
#include <cstdio>

namespace tirva {

std::string number_text(double v, const char* format) {
    char text[512];  // the largest number with the most decimals of a figure's numbers, 127
    const int length = std::snprintf(text, sizeof text, format, v);
    std::string out(text, std::min(std::size_t(length), sizeof text - 1));
    std::replace(out.begin(), out.end(), ',', '.');  // a host may have adopted the user's locale
    return out;
}

std::size_t read_number(std::string_view text, double& value) {
    std::size_t at = std::min(text.find_first_not_of(" \t\r\n"), text.size());
    if (at + 1 < text.size() && text[at] == '+' && text[at + 1] != '-') ++at;
    double v;
    auto [end, error] = std::from_chars(text.data() + at, text.data() + text.size(), v);
    if (error != std::errc() || !std::isfinite(v)) return 0;
    value = v;
    return std::size_t(end - text.data());
}

}  // namespace tirva
