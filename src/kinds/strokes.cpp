#include "kinds/strokes.h"

#include "base/palette.h"
#include "figure/object.h"
#include "figure/state.h"
#include "rendering/layers.h"
#include "rendering/lines.h"

namespace tirva {

void stroke(DisplayDevice* device, const object* obj, RPoint a, RPoint b, int kind) {
    dess_droite(device, a.x, a.y, b.x, b.y, get_color_of(obj), obj->settings.thickness,
                obj->settings.dot_style, kind);
}

bool shows_fill(const object* obj, TMCOLOR colour) {
    return raster.draw_fill_object &&
           (obj->settings.opaque || (colour != BLANC && colour != build.info->background_color));
}

}  // namespace tirva
