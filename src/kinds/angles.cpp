#include "kinds/angles.h"

#include "base/palette.h"
#include "base/strings.h"
#include "figure/geometry.h"
#include "figure/hit_state.h"
#include "figure/state.h"
#include "kinds/circle_strokes.h"
#include "kinds/circles.h"
#include "kinds/lines.h"
#include "kinds/strokes.h"
#include "rendering/layers.h"
#include "rendering/lines.h"
#include "rendering/marks.h"
#include "texts/drawing.h"

namespace tirva {

namespace {

enum right_mark { RIGHT_AS_OTHERS, RIGHT_SQUARE, RIGHT_INNER, RIGHT_ARC };
constexpr unsigned short PART_MARK = 2;  // the spot by which a mark is dragged

// The far corner of the square of a right angle.
RPoint corner(const valeur* c) {
    return at(c[0]) + at(c[2]) - at(c[3]);
}

bool is_near(RPoint p, TMPOINT where) {
    return norm1(p - at(where)) < defaults.TOLERANCE;
}

void arc(DisplayDevice* device, const valeur* c, TMCOLOR colour, unsigned char thickness,
         dot style) {
    dess_cercle(device, &c[0], &c[1], &c[2], &c[3], colour, BLANC, thickness, style, 0);
}

bool dist_square(const valeur* c, TMPOINT where) {
    valeur far;
    put(far, corner(c));
    for (const valeur* end : {&c[0], &c[2]})
        if (scal(at(*end) - at(where), at(far) - at(where)) <= 0 && dist_pt_pt(*end, far, where))
            return true;
    return false;
}

}  // namespace

void DrawTMAngle(DisplayDevice* device, object* angle) {
    if (angle->values.size() < 4) return;
    const valeur* c = angle->values.data();
    const object_settings& look = angle->settings;
    const int style = look.graph_type & 7, right_style = look.graph_type >> 4;
    const TMCOLOR colour = get_color_of(angle);
    if (c[2].info.rayon != 0 && right_style != RIGHT_AS_OTHERS)
        return DrawTMRightAngle(device, c, right_style, colour, look.thickness, look.dot_style);

    const open_pattern pattern;
    if (style > 2) DrawTMSmallAngleDash(device, c, colour, style % 3);
    const double radius = c[3].info.rayon;
    if (norm1(at(c[0]) - at(c[2])) <= 2 * EPSILON) {  // closed, or the whole turn
        if (norm1(at(c[0]) - at(c[1])) <= 2 * EPSILON) return;
        pattern.again();
        return dess_cercle(device, &c[3], &c[3], nullptr, nullptr, colour, BLANC, look.thickness,
                           look.dot_style, CIRCLE_WHOLE);
    }
    for (int i = 0; i <= style % 3; i++) {
        const double scale = (radius + 3 * i) / radius;
        valeur larger[4] = {{}, {}, {}, c[3]};
        for (int k = 0; k < 3; k++) put(larger[k], at(c[3]) + scale * (at(c[k]) - at(c[3])));
        larger[3].info.rayon = radius + 3 * i;
        pattern.again();
        arc(device, larger, colour, look.thickness, look.dot_style);
    }
}

void DrawTMRightAngle(DisplayDevice* device, const valeur* c, int kind, TMCOLOR colour,
                      unsigned char thickness, dot style) {
    const RPoint first = at(c[0]), middle = at(c[1]), second = at(c[2]), vertex = at(c[3]);
    const open_pattern pattern;
    auto line = [&](RPoint a, RPoint b) {
        pattern.again();
        dess_droite(device, a.x, a.y, b.x, b.y, colour, thickness, style, STROKE_SEGMENT);
    };
    auto spot = [&](RPoint p, int size) {
        DrawTMMotif(device, p.x, p.y, 0, size, colour, MARK_SMALL);
    };
    // Thick strokes leave a notch where they meet.
    auto two_sides = [&](RPoint from, RPoint meeting, RPoint to) {
        line(from, meeting);
        line(to, meeting);
        if (thickness == 1 || thickness == 2) spot(meeting, thickness - 1);
    };
    switch (kind) {
        case RIGHT_SQUARE:
            two_sides(first, corner(c), second);
            break;
        case RIGHT_INNER:
            two_sides(first + 0.25 * (second - vertex), 0.25 * (first + second) + 0.5 * vertex,
                      second + 0.25 * (first - vertex));
            spot(middle, 0);
            break;
        case RIGHT_ARC:
            spot((4 * middle + 5 * vertex) / 9, 0);
            pattern.again();
            arc(device, c, colour, thickness, style);
            break;
    }
}

void DrawTMSmallAngleDash(DisplayDevice* device, const valeur* c, TMCOLOR colour, int extra_arcs) {
    const RPoint middle = at(c[1]), d = middle - at(c[3]);
    if (is_null(d)) return;
    double half = 4;
    const double opening = norm1(at(c[0]) - at(c[2])), side = norm1(middle - at(c[0]));
    if (2 * half > opening && 2 * half > side) half = side / 1.5;
    const RPoint from = middle - (half / norm(d)) * d;
    const RPoint to = middle + ((3 * extra_arcs + half) / norm(d)) * d;
    dess_droite(device, from.x, from.y, to.x, to.y, colour, 0, {1, 1}, STROKE_SEGMENT);
}

int dist_angle(object* angle, TMPOINT where) {
    hit.which_part = PART_WHOLE;
    name_hit(angle, {});
    if (angle->flags & (FLAG_INFINITY | FLAG_UNDEFINED) || angle->values.size() < 4) return 0;
    if (dist_name(angle, where)) return 1;
    const valeur* c = angle->values.data();
    const int right_style = c[2].info.rayon != 0 ? angle->settings.graph_type >> 4 : 0;
    bool found, on_mark;
    switch (right_style) {
        case RIGHT_SQUARE:
            on_mark = is_near(corner(c), where);
            found = on_mark || dist_square(c, where);
            break;
        case RIGHT_INNER:
            found = on_mark = is_near(at(c[1]), where);
            break;
        default:
            found = dist_arc(angle, where);
            on_mark = found && is_near(at(c[1]), where);
    }
    if (on_mark) {
        hit.which_part = PART_MARK;
        name_hit(angle, mark_of_angle_str);
    }
    return found;
}

}  // namespace tirva
