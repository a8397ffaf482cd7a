#include "base/interface_text.h"

#include <algorithm>

namespace tirva {

std::string replaceParam(std::string_view text, std::initializer_list<std::string_view> arguments) {
    std::string out;
    for (std::size_t i = 0; i < text.size(); ++i) {
        const std::size_t place = text[i] == '%' && i + 1 < text.size()
                                      ? std::size_t(text[i + 1] - '1')
                                      : arguments.size();
        if (place < arguments.size() && place < 9) {
            out += arguments.begin()[place];
            ++i;
        } else {
            out += text[i];
        }
    }
    return out;
}

std::string replaceExponents(std::string_view text, bool carets) {
    std::string out;
    for (char c : text) {
        if (c < 1 || c > 9)
            out += c;
        else if (c <= 2 && !carets)
            out += c == 1 ? "²" : "³";
        else
            out += '^' + std::to_string(c + 1);
    }
    return out;
}

std::string removeAmpersands(std::string_view text) {
    std::string out(text);
    std::erase(out, '&');
    return out;
}

}  // namespace tirva
