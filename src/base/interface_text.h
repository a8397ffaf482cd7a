// Interface texts that carry placeholders, accelerators or exponent codes.
#pragma once
#include <initializer_list>
#include <string>
#include <string_view>

namespace tirva {

// "%1" to "%9" become the arguments; a placeholder without argument stays.
std::string replaceParam(std::string_view text, std::initializer_list<std::string_view> arguments);

// The bytes 1 to 9 stand for the exponents 2 to 10: "²" and "³", or with a caret as all the others.
std::string replaceExponents(std::string_view text, bool carets = false);

std::string removeAmpersands(std::string_view text);

}  // namespace tirva
