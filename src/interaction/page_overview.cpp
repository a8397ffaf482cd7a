#include "interaction/page_overview.h"

#include "base/meanwhile.h"
#include "base/numbers.h"
#include "base/palette.h"
#include "base/vectors.h"
#include "editing/drag_state.h"
#include "editing/redraw.h"
#include "figure/codes.h"
#include "figure/labels.h"
#include "figure/state.h"
#include "platform/graf_port.h"
#include "rendering/devices.h"
#include "rendering/drawing_time.h"
#include "rendering/layers_state.h"

namespace tirva {

namespace {

constexpr double HEIGHT = 300;

void draw_small(DisplayDevice* device, object* obj) {
    if (of_text_type(obj)) {
        const bool shown = obj->settings.visible && !(obj->display_flags & DISPLAY_IN_TEXT);
        if (const TErec* text = obj->text(); text && shown)
            FillRectxyTMColorDD(device, text->pos.h, text->pos.v, text->pos.h + text->size.width,
                                text->pos.v + text->size.height, GRISclair, true);
        return;
    }
    draw_plain(device, obj);
}

}  // namespace

page_picture do_MacShowPageCanvas(double zoom) {
    if (!build.info || !(zoom > 0)) return {};
    const TMRECT& page = build.FullDrawingPage;
    const double ratio = HEIGHT / (page.bottom - page.top);
    auto edge = [&](int v) { return to_pixel(v / zoom); };
    auto device = NewDisplayDevice();
    device->portRect = {edge(page.left), edge(page.top), edge(page.right), edge(page.bottom)};
    device->ratio = ratio * zoom;
    if (!AddHDC2DisplayDevice(device.get())) return {};

    const drawing_time time;
    const meanwhile texts(layers.no_textout, true);
    const meanwhile marks(layers.dans_canvas, true);
    PaintBitmapDD(device.get(), build.info->background_color);
    for (object* obj = build.info->first; obj; obj = obj->next) draw_small(device.get(), obj);
    return {device->picture, ratio};
}

}  // namespace tirva
