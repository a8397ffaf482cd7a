#include "figure/unit_factors.h"

#include "base/screen.h"
#include "base/vectors.h"
#include "figure/codes.h"
#include "figure/state.h"

#include <cmath>
#include <numbers>

namespace tirva {

double unit_factor(unsigned char unit) {
    using std::numbers::pi;
    constexpr double centimetres[] = {0.1, 1, 100, 100000}, radians[] = {1, pi / 180, pi / 200, pi};
    const unsigned place = place_in_family(unit);
    const double length = place < 4 ? centimetres[place] * screen.PixelPerCm : 1;
    switch (family_of(unit)) {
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

double angle_factor(const object* obj) {
    return unit_factor(make_unit(UNIT_ANGLE, obj->made_with.angle_unit));
}

formula_choices usual_choices() {
    const auto place = [](int slot) {
        return static_cast<unsigned char>(place_in_family(defaults.def_sett[slot].settings.unite));
    };
    return {.length_unit = place(SETT_LENGTH), .angle_unit = place(SETT_ANGLE_MEASURE)};
}

}  // namespace tirva
