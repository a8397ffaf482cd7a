#include "tools/previews.h"

#include "base/palette.h"
#include "base/screen.h"
#include "editing/pointer_state.h"
#include "figure/codes.h"
#include "figure/device.h"
#include "figure/geometry.h"
#include "figure/object_type.h"
#include "kinds/angles.h"
#include "kinds/axes.h"
#include "kinds/circle_strokes.h"
#include "measures/units.h"
#include "rendering/layers_state.h"
#include "rendering/marks.h"
#include "rendering/pixels.h"
#include "texts/state.h"
#include "tools/placement.h"
#include "tools/preview_strokes.h"

#include <algorithm>

namespace tirva {

RPoint constrained_end(RPoint from, TMPOINT* pointer, bool show) {
    RPoint d = at(*pointer) - from;
    constr(d, false);
    *pointer = pixel(from + d);
    if (show) draw_point(at(*pointer));
    return from + d;
}

void draw_segment(RPoint a, RPoint b, const object_settings& look, dot style, int kind) {
    if (layers.movingdisplaydevice)
        dess_droite(layers.movingdisplaydevice, a.x, a.y, b.x, b.y, look.Color, look.thickness,
                    style, kind);
}

void draw_circle(RPoint centre, double radius, const object_settings& look, dot style) {
    const valeur middle{centre.x, centre.y}, size{0, 0, {radius}};
    if (layers.movingdisplaydevice)
        dess_cercle(layers.movingdisplaydevice, &middle, &size, nullptr, nullptr, look.Color, BLANC,
                    look.thickness, style, CIRCLE_WHOLE);
}

void draw_point(RPoint where, int shape) {
    if (layers.movingdisplaydevice)
        DrawTMMotif(layers.movingdisplaydevice, where.x, where.y, 0, 0,
                    defaults.def_sett[SETT_POINT].settings.Color, shape);
}

void draw_point(RPoint where) {
    const global_object_settings* current = defaults.current_settings;
    draw_point(where, (current ? *current : defaults.def_sett[SETT_POINT]).point_shape);
}

void fil_default(TMPOINT* pointer) {
    set_default(0, at(*pointer));
}

namespace {

// Where the next text goes.
void show_frame(TMRECT frame) {
    textedit.text_left = frame.left;
    textedit.text_top = frame.top;
    textedit.text_right = frame.right;
    textedit.text_bottom = frame.bottom;
    if (layers.movingdisplaydevice)
        dess_rect_court(layers.movingdisplaydevice, frame.left, frame.top, frame.right,
                        frame.bottom, NOIR, 1);
}

// Moves a stretch of the frame inside the layer.
int inside(int start, int size, int least, int end) {
    start = std::max(start, least);
    return start + size > end - 1 ? end - 1 - size : start;
}

}  // namespace

void fil_prop(TMPOINT* pointer) {
    set_default(0, at(*pointer));
    if (!choice.text_en_cours || !layers.movingdisplaydevice) return;
    const TMRECT& area = layers.movingdisplaydevice->portRect;
    const int width = choice.l_rect_fil, height = choice.h_rect_fil;
    const int left = inside(pointer->x - width / 2, width, area.left, area.right);
    const int top = inside(pointer->y - height / 2, height, area.top, area.bottom);
    show_frame({left, top, left + width, top + height});
}

void fil_button(TMPOINT* pointer) {
    if (!choice.text_en_cours) return set_default(0, at(*pointer));
    const TMPOINT first{to_int(build.val_default[0].h), to_int(build.val_default[0].v)};
    const auto far_enough = [](int from, int to) {
        return to < from ? std::min(to, from - SMALLEST_BUTTON)
                         : std::max(to, from + SMALLEST_BUTTON);
    };
    const TMPOINT second{far_enough(first.x, pointer->x), far_enough(first.y, pointer->y)};
    set_default(1, at(second));
    show_frame({std::min(first.x, second.x), std::min(first.y, second.y),
                std::max(first.x, second.x), std::max(first.y, second.y)});
}

// Segments, vectors and lengths.

void fil_seg(TMPOINT* pointer) {
    const object* first = chosen(0);
    if (!first) return fil_default(pointer);
    const RPoint from = at(value_of(first));
    set_default(0, shift_down() ? constrained_end(from, pointer, true) : at(*pointer));
    draw_segment(from, at(*pointer), defaults.def_sett[SETT_LINE].settings);
}

void fil_vect(TMPOINT* pointer) {
    const object* first = chosen(0);
    if (!first) return fil_default(pointer);
    const RPoint from = at(value_of(first));
    set_default(0, shift_down() ? constrained_end(from, pointer, false) : at(*pointer));
    const RPoint to = at(*pointer), d = to - from;
    const object_settings& look = defaults.def_sett[SETT_VECTOR].settings;
    draw_segment(from, to, look);
    if (!is_null(d) && layers.movingdisplaydevice)
        dess_fleche(layers.movingdisplaydevice, to.x, to.y, look.Color, 0,
                    GetAngleDegrees(d.x, d.y), look.thickness);
}

void fil_report(TMPOINT* pointer) {
    set_default(0, at(*pointer));
    dyn_array_object& constituents = build.info->constituents;
    if (!choice.text_en_cours || constituents.size() < 2) return;
    if (constituents[0].obj->type->number != TYPE_POINT)
        std::swap(constituents[0], constituents[1]);
    const object *point = constituents[0].obj, *number = constituents[1].obj;

    const RPoint from = at(value_of(point));
    RPoint d = at(*pointer) - from;
    if (std::abs(d.x) < EPSILON && std::abs(d.y) < EPSILON) d = {1, -1};
    const double distance = distance_in(number);
    if (distance < 0) d = -d;

    TMPOINT end = pixel(from + distance / norm(d) * d);
    set_default(0, shift_down() ? constrained_end(from, &end, false) : at(end));
    draw_point(at(end));
    draw_segment(from, at(end), defaults.def_sett[SETT_LINE].settings, dotted_for_hide);
    set_default(1, d);
}

// Angle marks.

void fil_angle(TMPOINT* pointer) {
    set_default(0, at(*pointer));
    if (!chosen(1) || !layers.movingdisplaydevice) return;
    const RPoint vertex = at(value_of(chosen(1)));
    const RPoint a = at(value_of(chosen(0))) - vertex, c = at(*pointer) - vertex;
    if (!(norm(a) >= EPSILON) || !(norm(c) >= EPSILON)) return;

    const double radius = std::clamp(std::min(norm(a), norm(c)) / 6, 10., 50.);
    const RPoint first = radius / norm(a) * a, second = radius / norm(c) * c;
    const RPoint middle = 0.5 * (first + second);
    const bool straight = norm(middle) <= EPSILON;
    const RPoint between = straight ? -perpendicular(first) : radius / norm(middle) * middle;
    const double cosine = straight ? 1 : cos_approch(a.x, a.y, c.x, c.y);

    valeur cells[4];
    put(cells[0], vertex + first);
    put(cells[1], vertex + between);
    put(cells[2], vertex + second);
    cells[3] = {vertex.x, vertex.y, {radius}};
    const object_settings& look = defaults.def_sett[SETT_ANGLE].settings;
    const int mark = defaults.def_sett[SETT_ANGLE].angle_mark;
    if (std::abs(cosine) <= 0.001 && mark)
        return DrawTMRightAngle(layers.movingdisplaydevice, cells, mark >> 4, look.Color, 0,
                                look.dot_style);
    if ((mark & 7) > 2) DrawTMSmallAngleDash(layers.movingdisplaydevice, cells, look.Color, 0);
    dess_cercle(layers.movingdisplaydevice, &cells[0], &cells[1], &cells[2], &cells[3], look.Color,
                BLANC, look.thickness, look.dot_style, 0);
}

// Lines, rays and axes.

namespace {

constexpr int CLOSE_GRADUATIONS = 8;  // pixels

// One axis from the origin on, with its graduations.
void show_axis(RPoint origin, const valeur& unit) {
    if (norm1(at(unit)) > CLOSE_GRADUATIONS && layers.movingdisplaydevice)
        draw_grad(layers.movingdisplaydevice, origin.x, origin.y, unit.h, unit.v, ROUGE, 1);
}

// kind: STROKE_LINE or STROKE_RAY. axis: an axis, which takes whole centimetres.
void fil_line(const TMPOINT* pointer, int kind, bool axis) {
    const object* first = chosen(0);
    if (!first) return set_default(0, at(*pointer));
    const RPoint from = at(value_of(first));
    RPoint to = at(*pointer), d = to - from;
    if (shift_down()) {
        constr(d, axis);
        to = at(pixel(from + d));
    }
    set_default(0, to);
    const double length = norm(d);
    if (!(length >= EPSILON)) return;

    const global_object_settings& look = defaults.def_sett[axis ? SETT_AXES : SETT_LINE];
    const double margin = look.settings.smartline_length[0], reach = margin > 0 ? margin : 1;  // cm
    d = reach * screen.PixelPerCm / length * d;
    build.line_reach.reset();
    if (look.line_end) build.line_reach = reach + length / screen.PixelPerCm;
    set_default(1, d);

    raster.pix_dep = 0;
    if (kind == STROKE_RAY) return draw_segment(from, to + d, look.settings);
    const RPoint behind = look.line_end ? d : d + (to - from);
    draw_segment(from - behind, to + d, look.settings, look.settings.dot_style,
                 axis ? STROKE_LINE : STROKE_SEGMENT);
    if (axis) show_axis(from, build.val_default[1]);
}

}  // namespace

void fil_dr(TMPOINT* pointer) {
    fil_line(pointer, STROKE_LINE, false);
}

void fil_demidr(TMPOINT* pointer) {
    fil_line(pointer, STROKE_RAY, false);
}

void fil_axe(TMPOINT* pointer) {
    const object *origin = chosen(0), *second = chosen(1);
    if (!origin) choice.axe_en_cours = false;
    if (!choice.axe_en_cours && !second) return fil_line(pointer, STROKE_LINE, true);

    valeur first_axis = build.val_default[1];
    fil_line(pointer, STROKE_LINE, true);
    build.val_default[2] = build.val_default[1];
    const RPoint from = at(value_of(origin));
    if (second) {
        first_axis = value_of(second);
        put(first_axis, at(first_axis) - from);
    }
    build.val_default[1] = first_axis;
    const object_settings& look = defaults.def_sett[SETT_AXES].settings;
    draw_segment(from, from + at(first_axis), look, look.dot_style, STROKE_LINE);
    show_axis(from, first_axis);
}

void fil_cer(TMPOINT* pointer) {
    set_default(0, at(*pointer));
    const object* first = chosen(0);
    if (!first) return;
    const RPoint centre = at(value_of(first));
    RPoint d = at(*pointer) - centre;
    const double radius = shift_down() ? constr(d, true) : norm(d);
    set_default(1, centre + d, radius);
    raster.pix_dep = 0;
    const object_settings& look = defaults.def_sett[SETT_CIRCLE].settings;
    draw_circle(centre, radius, look, look.dot_style);
}

}  // namespace tirva
