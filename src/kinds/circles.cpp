#include "kinds/circles.h"

#include "base/numbers.h"
#include "base/palette.h"
#include "figure/geometry.h"
#include "figure/hit_state.h"
#include "figure/reading.h"
#include "figure/state.h"
#include "kinds/circle_strokes.h"
#include "kinds/line_crossings.h"
#include "kinds/lines.h"
#include "kinds/rows.h"
#include "kinds/strokes.h"
#include "rendering/layers.h"
#include "texts/drawing.h"

#include <algorithm>
#include <limits>
#include <numbers>
#include <utility>
#include <vector>

namespace tirva {

namespace {

using std::numbers::pi;

// Above 0 for points of the arc's circle that lie on the arc, below 0 for the others. From the
// former the chord is seen at the same angle as from the middle, from the latter at half a turn
// more; that holds however flat the arc is.
double side_of_chord(RPoint p, const valeur* c) {
    auto seen = [&](RPoint from) {
        const RPoint a = at(c[0]) - from, b = at(c[2]) - from;
        return RPoint{scal(a, b), det(a, b)};
    };
    return scal(seen(p), seen(at(c[1])));
}

// Direction in which a flat arc leaves its start towards infinity; its end goes the other way.
RPoint outwards(const valeur* c) {
    const RPoint u{c[3].v, -c[3].h};
    return scal(at(c[2]) - at(c[0]), u) > 0 ? -u : u;
}

// Centre and a point with the radius, of a circle or of an arc's circle.
void circle_form(const object* obj, valeur out[2]) {
    const valeur* c = obj->values.data();
    if (obj->type->number == TYPE_CIRCLE) {
        std::copy_n(c, 2, out);
        return;
    }
    const valeur* finite = std::find_if_not(c, c + 3, is_direction);
    out[0] = c[3];
    out[1] = finite == c + 3 ? c[0] : *finite;
    out[1].info = c[3].info;
}

// Moves a point onto the line through a place.
void project(valeur* point, RPoint place, RPoint direction) {
    const double along = scal(direction, at(*point) - place) / scal(direction, direction);
    put_place(*point, place + along * direction);
}

// A straight arc that reaches infinity runs in rays from its ends: t names the end, 0 or 1, and u
// is how far from it the point lies. Between them it lies at infinity.
void pt_on_rays(const valeur* c, valeur* point, point_param& param, bool find) {
    auto ray = [&](int end) {
        const RPoint d = arc_special(c) != ARC_TWO_RAYS ? at(c[1]) - at(c[end])
                         : end == 0                     ? outwards(c)
                                                        : -outwards(c);
        return d / norm(d);
    };
    double nearest = std::numeric_limits<double>::infinity();
    for (int end : {0, 2}) {
        if (!find || is_direction(c[end])) continue;
        const RPoint from_end = at(*point) - at(c[end]);
        const double along = std::max(scal(from_end, ray(end)), 0.);
        const double distance = norm(from_end - along * ray(end));
        if (distance < nearest) nearest = distance, param.t = end / 2, param.u = along;
    }
    // Files hold the direction of a point at infinity as its place.
    if (find && reading.en_lecture && nearest > 1e-3) param.t = 0.5;
    if (param.t != 0 && param.t != 1) {
        put_direction(*point, perpendicular(at(c[3])));
        return;
    }
    const int end = param.t == 0 ? 0 : 2;
    *point = c[end];
    if (!is_direction(c[end])) put(*point, at(c[end]) + param.u * ray(end));
}

// The fraction of a round arc at which it comes nearest to a place.
double nearest_fraction(const valeur* c, RPoint place) {
    const RPoint centre = at(c[3]), w = place - centre;
    valeur p;
    put(p, centre + (is_null(w) ? 0 : c[3].info.rayon / norm(w)) * w);
    if (not_ptsurarc(p, c)) {  // the nearer end
        const RPoint chord = at(c[2]) - at(c[0]);
        return scal(chord, at(p) - 0.5 * (at(c[0]) + at(c[2]))) >= 0;
    }
    const double sweep = arc_sweep(c), start = angle(at(c[0]) - centre);
    const double turn = positive_turn(std::copysign(1, sweep) * (angle(w) - start));
    // Rounding may put the start itself a whole turn further.
    return turn > (std::abs(sweep) + 2 * pi) / 2 ? 0 : std::min(turn / std::abs(sweep), 1.);
}

bool is_off(const object* obj, int direction, const valeur& p) {
    if (obj->type->number < TYPE_CIRCLE) return off_direction(obj, direction, p);
    return obj->type->number == TYPE_ARC && not_ptsurarc(p, obj->values.data());
}

TMRECT around(RPoint a, RPoint b) {
    return {to_pixel(std::min(a.x, b.x)), to_pixel(std::min(a.y, b.y)),
            to_pixel(std::max(a.x, b.x)), to_pixel(std::max(a.y, b.y))};
}

}  // namespace

arc_kind arc_special(const valeur* c) {
    if (is_direction(c[0]) && is_direction(c[2]))
        return det_norm(c[0], c[2]) < EPSILON ? ARC_LINE : ARC_ROUND;
    if (is_direction(c[0])) return ARC_RAY_FROM_2;
    if (is_direction(c[1])) return ARC_TWO_RAYS;
    if (is_direction(c[2])) return ARC_RAY_FROM_0;
    if (!is_direction(c[3])) return ARC_ROUND;
    return scal(at(c[0]) - at(c[1]), at(c[2]) - at(c[1])) < 0 ? ARC_SEGMENT : ARC_TWO_RAYS;
}

double arc_sweep(const valeur* c) {
    const RPoint centre = at(c[3]);
    const double start = angle(at(c[0]) - centre);
    const double to_middle = positive_turn(angle(at(c[1]) - centre) - start);
    const double to_end = positive_turn(angle(at(c[2]) - centre) - start);
    return to_middle <= to_end ? to_end : to_end - 2 * pi;
}

bool not_ptsurarc(const valeur& p, const valeur* c) {
    if (is_direction(p)) return true;
    auto behind = [&](const valeur& origin, RPoint direction) {
        valeur ray[2] = {origin, {}};
        put(ray[1], direction);
        return not_ptsurdemidroite(p, ray);
    };
    switch (arc_special(c)) {
        case ARC_ROUND:
            return norm(at(p) - at(c[0])) >= AT_END && norm(at(p) - at(c[2])) >= AT_END &&
                   side_of_chord(at(p), c) < 0;
        case ARC_RAY_FROM_2:
            return behind(c[2], at(c[1]) - at(c[2]));
        case ARC_RAY_FROM_0:
            return behind(c[0], at(c[1]) - at(c[0]));
        case ARC_SEGMENT: {
            const valeur ends[2] = {c[0], c[2]};
            return not_ptsursegment(p, ends);
        }
        case ARC_TWO_RAYS:
            return behind(c[0], outwards(c)) && behind(c[2], -outwards(c));
        case ARC_LINE:
            break;
    }
    return false;
}

void DrawTMCercle(DisplayDevice* device, object* circle) {
    const valeur &centre = value_of(circle), &point = value_of(circle, 1);
    const object_settings& look = circle->settings;
    if (point.infini_inexist_indetermine) return;
    if (is_direction(centre))
        return stroke(device, circle, at(point), at(point) + RPoint{centre.v, -centre.h},
                      STROKE_LINE);
    const bool filled = look.visible && raster.draw_fill_object;
    dess_cercle(device, &centre, &point, nullptr, nullptr, get_color_of(circle),
                filled ? get_fillcolor_of(circle) : BLANC, look.thickness, look.dot_style,
                CIRCLE_WHOLE | (filled && look.opaque ? CIRCLE_OPAQUE : 0));
}

void DrawTMArc(DisplayDevice* device, object* arc) {
    if (arc->values.size() < 4) return;
    const valeur* c = arc->values.data();
    const RPoint start = at(c[0]), middle = at(c[1]), end = at(c[2]);
    switch (arc_special(c)) {
        case ARC_LINE:
            return stroke(device, arc, middle, middle + start, STROKE_LINE);
        case ARC_RAY_FROM_2:
            return stroke(device, arc, end, middle, STROKE_RAY);
        case ARC_RAY_FROM_0:
            return stroke(device, arc, start, middle, STROKE_RAY);
        case ARC_SEGMENT:
            return stroke(device, arc, start, end, STROKE_SEGMENT);
        case ARC_TWO_RAYS: {
            const open_pattern pattern;
            pattern.again();
            stroke(device, arc, start, start + outwards(c), STROKE_RAY);
            pattern.again();
            return stroke(device, arc, end, end - outwards(c), STROKE_RAY);
        }
        case ARC_ROUND:
            break;
    }
    const object_settings& look = arc->settings;
    const TMCOLOR fill = get_fillcolor_of(arc);
    if (shows_fill(arc, fill)) fill_arc(device, &c[0], &c[1], &c[2], &c[3], fill, look.opaque);
    dess_cercle(device, &c[0], &c[1], &c[2], &c[3], get_color_of(arc), BLANC, look.thickness,
                look.dot_style, 0);
}

int dist_cercle(object* circle, TMPOINT where) {
    hit.which_part = PART_WHOLE;
    if (circle->flags & (FLAG_INFINITY | FLAG_UNDEFINED)) return 0;
    if (dist_name(circle, where)) return 1;
    const valeur &centre = value_of(circle), &point = value_of(circle, 1);
    if (is_direction(centre)) {
        valeur direction;
        put(direction, perpendicular(at(centre)));
        return dist_pt_vect(point, direction, where);
    }
    return std::abs(norm(at(where) - at(centre)) - point.info.rayon) < defaults.TOLERANCE;
}

int dist_arc(object* arc, TMPOINT where) {
    hit.which_part = PART_WHOLE;
    if (arc->flags & (FLAG_INFINITY | FLAG_UNDEFINED) || arc->values.size() < 4) return 0;
    if (dist_name(arc, where)) return 1;
    const valeur* c = arc->values.data();
    const RPoint p = at(where);
    const double between = scal(at(c[0]) - p, at(c[2]) - p);
    auto on_ray = [&](const valeur& origin) {
        return scal(p - at(origin), at(c[1]) - at(origin)) > 0 && dist_pt_pt(origin, c[1], where);
    };
    switch (arc_special(c)) {
        case ARC_LINE:
            return dist_pt_vect(c[1], c[0], where);
        case ARC_RAY_FROM_2:
            return on_ray(c[2]);
        case ARC_RAY_FROM_0:
            return on_ray(c[0]);
        case ARC_SEGMENT:
            return between < 0 && dist_pt_pt(c[0], c[2], where);
        case ARC_TWO_RAYS:
            return between > 0 && dist_pt_pt(c[0], c[2], where);
        case ARC_ROUND:
            break;
    }
    const RPoint d = p - at(c[3]);
    const double radius = c[3].info.rayon;
    return std::abs(norm(d) - radius) <= defaults.TOLERANCE &&
           side_of_chord(at(c[3]) + (radius / norm(d)) * d, c) > 0;
}

void pt_on_circle(object* circle, valeur* point, point_param& param, ptsurcode code) {
    const valeur &centre = value_of(circle), &start = value_of(circle, 1);
    if (circle->flags & FLAG_INFINITY) {
        put_direction(*point, at(centre));
        return;
    }
    if (is_direction(centre)) return project(point, at(start), {centre.v, -centre.h});
    point->infini_inexist_indetermine = 0;
    // The parameter is the turn that carries the circle's own point there.
    const RPoint u = at(start) - at(centre);
    if (code == PT_FROM_RATIO) {
        const double turn = point->h > 0 ? point->v * 2 * pi / point->h : 0;
        param = {.kept = true, .t = std::cos(turn), .u = std::sin(turn)};
    } else if (code == PT_FROM_POSITION || !param.kept) {
        const double radius = start.info.rayon;
        RPoint w = at(*point) - at(centre);
        if (is_null(w)) w = param.kept ? turned(u, param.t, param.u) : RPoint{1, 1};
        if (radius < EPSILON) return put(*point, at(centre));
        w = w / (norm(w) * radius);
        param = {.kept = true, .t = scal(u, w), .u = det(u, w)};
    }
    put(*point, at(centre) + turned(u, param.t, param.u));
}

void pt_on_arc(object* arc, valeur* point, point_param& param, ptsurcode code) {
    if (arc->values.size() < 4) return;
    const valeur* c = arc->values.data();
    const arc_kind kind = arc_special(c);
    if (kind == ARC_LINE) return project(point, at(c[1]), at(c[0]));
    bool find = code == PT_FROM_POSITION || !param.kept;
    if (code == PT_FROM_RATIO) {
        param.t = point->h > 1 ? point->v / (point->h - 1) : 0;
        param.u = 0;
        find = false;
    }
    param.kept = true;
    if (kind != ARC_ROUND && kind != ARC_SEGMENT) return pt_on_rays(c, point, param, find);
    // It was on a ray: the fraction begins where the point stands now.
    if (std::exchange(param.u, 0) != 0) find = true;
    if (kind == ARC_SEGMENT) {
        const RPoint d = at(c[2]) - at(c[0]);
        if (find) param.t = std::clamp(scal(at(*point) - at(c[0]), d) / scal(d, d), 0., 1.);
        put_place(*point, at(c[0]) + param.t * d);
        return;
    }
    if (find) param.t = nearest_fraction(c, at(*point));
    const RPoint centre = at(c[3]);
    const double a = angle(at(c[0]) - centre) + param.t * arc_sweep(c);
    put_place(*point, centre + c[3].info.rayon * RPoint{std::cos(a), std::sin(a)});
}

short calcinter_cerclearc(object* self, object* other, valeur out[2], std::uint32_t number,
                          inter_info* all) {
    const int type = self->type->number, other_type = other->type->number;
    if ((type != TYPE_CIRCLE && type != TYPE_ARC) || other_type < TYPE_SEGMENT || other_type > type)
        return INTER_ASK_OTHER;

    const bool round = other_type >= TYPE_CIRCLE;
    const bool several = number == INTER_ALL || number == INTER_NEAR || number == INTER_BOTH;
    valeur circle[2], line[2];
    circle_form(self, circle);
    if (round) circle_form(other, line);
    auto crossings = [&](int j, std::vector<valeur>& row) {
        row.resize(2);
        const bool meet = round ? calc_intercercer(line, circle, row.data(), INTER_ROW)
                                : direction_of(other, j, line) &&
                                      calc_interdrcer(line, circle, row.data(), INTER_ROW);
        // A circle that has become a straight line meets others once; the other crossing went to
        // infinity with its centre.
        if (several && !round && is_direction(circle[0]))
            row[scal(at(line[1]), at(circle[0])) > 0].infini_inexist_indetermine |= VAL_UNDEFINED;
        for (valeur& p : row)
            if (!meet || is_off(self, 0, p) || is_off(other, j, p))
                p.infini_inexist_indetermine |= VAL_UNDEFINED;
    };
    return answer_from_rows(round ? 1 : nb_dir_possible(other), out, number, all, crossings);
}

TMRECT getArcLimitRectangle(object* arc) {
    constexpr TMRECT everywhere{-32000, -32000, 32000, 32000};
    if (arc->values.size() < 4) return everywhere;
    const valeur* c = arc->values.data();
    switch (arc_special(c)) {
        case ARC_SEGMENT:
            return around(at(c[0]), at(c[2]));
        case ARC_ROUND:
            break;
        default:
            return everywhere;
    }
    TMRECT box = around(at(c[0]), at(c[2]));
    auto reaches = [&](double dx, double dy) {
        valeur extreme;
        put(extreme, at(c[3]) + c[3].info.rayon * RPoint{dx, dy});
        return !not_ptsurarc(extreme, c);
    };
    double r = c[3].info.rayon;
    if (reaches(-1, 0)) box.left = to_pixel(c[3].h - r);
    if (reaches(1, 0)) box.right = to_pixel(c[3].h + r);
    if (reaches(0, -1)) box.top = to_pixel(c[3].v - r);
    if (reaches(0, 1)) box.bottom = to_pixel(c[3].v + r);
    return box;
}

}  // namespace tirva
