#include "kinds/points.h"

#include "base/palette.h"
#include "figure/geometry.h"
#include "figure/hit_state.h"
#include "figure/state.h"
#include "platform/graf_port.h"
#include "rendering/devices.h"
#include "rendering/layers.h"
#include "rendering/layers_state.h"
#include "rendering/marks.h"
#include "texts/drawing.h"

namespace tirva {

bool dist_pt(const valeur& point, TMPOINT where) {
    return !point.infini_inexist_indetermine && norm1(at(point) - at(where)) < defaults.TOLERANCE;
}

void DrawTMPoint(DisplayDevice* device, object* point) {
    const valeur& place = value_of(point);
    const object_settings& look = point->settings;
    bool sharp = false;
    if (has_image(point))
        DrawBitmapDD(device, place.h, place.v, *point->image->image, 1, look.opaque);
    else
        sharp = look.graph_type == MARK_SQUARE || look.graph_type == MARK_PLUS ||
                (look.graph_type == MARK_SMALL && look.thickness == 0 && !layers.mode_presentation);
    if (sharp && device->dc) device->dc->allowsAntialiasing(false);
    DrawTMMotif(device, place.h, place.v, 0, look.thickness,
                point->flags & FLAG_ERASE ? build.info->background_color : get_color_of(point),
                look.graph_type);
    if (sharp && device->dc) device->dc->allowsAntialiasing(true);
}

int dist_point(object* point, TMPOINT where) {
    hit.which_part = PART_WHOLE;
    if (point->flags & (FLAG_INFINITY | FLAG_UNDEFINED)) return 0;
    const valeur& place = value_of(point);
    if (dist_pt(place, where)) return 1;
    if (has_image(point) && std::abs(where.x - place.h) < point->image->width / 2 &&
        std::abs(where.y - place.v) < point->image->height / 2)
        return 1;
    return dist_name(point, where);
}

void DrawTMPunaise(DisplayDevice* device, object* obj) {
    static constexpr unsigned char punaise[8] = {0x3C, 0x46, 0x4F, 0x21, 0x1E, 0x10, 0x10, 0x20};
    const valeur& place = value_of(obj);
    DrawTMMotif(device, place.h + 4, place.v - 4, 0, 0, get_color_of(obj) == BLANC ? BLANC : NOIR,
                MARK_SMALL, punaise);
}

}  // namespace tirva
