#include "rendering/layers.h"

#include "base/numbers.h"
#include "base/palette.h"
#include "base/screen.h"
#include "figure/codes.h"
#include "figure/object_type.h"
#include "figure/state.h"
#include "platform/figure_view.h"
#include "platform/graf_port.h"
#include "platform/state.h"
#include "rendering/codes.h"
#include "rendering/devices.h"
#include "rendering/images.h"
#include "rendering/layers_state.h"

#include <cmath>

namespace tirva {

namespace {

// A colour channel follows its number up from 0 to 255 at 1 and down again to 0 at 2.
int get_range_0_1_2(const object* number, int otherwise) {
    if (!number || number->values.empty()) return otherwise;
    double t = std::fmod(std::abs(number->values[0].info.rayon), 2);
    return std::isnan(t) ? otherwise : int((t < 1 ? t : 2 - t) * 255);
}

TMCOLOR driven_colour(const param_color& numbers, TMCOLOR otherwise) {
    return TMCOLOR(get_range_0_1_2(numbers.red, otherwise >> 16 & 0xFF) << 16 |
                   get_range_0_1_2(numbers.green, otherwise >> 8 & 0xFF) << 8 |
                   get_range_0_1_2(numbers.blue, otherwise & 0xFF));
}

void drive(std::optional<param_color>& colour, object* red, object* green, object* blue) {
    if (red || green || blue) colour = {red, green, blue};
}

}  // namespace

TMCOLOR get_color_of(const object* obj) {
    return obj->param_color ? driven_colour(*obj->param_color, obj->settings.Color)
                            : obj->settings.Color;
}

TMCOLOR get_fillcolor_of(const object* obj) {
    auto& settings = obj->settings;
    if (!obj->param_fillcolor) return settings.FillColor;
    // Without a fill of its own a transparent object takes the numbers' colours alone.
    bool unfilled = settings.FillColor == BLANC && !settings.opaque;
    return driven_colour(*obj->param_fillcolor, unfilled ? NOIR : settings.FillColor);
}

void set_color_of(object* obj, TMCOLOR colour) {
    obj->param_color.reset();
    obj->settings.Color = colour;
}

void set_fillcolor_of(object* obj, TMCOLOR colour) {
    obj->param_fillcolor.reset();
    obj->settings.FillColor = colour;
}

void set_paramcolor_of(object* obj, object* red, object* green, object* blue) {
    drive(obj->param_color, red, green, blue);
}

void set_paramfillcolor_of(object* obj, object* red, object* green, object* blue) {
    drive(obj->param_fillcolor, red, green, blue);
}

// Parents come first in the list: nothing before the first moving object can change during a drag.
bool draw_it(const object* obj, int layer) {
    bool moves = obj->flags & FLAG_MOVING;
    if (obj == build.info->first) layers.premier_deplace_rencontre = false;
    if (moves) layers.premier_deplace_rencontre = true;
    if (layer == LAYER_ALL) return true;

    bool stays = !moves && (obj == build.info->edited_table || obj->type->number == TYPE_TEXT);
    if (!layers.premier_deplace_rencontre || stays) return layer == LAYER_STATIC;
    return layer == LAYER_MOVING && build.liste_deplace;
}

void transfert_screens() {
    auto* window = windows.FrontHwnd ? windows.FrontHwnd->getDisplayDevice() : nullptr;
    if (window && layers.staticdisplaydevice) CopyBitmapDD(window, layers.staticdisplaydevice);
}

void inverse_pointeur() {
    auto* window = windows.FrontHwnd ? windows.FrontHwnd->getDisplayDevice() : nullptr;
    if (!layers.offscreenhaschanged || !window || !layers.movingdisplaydevice) return;
    CopyBitmapDD(window, layers.movingdisplaydevice);
    CopyBitmapDD(layers.movingdisplaydevice, layers.staticdisplaydevice);
    layers.offscreenhaschanged = false;
}

bool traced_object() {
    for (auto* obj = build.info ? build.info->first : nullptr; obj; obj = obj->next)
        if (obj->settings.marked) return true;
    return false;
}

}  // namespace tirva
