#include "measures/units.h"

#include "base/numbers.h"
#include "base/screen.h"
#include "conics/state.h"
#include "figure/codes.h"
#include "figure/object.h"
#include "figure/object_type.h"
#include "figure/registry.h"
#include "figure/state.h"
#include "interaction/number_entry.h"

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

}  // namespace

double unit_factor(unsigned char unit) {
    using std::numbers::pi;
    constexpr double centimetres[] = {0.1, 1, 100, 100000}, radians[] = {1, pi / 180, pi / 200, pi};
    const unsigned place = unit & 31;
    const double length = place < 4 ? centimetres[place] * screen.PixelPerCm : 1;
    switch (unit >> 5) {
        case UNIT_LENGTH:
            return length;
        case UNIT_AREA:
            return length * length;
        case UNIT_VOLUME:
            return length * length * length;
        case UNIT_ANGLE:
            return place < 4 ? radians[place] : 1;
        case UNIT_ROOT:
            return std::sqrt(screen.PixelPerCm);
        default:
            return 1;
    }
}

double convert_ratio(const object* number) {
    return unit_factor(number->settings.unite);
}

int decimals(const object* number) {
    return std::min(number->settings.nbre_decimales & 127, MOST_DECIMALS);
}

double distance_in(const object* number) {
    const double value = number->values[0].info.rayon;
    switch (number->settings.unite >> 5) {
        case UNIT_NONE:
        case UNIT_ANGLE:
            return value * screen.PixelPerCm;
        case UNIT_AREA:
            return value / screen.PixelPerCm;
        default:
            return value;
    }
}

double default_angle_unit() {
    const unsigned char unit = defaults.def_sett[SETT_ANGLE_MEASURE].settings.unite;
    return unit_factor(UNIT_ANGLE << 5 | (unit & 31));
}

void convert_number(object* number, unsigned char unit) {
    if (number->type->number != TYPE_NUMBER || number->values.empty()) return;
    const double former = convert_ratio(number);
    double value = number->values[0].info.rayon;
    const bool same_family = number->settings.unite >> 5 == unit >> 5;
    number->settings.unite = unit;
    if (!same_family) value *= convert_ratio(number) / former;
    number->display_flags |= DISPLAY_KEEPS_VALUE;
    if (number->math_info.typeunite() && unit >> 5 == UNIT_ANGLE && (unit & 31) < 3)
        number->math_info.typeunite(polar_units[unit & 31]);  // or it would come back
    if (number->construction == &classe_nombre) {             // files keep its digits alone
        unsigned char& decimals = number->settings.nbre_decimales;
        const int whole = decimals_of(value / convert_ratio(number), unit >> 5 == UNIT_ANGLE);
        decimals = (decimals & 128) | (same_family ? whole : std::max(whole, decimals & 127));
    }
    if (number->flags & FLAG_UNDEFINED || number->display_flags & DISPLAY_UNDEFINED) return;
    copy_val_str_calcul(value, number,
                        number->values[0].infini_inexist_indetermine & VAL_DIRECTION);
}

std::string value_text(double value, int decimals) {
    char text[400];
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
    if (curves.lieu_en_cours || !number->text()) return;
    if (infinite || std::isinf(value))
        format_number(number, value < 0 ? "-I" : "I");
    else if (std::isnan(value))
        format_number(number, "N");
    else
        format_number(number, value_text(value / convert_ratio(number), decimals(number)));
}

}  // namespace tirva
