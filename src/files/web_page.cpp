#include "files/web_page.h"

#include "base/files.h"
#include "base/utf8.h"
#include "files/management.h"
#include "platform/graf_port.h"
#include "platform/languages.h"

#include <algorithm>
#include <array>
#include <cstdio>

namespace tirva {

namespace {

std::string plain_text(std::string_view text) {
    std::string out;
    for (char c : text)
        if (c == '&' || c == '<' || c == '>' || c == '"')
            out += "&#" + std::to_string(int(c)) + ";";
        else
            out += c;
    return out;
}

std::string reference(const std::string& path) {
    std::string out = "./";
    for (char c : file_name(path)) {
        const bool plain = is_digit(c) || (small_letter(c) >= 'a' && small_letter(c) <= 'z');
        char code[4];
        std::snprintf(code, sizeof code, "%%%02X", static_cast<unsigned char>(c));
        out += plain || c == '.' || c == '-' || c == '_' ? std::string(1, c) : code;
    }
    return out;
}

}  // namespace

bool is_web_page(const std::string& name) {
    std::string path = name;
    std::ranges::transform(path, path.begin(), small_letter);
    return path.ends_with(".html") || path.ends_with(".htm");
}

std::string beside_page(const std::string& page, const char* extension) {
    const std::string_view name = file_name(page);
    const std::size_t point = std::min(name.rfind('.'), name.size());
    return page.substr(0, page.size() - name.size() + point) + extension;
}

bool write_web_page(const std::string& path, const TMUniversalBitmap& picture, TMPOINT bars) {
    const auto page = read_file(addApplicationPath("HtmlTemplate.htm"));
    const std::string picture_path = beside_page(path, ".png");
    if (!page) return false;
    const std::string title = plain_text(file_name(beside_page(path, ""))),
                      figure = reference(beside_page(path, ".fig")),
                      width = std::to_string(picture.width()),
                      height = std::to_string(picture.height());
    const std::array texts{title,          title, figure, figure, title, reference(picture_path),
                           language_code()};  // %1 ...
    const std::array sizes{std::to_string(picture.width() + bars.x),
                           std::to_string(picture.height() + bars.y), width, height};  // #1 ...
    std::string out;
    for (std::size_t i = 0; i < page->size(); i++) {
        const char c = (*page)[i];
        const std::size_t place = i + 1 < page->size() ? std::size_t((*page)[i + 1] - '1') : 9;
        if ((c == '%' && place < texts.size()) || (c == '#' && place < sizes.size())) {
            out += c == '%' ? texts[place] : sizes[place];
            i++;
        } else {
            out += c;
        }
    }
    return write_file(path, out);
}

}  // namespace tirva
