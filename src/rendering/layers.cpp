#include "rendering/layers.h"

#include "base/numbers.h"
#include "base/palette.h"
#include "base/screen.h"
#include "figure/codes.h"
#include "figure/state.h"
#include "figure/types.h"
#include "interaction/painting.h"
#include "interaction/springs.h"
#include "interaction/state.h"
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

bool is_plain_point(const object* obj) {
    return obj->type->number == TYPE_POINT && !obj->image;
}

bool is_seen_point(const object* obj) {
    return is_plain_point(obj) && obj->settings.visible && obj->final_number &&
           !(obj->flags & (FLAG_UNDEFINED | FLAG_INFINITY));
}

// An image centred on the figure's origin.
void draw_figure_bkgrd(DisplayDevice* device) {
    auto& background = *build.info->background_image;
    double scale = 1;
    if (background.name == TI_83_STR) {
        auto* axes = build.info->axes;
        if (axes && axes->values.size() > 1)
            scale = std::hypot(axes->values[1].h, axes->values[1].v) / 10;
    } else if (TI_screens(background.name)) {
        scale = screen.PixelPerCm / 29;
    }
    DrawBitmapDD(device, 0, 0, *background.image, scale, true);
}

bool has_background_image() {
    auto& image = build.info->background_image;
    return image && image->image && !image->name.empty();
}

void fill_background(DisplayDevice* device) {
    if (!build.info) return;
    auto* traces = build.info->traces.get();
    if (has_background_image()) {
        EraseBitmapDD(device);
        draw_figure_bkgrd(device);
    } else if (build.info->background_color != BLANC) {
        PaintBitmapDD(device, build.info->background_color);
    } else {
        return traces ? CopyBitmapDD(device, traces) : EraseBitmapDD(device);
    }
    if (traces) CopyMaskDD(device, traces);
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
    return layer == LAYER_MOVING && drag.liste_deplace;
}

void draw_all_object(DisplayDevice* device, int layer) {
    if (!build.info || !build.info->first) return;
    // Points lie over everything else, opaque objects over transparent ones.
    std::vector<object*> opaque, points, resting;
    const object* first = nullptr;
    for (auto* obj = build.info->first; obj; obj = obj->next) {
        if (!draw_it(obj, layer)) continue;
        if (!first) first = obj;
        // What moves would cover the points of the layer below that it is built on.
        if (layer == LAYER_MOVING)
            for (object* parent : obj->parents)
                if (parent && parent->index < first->index && is_seen_point(parent))
                    resting.push_back(parent);
        if (is_plain_point(obj))
            points.push_back(obj);
        else if (obj->settings.opaque)
            opaque.push_back(obj);
        else
            DrawTMObjet(device, obj);
    }
    for (auto* obj : opaque) DrawTMObjet(device, obj);
    for (auto* obj : resting) obj->type->draw(device, obj);
    for (auto* obj : points) DrawTMObjet(device, obj);
    if (windows.FrontHwnd && device->dc) DisplayTRiangle(windows.FrontHwnd, *device->dc);
}

void update_offscreen(bool objects) {
    auto* layer = layers.staticdisplaydevice;
    if (!layer) return;
    layer->needToBeCleared = true;
    fill_background(layer);
    if (objects) {
        draw_all_object(layer, LAYER_STATIC);
        if (!drag.drag_en_cours) redessine_tout_les_ressorts();
    }
    if (layers.movingdisplaydevice) CopyBitmapDD(layers.movingdisplaydevice, layer);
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

void draw_marked_object() {
    for (auto* obj = build.info ? build.info->first : nullptr; obj; obj = obj->next) {
        if (!obj->settings.marked) continue;
        InitTracedObjectOffscreen(build.info);  // the mark may have come from a file
        auto name = std::move(obj->texts);      // traces carry no names
        obj->texts.clear();
        for (auto* device : {layers.staticdisplaydevice, build.info->traces.get()})
            if (device) DrawTMObjet(device, obj);
        obj->texts = std::move(name);
    }
}

}  // namespace tirva
