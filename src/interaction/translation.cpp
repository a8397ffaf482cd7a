#include "interaction/translation.h"

#include "base/numbers.h"
#include "editing/drag_state.h"
#include "editing/redraw.h"
#include "editing/traces.h"
#include "editing/undo.h"
#include "figure/compute.h"
#include "figure/object_type.h"
#include "figure/registry.h"
#include "figure/state.h"
#include "platform/codes.h"
#include "platform/figure_view.h"
#include "platform/system.h"
#include "rendering/devices.h"
#include "rendering/images.h"
#include "rendering/layers.h"

#include <algorithm>

namespace tirva {
namespace {

void take_hold(TMPOINT where) {
    view.ancp = where;
    view.translate_en_cours = true;
    view.move_figure = sys->modifierKeyDown(MOD_OPTION);
    sys->my_setcursor(mouse.cursor_grab_hand);
    if (view.move_figure) begin_undo();
}

// The origin that keeps the view on the page, as far as it fits.
int on_page(int origin, int first, int last, int visible) {
    return std::clamp(origin, first, std::max(first, last - visible));
}

void show_from(int x, int y) {
    windows.FrontHwnd->SetOriginDD(x, y);
    FreeAllBitmapBuffers();  // they were drawn for other pixels
    update_offscreen();
    transfert_screens();
}

void move_free_points(RPoint step) {
    record_begun(ONLY_MOVED);
    object* second = build.info->first ? build.info->first->next : nullptr;
    for (object* o = second ? second->next : nullptr; o; o = o->next) {
        if (o->construction == &classe_point) o->values[0].h += step.x, o->values[0].v += step.y;
        const_obj(o);
    }
    windows.FrontHwnd->InvalidateRect(nullptr);
}

void move_view(const DisplayDevice& device, RPoint step) {
    const TMRECT &seen = device.portRect, &page = build.FullDrawingPage;
    const int left = to_pixel(seen.left - step.x), top = to_pixel(seen.top - step.y);
    // What is less than a pixel of the figure waits for the next step.
    view.ancp.x += to_pixel((seen.left - left) * device.ratio);
    view.ancp.y += to_pixel((seen.top - top) * device.ratio);
    show_from(on_page(left, page.left, page.right, seen.right - seen.left),
              on_page(top, page.top, page.bottom, seen.bottom - seen.top));
}

}  // namespace

void translate(TMPOINT where, bool set) {
    TMFigureView* front = windows.FrontHwnd;
    DisplayDevice* device = front ? front->getDisplayDevice() : nullptr;
    if (!device || !build.info) return;
    if (!view.translate_en_cours && !set) take_hold(where);

    const RPoint step{(where.x - view.ancp.x) / device->ratio,
                      (where.y - view.ancp.y) / device->ratio};
    if (!set && step.x == 0 && step.y == 0) return;
    FreeTracedObjectOffscreen(build.info);  // traces belong to the place where they were left
    if (set) {
        show_from(where.x, where.y);
    } else if (view.move_figure) {
        view.ancp = where;
        move_free_points(step);
    } else {
        move_view(*device, step);
    }
    if (traced_object()) InitTracedObjectOffscreen(build.info);
}

}  // namespace tirva
