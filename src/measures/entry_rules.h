// Rules for numbers and formulas while they are typed. Positions count characters.
#pragma once
#include <string>
#include <string_view>

namespace tirva {

// Steps the selected digits of a number up (0) or down (1); start and end follow the digits.
void TraitementNombre(std::string& text, int& start, int& end, int direction);

// Whether "*" belongs before the character c that is being typed at pos.
bool _must_insert_multiply_Mac(std::string_view formula, int pos, char32_t c);

}  // namespace tirva
