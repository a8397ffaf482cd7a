#include "measures/units.h"

#include "base/numbers.h"
#include "base/screen.h"
#include "base/strings.h"
#include "base/utf8.h"
#include "conics/state.h"
#include "figure/codes.h"
#include "figure/object.h"
#include "figure/object_type.h"
#include "figure/registry.h"
#include "figure/state.h"
#include "figure/unit_factors.h"
#include "measures/formulas.h"
#include "measures/state.h"
#include "texts/active_text.h"

#include <algorithm>
#include <charconv>
#include <numbers>

namespace tirva {

namespace {

constexpr double LARGE = 1e10;  // from here on with an exponent

// The fewest decimals that show a value whole. Angles turned into radians would never end.
int decimals_of(double value, bool angle) {
    int count = 0;
    value = std::abs(value);
    if (value >= LARGE) value /= std::pow(10, std::floor(std::log10(value)));
    for (double scaled = value; count < MOST_DECIMALS && std::abs(scaled - std::round(scaled)) >
                                                             (angle ? 1e-6 : 1e-13) * scaled;
         scaled *= 10)
        ++count;
    return count;
}

// Which way a value is rounded that lies halfway must not depend on its last bits: they are others
// once the figure was saved and opened.
double without_last_bits(double value, int decimals) {
    const double scale = 2 * std::pow(10, decimals), halves = value * scale,
                 nearest = std::round(halves);
    const bool near = std::abs(halves - nearest) < 1e-12 * std::max(1., std::abs(halves));
    return near && std::abs(halves) < 1e9 ? nearest / scale : value;
}

void strip_leading_zeros(std::string& text) {
    const std::size_t first = text[0] == '-';
    while (first + 1 < text.size() && text[first] == '0' && is_digit(text[first + 1]))
        text.erase(first, 1);
}

}  // namespace

int decimals(const object* number) {
    return std::min(number->settings.nbre_decimales & 127, MOST_DECIMALS);
}

double distance_in(const object* number) {
    const double value = number->values[0].info.rayon;
    switch (family_of(number->settings.unite)) {
        case UNIT_NONE:
        case UNIT_ANGLE:
            return value * screen.PixelPerCm;
        case UNIT_AREA:
            return value / screen.PixelPerCm;
        default:
            return value;
    }
}

void convert_number(object* number, unsigned char unit) {
    if (number->type->number != TYPE_NUMBER || number->values.empty()) return;
    const unsigned char former_unit = number->settings.unite;
    const double former = convert_ratio(number);
    double value = number->values[0].info.rayon;
    const bool same_family = family_of(number->settings.unite) == family_of(unit);
    number->settings.unite = unit;
    if (!same_family) value *= convert_ratio(number) / former;
    if (!number->exe_form.empty()) {
        keep_digits(number, former_unit);
        if (double result; rpparse(number, result)) value = result;
    }
    number->display_flags |= DISPLAY_KEEPS_VALUE;
    if (number->math_info.typeunite() && family_of(unit) == UNIT_ANGLE && place_in_family(unit) < 3)
        number->math_info.typeunite(polar_units[place_in_family(unit)]);  // or it would come back
    if (number->construction == &classe_nombre) {  // files keep its digits alone
        unsigned char& decimals = number->settings.nbre_decimales;
        const int whole = decimals_of(value / convert_ratio(number), family_of(unit) == UNIT_ANGLE);
        decimals = (decimals & 128) | (same_family ? whole : std::max(whole, decimals & 127));
    }
    if (number->flags & FLAG_UNDEFINED || number->display_flags & DISPLAY_UNDEFINED) return;
    copy_val_str_calcul(value, number,
                        number->values[0].infini_inexist_indetermine & VAL_DIRECTION);
}

std::string value_text(double value, int decimals) {
    char text[400];
    value = without_last_bits(value, decimals);
    const bool large = std::abs(value) >= LARGE;
    auto [end, error] =
        std::to_chars(text, text + sizeof text, value,
                      large ? std::chars_format::scientific : std::chars_format::fixed, decimals);
    char* begin = text;
    if (*begin == '-' && std::all_of(begin + 1, end, [](char c) { return c == '0' || c == '.'; }))
        ++begin;
    std::replace(begin, end, '.', lang.pt_decimal);
    std::replace(begin, end, 'e', 'E');
    return {begin, end};
}

void copy_val_str_calcul(double value, object* number, bool infinite) {
    number->values[0].info.rayon = value;
    if (build.lieu_en_cours || !number->text()) return;
    if (infinite || std::isinf(value))
        format_number(number, value < 0 ? "-I" : "I");
    else if (std::isnan(value))
        format_number(number, "N");
    else
        format_number(number, value_text(value / convert_ratio(number), decimals(number)));
}

std::string with_thousands(const std::string& text) {
    const int first = text[0] == '-',
              point = int(std::min(text.find(lang.pt_decimal), text.size()));
    std::string out;
    for (int i = 0; i < int(text.size()); ++i) {
        if (i > first && i < point && (point - i) % 3 == 0) out += lang.sep_milliers;
        out += text[i];
    }
    return out;
}

void format_number(object* obj, std::string text) {
    TErec* te = obj->text();
    if (!te) return;
    if (text.empty()) text = "0";
    strip_leading_zeros(text);
    const std::string unit = calc.unites_abrv[std::min<std::size_t>(
        family_of(obj->settings.unite) * 5 + place_in_family(obj->settings.unite),
        calc.unites_abrv.size() - 1)];
    const std::string after = unit.empty() ? "" : " " + unit;
    auto upper = [](char c) { return char(std::toupper(static_cast<unsigned char>(c))); };
    std::transform(text.begin(), text.end(), text.begin(), upper);
    if (text[0] == 'N' || text[0] == '>' || text.starts_with("-N"))
        te->text = NonExistentstr;
    else if (text.find('I') != std::string::npos)
        te->text = (text[0] == '-' ? "-" : "") + std::string(infinitestr);
    else if (text.find('E') != std::string::npos)
        te->text = text + after;
    else
        te->text = with_thousands(text) + after;
    te->sel_start = te->sel_end = std::max(0, int(te->text.size()) - int(after.size()));
    FormatNameRect(obj);  // which costs nothing for the same text
}

}  // namespace tirva
