#include "platform/file_question.h"

#include "base/lists.h"
#include "base/utf8.h"

#include <algorithm>

namespace tirva {

std::string_view extension_of(std::string_view path) {
    constexpr std::size_t longest = 5;
    const std::size_t point = path.rfind('.');
    if (point == std::string_view::npos) return {};
    const std::string_view end = path.substr(point + 1);
    auto letter = [](char c) { return small_letter(c) >= 'a' && small_letter(c) <= 'z'; };
    const bool plain = std::ranges::all_of(end, [&](char c) { return letter(c) || is_digit(c); });
    return plain && end.size() <= longest && std::ranges::any_of(end, letter) ? end : "";
}

int kind_of_file(std::string_view path, const std::vector<file_kind>& kinds, int preferred) {
    std::string extension(extension_of(path));
    for (char& c : extension) c = small_letter(c);  // old systems wrote capitals
    auto fits = [&](const file_kind& kind) {
        return kind.extensions.empty() || contains(kind.extensions, extension);
    };
    if (std::size_t(preferred) < kinds.size() && fits(kinds[std::size_t(preferred)]))
        return preferred;
    const auto found = std::ranges::find_if(kinds, fits);
    return found == kinds.end() ? -1 : int(found - kinds.begin());
}

std::string with_extension(const std::string& path, const std::vector<file_kind>& kinds, int kind) {
    if (!extension_of(path).empty() || std::size_t(kind) >= kinds.size()) return path;
    const auto& extensions = kinds[std::size_t(kind)].extensions;
    return extensions.empty() ? path : path + (path.ends_with('.') ? "" : ".") + extensions[0];
}

}  // namespace tirva
