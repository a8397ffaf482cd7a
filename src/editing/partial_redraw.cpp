#include "editing/partial_redraw.h"

#include "editing/description.h"
#include "editing/redraw.h"
#include "editing/springs.h"
#include "figure/codes.h"
#include "figure/object_type.h"
#include "figure/state.h"
#include "platform/figure_view.h"
#include "platform/graf_port.h"
#include "rendering/codes.h"
#include "rendering/drawing_time.h"
#include "rendering/extent.h"
#include "rendering/layers_state.h"

#include <utility>

namespace tirva {

namespace {

TMRECT extent_of(ExtentDevice& device, const drawn_object& drawn) {
    draw(&device, drawn);
    return device.take_extent();
}

// The boxes of the objects that stand still in the moving layer.
void note_boxes(ExtentDevice& device) {
    layers.dragged = drawing_order(LAYER_MOVING);
    for (drawn_object& drawn : layers.dragged) {
        drawn.moves = drawn.obj->flags & FLAG_MOVING;
        if (!drawn.moves) drawn.box = extent_of(device, drawn);
    }
}

// The rectangle round what moves; the whole picture where finding out would cost more than it
// saves.
TMRECT moving_area(ExtentDevice& device) {
    const TMRECT whole{0, 0, device.dc->getWidth(), device.dc->getHeight()};
    const auto pixels = [](const TMRECT& r) {
        return double(r.right - r.left) * (r.bottom - r.top);
    };
    TMRECT area;
    for (const drawn_object& drawn : layers.dragged) {
        if (!drawn.moves) continue;
        const int type = type_of(drawn.obj);
        if (type == TYPE_LOCUS || (is_polygon(type) && drawn.obj->image)) return whole;
        area = united(area, extent_of(device, drawn));
        if (pixels(area) > pixels(whole) / 2) return whole;
    }
    return area;
}

// Straight into the screen picture: the moving layer stays a copy of the static one.
void redraw_area(DisplayDevice& window, const TMRECT& area) {
    TMGrafPort& port = *window.dc;
    port.save();
    port.clip(area);
    port.copyPicture(*layers.staticdisplaydevice->dc);
    for (const drawn_object& drawn : layers.dragged)
        if (drawn.moves || overlap(drawn.box, area)) draw(&window, drawn);
    DisplayTRiangle(windows.FrontHwnd, port);
    port.restore();
    windows.FrontHwnd->showArea(area);
}

}  // namespace

void redraw_what_moves() {
    DisplayDevice* window = windows.FrontHwnd ? windows.FrontHwnd->getDisplayDevice() : nullptr;
    // Traces change the static layer at every step, and springs fly back across the figure.
    if (!window || !window->dc || !layers.staticdisplaydevice || build.info->traces ||
        !springs.released.empty())
        return redraw_list_only();
    const drawing_time time;
    ExtentDevice measuring(*window);
    if (layers.dragged.empty() || layers.offscreenhaschanged) {
        redraw_list_only();
        note_boxes(measuring);
        layers.dragged_area = moving_area(measuring);
    } else {
        const TMRECT before = std::exchange(layers.dragged_area, moving_area(measuring));
        redraw_area(*window, united(before, layers.dragged_area));
        update_figure_description(windows.FrontHwnd);
    }
    layers.offscreenhaschanged = false;
    if (drawing_time::was_up()) layers.dragged.clear();  // nor are their boxes known
}

}  // namespace tirva
