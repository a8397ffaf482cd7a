#include "kinds/const_axes.h"

#include "base/numbers.h"
#include "base/screen.h"
#include "base/utf8.h"
#include "figure/geometry.h"
#include "figure/image.h"
#include "kinds/axes.h"
#include "platform/system.h"
#include "texts/naming.h"

#include <algorithm>
#include <numbers>

namespace tirva {

namespace {

constexpr double SMALLEST_GRADUATION = 29 * 14 / 19.;  // pixels that two graduations must exceed

bool check_unit_vector(object* obj) {
    const valeur &origin = obj->values[0], &x = obj->values[1], &y = obj->values[2];
    const double cm = screen.PixelPerCm;
    obj->math_info.standard(origin.h == 0 && origin.v == 0 && x.h == cm && x.v == 0 && y.h == 0 &&
                            y.v == -cm);
    return !is_null(at(x)) && !is_null(at(y)) && det_norm(x, y) >= EPSILON;
}

// Graduations of 1, 1/2 or 1/5 of a power of ten units, as close as they may be.
int graduation_code(RPoint unit) {
    double length = norm(unit);
    const int exponent = int(std::ceil(std::log10(SMALLEST_GRADUATION / length)));
    length *= std::pow(10, exponent);
    const int parts = length / 5 > SMALLEST_GRADUATION   ? 5
                      : length / 2 > SMALLEST_GRADUATION ? 2
                                                         : 1;
    return exponent * 8 + parts;
}

void finish_axes(object* obj) {
    if (!check_unit_vector(obj)) return set_undefined(obj);
    for (int axis : {1, 2}) obj->values[axis].info.entier = graduation_code(at(obj->values[axis]));
}

}  // namespace

void const_axe1(object* obj) {
    if (is_at_infinity(obj->parents[0])) return set_undefined(obj);
    obj->values[0] = parent_value(obj, 0);
    finish_axes(obj);
}

void const_axe2(object* obj) {
    if (std::ranges::any_of(obj->parents, is_at_infinity)) return set_undefined(obj);
    const RPoint origin = at(parent_value(obj, 0));
    obj->values[0] = parent_value(obj, 0);
    for (int axis : {1, 2}) put(obj->values[axis], at(parent_value(obj, axis)) - origin);
    finish_axes(obj);
}

void const_grid(object* obj) {
    using std::numbers::pi;
    for (int i = 0; i < 3; i++) obj->values[i] = parent_value(obj, 0, i);
    for (int axis : {1, 2}) {
        valeur& unit = obj->values[axis];
        put(unit, graduation_unit(unit.info.entier) * at(unit));
    }
    // Angle between two rays of a polar grid.
    switch (obj->math_info.typeunite()) {
        case 0:
            break;
        case 2:
            obj->values[0].info.rayon = pi / 10;
            break;
        case 3:
            obj->values[0].info.rayon = 0.5;
            break;
        default:
            obj->values[0].info.rayon = pi / 6;
    }
}

void const_spring(object* obj) {
    if (std::ranges::any_of(obj->parents, is_at_infinity)) return set_undefined(obj);
    object* carrier = obj->parents[0];
    valeur& end = obj->values[0];
    if (carrier->type->number == TYPE_NUMBER && carrier->text()) {
        const bool in_text = carrier->display_flags & DISPLAY_IN_TEXT;
        const TErec& text = *(in_text ? text_contenu_ou_obj(carrier) : carrier)->text();
        put(end,
            {double(text.pos.h + text.size.width / 2), double(text.pos.v + text.size.height / 2)});
    } else if (carrier->type->point_on) {
        carrier->type->point_on(carrier, &end, obj->param, PT_FROM_PARAMETER);
    } else {
        end = value_of(carrier);
    }
    if (obj->parents.size() > 1) put(obj->values[1], at(end) - at(parent_value(obj, 1)));
}

void const_button(object* obj) {
    TErec* text = obj->text();
    if (!text) return;
    text->pos = {to_int(obj->values[0].h), to_int(obj->values[0].v)};
    if (obj->image && obj->image->image) {
        text->size.width = std::max(text->size.width, obj->image->width);
        text->size.height = std::max(text->size.height, obj->image->height);
    }
}

}  // namespace tirva
