#include "measures/entry_rules.h"

#include "base/numbers.h"
#include "base/screen.h"
#include "base/utf8.h"
#include "figure/codes.h"
#include "figure/object.h"
#include "figure/state.h"
#include "measures/formulas.h"
#include "measures/state.h"

#include <algorithm>
#include <cmath>

namespace tirva {
namespace {

bool is_letter(char32_t c) {
    return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z');
}

// A caret place beside a separator belongs to the digit before it.
void drop_separators(std::string& text, int& start, int& end) {
    const std::size_t point = std::min(text.find(lang.pt_decimal), text.size());
    for (std::size_t i = point; i-- > 0;) {
        if (text[i] != lang.sep_milliers || i + 1 == text.size() || !is_digit(text[i + 1]))
            continue;
        text.erase(i, 1);
        if (start > int(i)) --start;
        if (end > int(i)) --end;
    }
}

void put_separators(std::string& text, int& start, int& end) {
    std::size_t point = std::min(text.find(lang.pt_decimal), text.size());
    for (int i = int(point) - 3; i > 0 && is_digit(text[i - 1]); i -= 3) {
        text.insert(i, 1, lang.sep_milliers);
        if (start >= i) ++start;
        if (end > i) ++end;
    }
}

std::string unit_of_active_text() {
    const object* active = build.info ? build.info->active_text : nullptr;
    std::size_t unit =
        active ? family_of(active->settings.unite) * 5 + place_in_family(active->settings.unite)
               : calc.unites_abrv.size();
    return unit < calc.unites_abrv.size() && !calc.unites_abrv[unit].empty()
               ? " " + calc.unites_abrv[unit]
               : "";
}

// The number with its decimals; from the sixteenth significant digit on there are zeros.
std::string with_decimals(double value, int decimals) {
    std::string text = number_text(value, ("%." + std::to_string(decimals) + "f").c_str());
    int significant = 0;
    for (char& c : text)
        if (is_digit(c) && (significant || c != '0') && ++significant > 15) c = '0';
    return text;
}

// Decimal exponent of the first digit; 0 below 1.
int posdecnumber(double x) {
    x = std::floor(std::abs(x));
    return x >= 1 ? int(std::floor(std::log10(x))) : 0;
}

}  // namespace

std::string without_thousands(std::string number) {
    std::erase(number, lang.sep_milliers);
    return number;
}

bool begins_a_number(const std::string& typed) {
    std::string text = without_thousands(typed);
    std::size_t at = 0;
    const auto take = [&](char c) { return text[at] == c && ++at; };
    const auto digits = [&] {
        const std::size_t first = at;
        while (is_digit(text[at])) ++at;
        return at - first;
    };
    take('-');
    std::size_t count = digits();
    if (take(lang.pt_decimal)) count += digits();
    if (count && take('E')) {
        if (!take('-')) take('+');
        digits();
    }
    std::ranges::replace(text, lang.pt_decimal, '.');
    double value = 0;
    return at == text.size() && (!count || read_number(text, value));
}

std::optional<std::string> whole_number(const std::string& text) {
    std::string number = without_thousands(text);
    while (!number.empty() && !is_digit(number.back())) number.pop_back();
    if (number.empty() || !begins_a_number(number)) return {};
    if (const std::size_t first = number[0] == '-'; !is_digit(number[first]))
        number.insert(first, "0");
    return number;
}

std::size_t length_of_number(const std::string& text) {
    const std::string signs = std::string("0123456789-+E") + lang.pt_decimal + lang.sep_milliers;
    std::size_t length = std::min(text.find_first_not_of(signs), text.size());
    while (length && !is_digit(text[length - 1]) && text[length - 1] != lang.pt_decimal) --length;
    return whole_number(text.substr(0, length)) ? length : 0;
}

void TraitementNombre(std::string& text, int& start, int& end, int direction) {
    if (text.empty()) text = "0";
    const int length = int(text.size());
    start = std::clamp(start, 0, length);
    end = std::clamp(end, 0, length);
    const std::size_t full = text.size();
    drop_separators(text, start, end);
    const bool grouped = text.size() != full;
    auto at = [&](int i) { return i >= 0 && i < int(text.size()) ? text[i] : '\0'; };
    auto move = [&](int by) { start += by, end += by; };

    if (at(start) == '-') {
        if (end == start) ++end;
        ++start;
    }
    if (start > 0 && at(start) == lang.pt_decimal) --start;
    if (end > 0 && at(end - 1) == lang.pt_decimal) --end;
    double step = 1;
    for (int i = start; i < end - 1; ++i)
        if (is_digit(at(i))) step = step * 10 + 1;
    if (end <= start) {
        if (start == 0 || at(start - 1) == '-') {
            ++end;
        } else {
            --start;
            if (start > 0 && at(start) == lang.pt_decimal) --start;
        }
    }

    int whole = 0, decimals = 0;
    while (is_digit(at(whole)) || at(whole) == '-') ++whole;
    int power = whole - end;
    if (at(whole) == lang.pt_decimal) {
        text[whole] = '.';
        if (power < 0) ++power;
        while (is_digit(at(whole + 1 + decimals))) ++decimals;
    }
    step *= std::pow(10.0, power);

    double before = 0;
    read_number(text, before);
    text = with_decimals(direction ? before - step : before + step, decimals);
    double after = 0;
    read_number(text, after);
    if (after == 0 && text[0] == '-') text.erase(0, 1);
    if (before < 0 && after >= 0) move(-1);
    if (before >= 0 && after < 0) move(1);
    const int lost = posdecnumber(before) - posdecnumber(after);
    if (std::abs(lost) == 1) move(-lost);
    start = std::max(start, 0);
    end = std::max(end, start);

    std::replace(text.begin(), text.end(), '.', lang.pt_decimal);
    if (grouped) put_separators(text, start, end);
    text += unit_of_active_text();
}

bool _must_insert_multiply_Mac(std::string_view formula, int pos, char32_t c) {
    std::size_t end = 0, last = 0;
    for (int i = 0; i < pos && end < formula.size(); ++i) {
        last = end;
        end += _mbclen(formula, end);
    }
    if (pos == 0 || end != last + 1) return false;
    const char p = formula[last];
    const bool exponent = c == 'e' || c == 'E';
    if (is_digit(p) || p == ')') {
        const bool log10 = last >= 4 && formula.substr(last - 3, 4) == "og10";
        return (is_letter(c) || c == '(') && !exponent && !log10;
    }
    if (!is_letter(p) || could_be_math_name(formula, end, char(c))) return false;
    return is_letter(c) || (is_digit(c) && p != 'e' && p != 'E');
}

}  // namespace tirva
