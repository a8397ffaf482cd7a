#include "platform/file_question.h"

#include "base/interface_text.h"
#include "base/lists.h"
#include "base/strings.h"
#include "base/utf8.h"
#include "platform/alerts.h"

#include <algorithm>

namespace tirva {

namespace {

// clang-format off
constexpr std::string_view known_extensions[] = {
    "fig", "env", "mac", "men", "plist", "html", "htm",                   // that this program writes
    "8xv", "89a", "92a", "9xa", "v2a", "89x", "92x", "9xx", "v2x",        // or calculators do
    "doc", "docx", "odt", "pdf", "rtf", "txt", "tex", "xml", "zip",       // and other programs
    "xls", "xlsx", "ods", "csv", "ppt", "pptx", "odp", "mp3", "mp4",
    "png", "jpg", "jpeg", "gif", "bmp", "svg", "tif", "tiff", "webp", "eps"};
// clang-format on

}  // namespace

std::string_view extension_of(std::string_view path) {
    const std::string_view end = path.substr(path.rfind('.') + 1);  // all of it without a point
    const auto is_end = [&](std::string_view extension) {
        return end.size() < path.size() && std::ranges::equal(end, extension, {}, small_letter);
    };
    return std::ranges::any_of(known_extensions, is_end) ? end : "";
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

bool can_have_name(const std::string& path, const std::vector<file_kind>& kinds, int kind) {
    if (kinds.empty() || kind_of_file(path, kinds, kind) == kind) return true;
    ShowMessage(replaceParam(foreign_extension_str, {extension_of(path)}));
    return false;
}

}  // namespace tirva
