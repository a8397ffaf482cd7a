// Rules for numbers and formulas while they are typed. Positions count characters.
#pragma once
#include <optional>
#include <string>
#include <string_view>

namespace tirva {

// Numbers as the user writes them: sign, digits, one decimal separator, exponent. Thousands may
// stand apart.
std::string without_thousands(std::string number);
bool begins_a_number(const std::string& text);  // more typing could make it one, or it is
// The number that was begun, without loose ends and thousands; none when it has no digit yet.
std::optional<std::string> whole_number(const std::string& text);
std::size_t length_of_number(const std::string& text);  // before its unit; 0 when there is none

inline constexpr int LONGEST_FORMULA = 999;

// Steps the selected digits of a number up (0) or down (1); start and end follow the digits.
void TraitementNombre(std::string& text, int& start, int& end, int direction);

// Whether "*" belongs before the character c that is being typed at pos.
bool _must_insert_multiply_Mac(std::string_view formula, int pos, char32_t c);

}  // namespace tirva
