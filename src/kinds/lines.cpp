#include "kinds/lines.h"

#include "base/numbers.h"
#include "base/palette.h"
#include "base/screen.h"
#include "base/strings.h"
#include "figure/geometry.h"
#include "figure/hit_state.h"
#include "figure/reading.h"
#include "figure/registry.h"
#include "figure/state.h"
#include "figure/tool_state.h"
#include "kinds/points.h"
#include "kinds/strokes.h"
#include "platform/commands.h"
#include "rendering/devices.h"
#include "rendering/images.h"
#include "rendering/layers.h"
#include "rendering/layers_state.h"
#include "rendering/lines.h"
#include "rendering/marks.h"
#include "rendering/raster_state.h"
#include "rendering/warp.h"
#include "texts/drawing.h"

#include <algorithm>
#include <array>
#include <limits>
#include <numbers>
#include <utility>

namespace tirva {

namespace {

enum { NAME_LINE_END = 22 };  // place in type_str

// Vertices of a polygon; its last cell repeats the first.
int vertex_count(const object* polygon) {
    return std::max(int(polygon->values.size()) - 1, 0);
}

// Head with its tip pointing along a direction.
void arrow(DisplayDevice* device, const object* obj, RPoint place, RPoint direction) {
    dess_fleche(device, place.x, place.y, get_color_of(obj), 0,
                GetAngleDegrees(direction.x, direction.y), obj->settings.thickness != 0);
}

void segment_marks(DisplayDevice* device, const object* segment, RPoint a, RPoint b, int marks) {
    if (is_null(a - b)) return;
    const RPoint exact_step = (3 / norm(a - b)) * (a - b);
    const RPoint step{std::floor(exact_step.x + 0.5), std::floor(exact_step.y + 0.5)};
    RPoint place = 0.5 * (a + b) - ((marks - 1) / 2.) * step;
    for (int i = 0; i < marks; i++, place = place + step)
        DrawTMMotif(device, place.x, place.y, GetAngleDegrees(step.x, step.y), 0,
                    get_color_of(segment) == BLANC ? BLANC : NOIR, MARK_BIG_DASH);
}

// False when it can't be shown: no perspective leads to a quadrilateral that isn't convex.
bool polygon_image(DisplayDevice* device, object* polygon, int vertices) {
    const valeur* v = polygon->values.data();
    const RPoint last = vertices > 3 ? at(v[3]) : at(v[2]) + at(v[0]) - at(v[1]);
    std::array<TMPOINT, 4> corners;
    std::size_t i = 0;
    for (RPoint corner : {at(v[1]), at(v[2]), last, at(v[0])})
        corners[i++] = device_point(device, corner.x, corner.y);
    if (raster.doProjectif && !is_convex(corners)) return false;
    if (polygon->settings.opaque && device->dc)
        FillPolygonTMColor(*device->dc, corners, BLANC, true);
    DrawTM4PolygonBitmap(device, polygon, corners.data());
    return true;
}

void fill_inside(DisplayDevice* device, const object* polygon, int vertices) {
    const TMCOLOR colour = get_fillcolor_of(polygon);
    if (!polygon->settings.visible || !shows_fill(polygon, colour)) return;
    std::vector<RPoint> corners;
    for (int i = 0; i < vertices; i++) corners.push_back(at(polygon->values[i]));
    fill_polygon(device, corners, colour, polygon->settings.opaque);
}

// Smart lines show the stretch that carries their points and a margin at each end.
// Places are pixels along the direction, counted from cell 0.
struct stretch {
    double from = 0, to = 0;
};

void extend(stretch& s, const object* line, const object* point) {
    if (!point->settings.visible || point->flags & (FLAG_UNDEFINED | FLAG_INFINITY)) return;
    const RPoint d = at(line->values[1]);
    const double place = scal(d, at(value_of(point)) - at(line->values[0])) / norm(d);
    s.from = std::min(s.from, place);
    s.to = std::max(s.to, place);
}

// The stretch from one given to all points on the line and its crossings.
stretch with_points(const object* line, stretch s) {
    for (const object* child : line->children)
        if (child->construction == &classe_ptsur)
            extend(s, line, child);
        else if (child->construction == &classe_intersection)
            for (const object* crossing : child->children)
                if (crossing->construction == &classe_ptint) extend(s, line, crossing);
    return s;
}

// An end that the user pulled out keeps its place; pulled inside, it goes back to the default.
void keep_end(double& margin, RPoint kept, RPoint end, RPoint other_end, double default_margin) {
    const RPoint along = other_end - end;
    const bool inside = std::abs(scal(along, kept - other_end)) < scal(along, along);
    const double now = inside ? default_margin : norm(kept - end) / screen.PixelPerCm;
    if (std::abs(now - margin) > 1e-9) margin = now;  // else files would differ by rounding
}

// A new line through one point reaches as far as its preview did.
double first_reach(const object* line) {
    const double previewed = line->settings.smartline_length[1];
    return line->parents.size() == 1 && previewed > 0
               ? previewed
               : defaults.def_sett[SETT_LINE].settings.smartline_length[0];
}

void update_line_margins(object* line, RPoint p, RPoint q) {
    double* margin = line->settings.smartline_length;
    const double* usual = defaults.def_sett[SETT_LINE].settings.smartline_length;
    if (margin[0] < 0) {
        const bool known = usual[0] > 0.01 || line->parents.size() == 2;
        margin[0] = known ? usual[0] : 0.1;
        margin[1] = known ? first_reach(line) : 0.1;
    } else if (!line->settings.smartline_pending) {
        keep_end(margin[0], at(line->values[2]), p, q, usual[0]);
        keep_end(margin[1], at(line->values[3]), q, p, usual[0]);
    }
    line->settings.smartline_pending = false;
}

void update_ray_margin(object* ray, RPoint p, RPoint q) {
    double* margin = ray->settings.smartline_length;
    const double* usual = defaults.def_sett[SETT_LINE].settings.smartline_length;
    const bool fresh = margin[0] < 0 || ray->settings.smartline_pending;
    if (margin[0] < 0)
        margin[0] = first_reach(ray);
    else if (!fresh)
        keep_end(margin[0], at(ray->values[2]), q, p, usual[0]);
    if (fresh && margin[0] <= 0.01) margin[0] = margin[1] = 0.1;
    ray->settings.smartline_pending = false;
}

// Whether only the stretch with its points shows. An image of another kind may lack the cells for
// its ends.
bool is_cut(const object* line) {
    const std::size_t cells = is_type(line, TYPE_LINE) ? 4 : 3;
    return line->settings.smartline_type && line->values.size() >= cells &&
           !is_null(at(value_of(line, 1)));
}

bool is_on_segment(const valeur& a, const valeur& b, TMPOINT where) {
    return scal(at(a) - at(where), at(b) - at(where)) <= 0 && dist_pt_pt(a, b, where);
}

// An image laid along the segment, as long as it and as wide as its proportions give.
bool is_on_image(const object* segment, TMPOINT where) {
    const RPoint a = at(value_of(segment)), d = at(value_of(segment, 1)) - a, c = at(where) - a;
    const double half_width = segment->image->height / 2. / std::max(segment->image->width, 1);
    const double along = scal(c, d) / scal(d, d), across = det(d, c) / scal(d, d);
    return along >= 0 && along <= 1 && std::abs(across) <= half_width;
}

bool hit_smart_end(object* line, std::size_t cell, int part, TMPOINT where) {
    if (!line->settings.smartline_type || tool.current_tool != TOOL_POINTER ||
        !dist_pt(value_of(line, cell), where))
        return false;
    name_hit(line, type_str[NAME_LINE_END]);
    hit.which_part = part;
    return true;
}

// Sets t to the place of p between two points, in the coordinate in which they differ more.
double ratio_of(RPoint p, RPoint a, RPoint b) {
    const bool level = std::abs(b.y - a.y) < std::abs(b.x - a.x);
    return level ? (p.x - a.x) / (b.x - a.x) : (p.y - a.y) / (b.y - a.y);
}

// The parameter, kept or found from the point's position.
template <typename Find>
void keep(point_param& param, ptsurcode code, Find find) {
    if (code == PT_FROM_POSITION || !param.kept) param.t = find();
    param.kept = true;
}

// Lines through two points: the parameter is the ratio between them. When one of these lies at
// infinity the ratio leads there too, unless the point was put on the line meanwhile: then u is its
// distance from the other one.
void pt_on_two_points(const object* line, valeur* point, point_param& param, ptsurcode code) {
    const valeur &a = parent_value(line, 0), &b = parent_value(line, 1);
    const bool far_a = is_at_infinity(line->parents[0]), far_b = is_at_infinity(line->parents[1]);
    if (far_a != far_b) {
        const RPoint near = at(far_a ? b : a), d = at(far_a ? a : b) / norm(at(far_a ? a : b));
        if (code == PT_FROM_POSITION || !param.kept) {
            const RPoint from_near = at(*point) - near;
            const bool on_line = std::abs(det(d, from_near)) < 1e-3;
            // Files hold the direction of a point at infinity as its place.
            param.u = reading.en_lecture && !on_line ? 0 : scal(d, from_near);
            param.kept = true;
        }
        if (param.u != 0) return put_place(*point, near + param.u * d);
        *point = far_a ? a : b;
    } else {
        if (std::exchange(param.u, 0) != 0) code = PT_FROM_POSITION;
        keep(param, code, [&] { return ratio_of(at(*point), at(a), at(b)); });
        if (line->type->number == TYPE_RAY) param.t = std::max(param.t, 0.);
        put_place(*point, at(a) + param.t * (at(b) - at(a)));
    }
    if (far_a || far_b) point->infini_inexist_indetermine = VAL_DIRECTION;
}

// Point k of N, about 10 centimetres apart near cell 0 and ever farther towards infinity.
void pt_on_line_from_ratio(const object* line, valeur* point) {
    using std::numbers::pi;
    const double n = point->h, k = point->v;
    const bool ray = line->type->number == TYPE_RAY;
    const RPoint p = at(value_of(line)), d = at(value_of(line, 1));
    if (is_at_infinity(line)) {
        const double a = (k - n / 2) * 2 * pi / n;
        put_direction(*point, turned(p, std::cos(a), std::sin(a)));
    } else if ((k == 0 && !ray) || k == n) {
        put_direction(*point, d);
    } else {
        const double spread = ray ? std::tan(k * pi / (2 * n)) : std::tan((k - n / 2) * pi / n);
        put_place(*point, p + (10 * screen.PixelPerCm * spread / norm(d)) * d);
    }
}

}  // namespace

bool dist_pt_vect(const valeur& point, const valeur& direction, TMPOINT where) {
    const RPoint d = at(direction);
    const double across = det(d, at(where) - at(point));
    return !is_direction(point) && scal(d, d) > EPSILON &&
           across * across / scal(d, d) < defaults.TOLERANCE * defaults.TOLERANCE;
}

bool dist_pt_pt(const valeur& a, const valeur& b, TMPOINT where) {
    if (is_direction(a) || is_direction(b)) return false;
    const RPoint d = at(b) - at(a);
    if (!(scal(d, d) > EPSILON)) return dist_pt(a, where);
    valeur direction;
    put(direction, d);
    return dist_pt_vect(a, direction, where);
}

void settle_line_ends(object* line) {
    if (!is_type(line, TYPE_LINE, TYPE_RAY) || !is_cut(line)) return;
    const RPoint origin = at(value_of(line)), d = at(value_of(line, 1)), unit = d / norm(d);
    const bool ray = is_type(line, TYPE_RAY);
    const bool two_points =
        line->parents.size() != 1 && (ray || line->construction == &classe_droite);
    const stretch s = with_points(line, {0, two_points ? norm(d) : 0});
    const RPoint p = origin + s.from * unit, q = origin + s.to * unit;
    const double* margin = line->settings.smartline_length;
    if (ray) {
        if (!build.drag_en_cours) update_ray_margin(line, origin, q);
        put(line->values[2], q + margin[0] * screen.PixelPerCm * unit);
    } else {
        if (!build.drag_en_cours) update_line_margins(line, p, q);
        put(line->values[2], p - margin[0] * screen.PixelPerCm * unit);
        put(line->values[3], q + margin[1] * screen.PixelPerCm * unit);
    }
}

void DrawTMSegment(DisplayDevice* device, object* segment) {
    if (has_image(segment)) return DrawTMSegmentBitmap(device, segment);
    const RPoint a = at(value_of(segment)), b = at(value_of(segment, 1));
    stroke(device, segment, a, b, STROKE_SEGMENT);
    const int marks = segment->settings.graph_type;
    if (marks && marks != 255 && !layers.dans_canvas) segment_marks(device, segment, a, b, marks);
}

void DrawTMVecteur(DisplayDevice* device, object* vector) {
    if (has_image(vector)) return DrawTMSegmentBitmap(device, vector);
    const RPoint a = at(value_of(vector)), b = at(value_of(vector, 1)), d = b - a;
    // The head is drawn around its middle, so that its tip lands on the end. The shaft stops there:
    // it would blunt the tip.
    const double half = vector->settings.thickness ? 6 : 3, length = norm(d);
    const RPoint head = b - (half / length) * d;
    stroke(device, vector, a, length > half ? head : b, STROKE_SEGMENT);
    if (!is_null(d)) arrow(device, vector, head, d);
}

void DrawTMPolygone(DisplayDevice* device, object* polygon) {
    const int n = vertex_count(polygon);
    if (n >= 3 && has_image(polygon) && polygon_image(device, polygon, n)) return;
    const open_pattern pattern;
    fill_inside(device, polygon, n);
    for (int i = 0; i < n; i++) {
        pattern.again();
        stroke(device, polygon, at(polygon->values[i]), at(polygon->values[i + 1]), STROKE_SEGMENT);
    }
}

void DrawTMDroite(DisplayDevice* device, object* line) {
    const RPoint origin = at(value_of(line)), d = at(value_of(line, 1));
    if (!is_cut(line)) return stroke(device, line, origin, origin + d, STROKE_LINE);
    settle_line_ends(line);
    const RPoint start = at(line->values[2]), end = at(line->values[3]);
    stroke(device, line, start, end, STROKE_SEGMENT);
    if (line->settings.smartline_type == 2) {
        arrow(device, line, start, start - end);
        arrow(device, line, end, end - start);
    }
}

void DrawTMDemiDroite(DisplayDevice* device, object* ray) {
    const RPoint origin = at(value_of(ray)), d = at(value_of(ray, 1));
    if (!is_cut(ray)) {
        const bool whole = !ray->parents.empty() && is_at_infinity(ray->parents[0]);
        return stroke(device, ray, origin, origin + d, whole ? STROKE_LINE : STROKE_RAY);
    }
    settle_line_ends(ray);
    const RPoint end = at(ray->values[2]);
    stroke(device, ray, origin, end, STROKE_SEGMENT);
    if (ray->settings.smartline_type == 2) arrow(device, ray, end, d);
}

int dist_segment(object* segment, TMPOINT where) {
    hit.which_part = PART_WHOLE;
    if (segment->flags & (FLAG_INFINITY | FLAG_UNDEFINED)) return 0;
    if (dist_name(segment, where)) return 1;
    if (has_image(segment)) return is_on_image(segment, where);
    const valeur &a = value_of(segment), &b = value_of(segment, 1);
    return dist_pt(a, where) || dist_pt(b, where) || is_on_segment(a, b, where);
}

int dist_polygone(object* polygon, TMPOINT where) {
    hit.which_part = PART_WHOLE;
    if (polygon->flags & (FLAG_INFINITY | FLAG_UNDEFINED)) return 0;
    if (dist_name(polygon, where)) return 1;
    for (int i = 0; i < vertex_count(polygon); i++) {
        const valeur &a = polygon->values[i], &b = polygon->values[i + 1];
        if (dist_pt(a, where) || dist_pt(b, where) || is_on_segment(a, b, where)) {
            hit.which_part = i;
            return 1;
        }
    }
    return 0;
}

int dist_droite(object* line, TMPOINT where) {
    hit.which_part = PART_WHOLE;
    name_hit(line, {});
    if (line->flags & (FLAG_INFINITY | FLAG_UNDEFINED)) return 0;
    if (dist_name(line, where)) return 1;
    if (hit_smart_end(line, 2, 1, where) || hit_smart_end(line, 3, 2, where)) return 1;
    if (!dist_pt_vect(value_of(line), value_of(line, 1), where)) return 0;
    if (line->settings.smartline_type && line->values.size() >= 4 &&
        scal(at(line->values[2]) - at(where), at(line->values[3]) - at(where)) > 0)
        return 0;
    return 1;
}

int dist_demidroite(object* ray, TMPOINT where) {
    hit.which_part = PART_WHOLE;
    name_hit(ray, {});
    if (ray->flags & (FLAG_INFINITY | FLAG_UNDEFINED)) return 0;
    if (dist_name(ray, where)) return 1;
    if (hit_smart_end(ray, 2, 1, where)) return 1;
    const RPoint from_origin = at(where) - at(value_of(ray));
    if (!(scal(from_origin, at(value_of(ray, 1))) > 0) ||
        !dist_pt_vect(value_of(ray), value_of(ray, 1), where))
        return 0;
    if (ray->settings.smartline_type && ray->values.size() >= 3 &&
        scal(from_origin, at(where) - at(ray->values[2])) > 0)
        return 0;
    return 1;
}

void pt_on_segment(object* segment, valeur* point, point_param& param, ptsurcode code) {
    const RPoint a = at(value_of(segment)), b = at(value_of(segment, 1));
    if (code == PT_FROM_RATIO) {
        param.t = point->h > 1 ? point->v / (point->h - 1) : 0;
        param.kept = true;
    }
    keep(param, code,
         [&] { return is_null(b - a) ? 0 : std::clamp(ratio_of(at(*point), a, b), 0., 1.); });
    put_place(*point, a + param.t * (b - a));
}

void pt_on_polygone(object* polygon, valeur* point, point_param& param, ptsurcode code) {
    const int n = vertex_count(polygon);
    if (n == 0) return;
    if (code == PT_FROM_RATIO) {
        param.t = point->v * n / point->h;
        param.kept = true;
    }
    keep(param, code, [&] {
        double nearest = std::numeric_limits<double>::infinity(), found = 0;
        for (int i = 0; i < n; i++) {
            const RPoint a = at(polygon->values[i]), d = at(polygon->values[i + 1]) - a;
            const double length = scal(d, d);
            const double f =
                length < EPSILON ? 0.5 : std::clamp(scal(d, at(*point) - a) / length, 0., 1.);
            const double distance = norm(a + f * d - at(*point));
            if (distance < nearest) nearest = distance, found = i + f;
        }
        return found;
    });
    const double whole = std::floor(param.t);
    const int side = to_int(std::fmod(std::fmod(whole, n) + n, n));
    const RPoint a = at(polygon->values[side]), b = at(polygon->values[side + 1]);
    put_place(*point, a + (param.t - whole) * (b - a));
}

void pt_on_line(object* line, valeur* point, point_param& param, ptsurcode code) {
    if (code == PT_FROM_RATIO) {
        pt_on_line_from_ratio(line, point);
        if (is_direction(*point)) return;
        code = PT_FROM_POSITION;
    }
    const bool ray = line->type->number == TYPE_RAY;
    if ((line->construction == &classe_droite || line->construction == &classe_demidroite) &&
        line->parents.size() == 2)
        return pt_on_two_points(line, point, param, code);
    if (is_at_infinity(line)) {
        point->infini_inexist_indetermine = VAL_DIRECTION;
        return;
    }
    const RPoint p = at(value_of(line)), d = at(value_of(line, 1));
    keep(param, code, [&] {
        const double u = ratio_of(at(*point), p, p + d);
        return (ray ? std::max(u, 0.) : u) * norm(d);
    });
    put_place(*point, p + (param.t / norm(d)) * d);
}

int pt_on_polygon_side(const object* point) {
    return point->param.kept ? to_int(std::floor(point->param.t)) : 0;
}

}  // namespace tirva
