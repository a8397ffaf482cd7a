#include "kinds/axes.h"

#include "base/numbers.h"
#include "base/palette.h"
#include "base/screen.h"
#include "base/strings.h"
#include "figure/file_codes.h"
#include "figure/geometry.h"
#include "figure/hit_state.h"
#include "figure/reading.h"
#include "figure/registry.h"
#include "figure/state.h"
#include "figure/tool_state.h"
#include "kinds/lines.h"
#include "kinds/strokes.h"
#include "platform/commands.h"
#include "platform/figure_view.h"
#include "rendering/fonts.h"
#include "rendering/layers.h"
#include "rendering/layers_state.h"
#include "rendering/marks.h"
#include "texts/drawing.h"
#include "texts/locale.h"

#include <algorithm>
#include <limits>

namespace tirva {

namespace {

constexpr double CLOSEST_MARKS = 5;  // pixels; nothing is drawn or hit when they lie closer

bool is_polar(const object* axes) {
    return axes->math_info.typeunite() != 0;
}

RPoint graduation(const valeur& axis) {
    return graduation_unit(axis.info.entier) * at(axis);
}

// The offscreen layers may be larger than the view; axes end at the view's border.
TMRECT drawn_area(const DisplayDevice* device) {
    TMRECT area = device->portRect;
    const TMRECT& shown = layers.current_window_draw_rect;
    const bool layer = device == layers.staticdisplaydevice || device == layers.movingdisplaydevice;
    if (!layer || shown.right <= shown.left) return area;
    area.right = area.left + shown.right - shown.left;
    area.bottom = area.top + shown.bottom - shown.top;
    return area;
}

// Where an axis leaves the area in its own direction; false when it doesn't cross the area.
bool interAxesClip(RPoint origin, RPoint d, const TMRECT& area, RPoint& end) {
    if (is_null(d)) return false;
    const int margin = printingInProgress() ? 1 : 11;
    double enters = -std::numeric_limits<double>::infinity(), leaves = -enters;
    auto cut = [&](double start, double step, double least, double greatest) {
        if (std::abs(step) <= EPSILON) return start >= least && start <= greatest;
        const auto [in, out] = std::minmax({(least - start) / step, (greatest - start) / step});
        enters = std::max(enters, in);
        leaves = std::min(leaves, out);
        return true;
    };
    if (!cut(origin.x, d.x, area.left + margin, area.right - margin) ||
        !cut(origin.y, d.y, area.top + margin, area.bottom - margin) || !(enters < leaves))
        return false;
    end = origin + leaves * d;
    return true;
}

void draw_axis(DisplayDevice* device, object* axes, int axis, const TMRECT& area, char letter) {
    const RPoint origin = at(value_of(axes)), d = at(value_of(axes, axis));
    RPoint end;
    if (!interAxesClip(origin, d, area, end)) return;
    stroke(device, axes, origin, origin + d, STROKE_LINE);
    const TMCOLOR marks = get_color_of(axes) == BLANC ? BLANC : ROUGE;
    draw_grad(device, origin.x, origin.y, d.x, d.y, marks, value_of(axes, axis).info.entier);
    const bool thick = axes->settings.thickness != 0;
    if (!is_polar(axes)) end = end - ((thick ? 6 : 3) / norm(d)) * d;
    dess_fleche(device, end.x, end.y, marks, letter, GetAngleDegrees(d.x, d.y),
                thick && !is_polar(axes));
}

// What hints call the axis that was hit, or both when a click takes both.
const std::string& axis_name(bool one_axis) {
    const bool builds = build.default_const && build.default_const != &classe_grid;
    return builds || one_axis ? axe_type_str : axes_type_str;
}

// The first time a point is put on axes: which axis, and whether it keeps to the graduations.
void choose_axis(object* axes, const valeur& point, point_param& param) {
    const HitState before = hit;
    dist_axe(axes, {to_pixel(point.h), to_pixel(point.v)});
    param.axis = hit.which_part == PART_AXIS_Y || hit.which_part == PART_UNIT_Y;
    const bool old_file = reading.en_lecture && reading.file_version != VERSION_CURRENT;
    param.on_graduation = !old_file && !build.lieu_en_cours &&
                          (hit.which_part == PART_UNIT_X || hit.which_part == PART_UNIT_Y);
    hit = before;
}

}  // namespace

double graduation_unit(int code) {
    const int parts = code & 7;
    return code == 1 || parts == 0 ? 1 : std::pow(10, code >> 3) / parts;
}

bool are_folded_axes(const object* obj) {
    constexpr std::uint32_t nowhere = FLAG_UNDEFINED | FLAG_INFINITY;
    return obj->type->number == TYPE_AXES && obj->flags & FLAG_UNDEFINED &&
           std::ranges::none_of(obj->parents, [](const object* p) { return p->flags & nowhere; });
}

void DrawTMAxe(DisplayDevice* device, object* axes) {
    const TMRECT area = drawn_area(device);
    const open_pattern pattern;
    pattern.again();
    draw_axis(device, axes, 1, area, is_polar(axes) ? 'r' : 'x');
    if (is_polar(axes)) return;
    pattern.again();
    draw_axis(device, axes, 2, area, 'y');
}

void draw_grad(DisplayDevice* device, double ox, double oy, double ux, double uy, TMCOLOR colour,
               int code) {
    const double unit = graduation_unit(code);
    const RPoint origin{ox, oy}, step = unit * RPoint{ux, uy};
    if (!(norm(step) >= CLOSEST_MARKS) || !std::isfinite(norm1(step)) || !can_count_from(origin))
        return;
    const TMRECT& area = device->portRect;
    const bool level = std::abs(uy) < std::abs(ux);
    const auto [first, last] =
        level ? std::minmax({(area.left - ox) / step.x, (area.right - ox) / step.x})
              : std::minmax({(area.top - oy) / step.y, (area.bottom - oy) / step.y});
    const int angle = GetAngleDegrees(ux, uy);
    for (double k = std::ceil(first); k <= last; k++) {
        const RPoint mark = origin + k * step;
        DrawTMMotif(device, mark.x, mark.y, angle, 0, colour, MARK_DASH);
        if (k != 1) continue;
        std::string label = number_text(unit, "%g");
        nombre_fromUS2Lang(label);
        SelectFontDD(device, defaults.def_sett[SETT_NUMBER].style);
        DrawStringTMColorDD(device, to_pixel(mark.x + 2), to_pixel(mark.y + 2) + device->fi.ascent,
                            label, colour);
    }
}

int dist_axe(object* axes, TMPOINT where) {
    hit.which_part = PART_WHOLE;
    if (is_at_infinity(axes)) return 0;
    if (dist_name(axes, where)) return 1;
    const valeur& origin = value_of(axes);
    const bool points = tool.current_tool == TOOL_POINTER;
    for (int axis = is_polar(axes) ? 1 : 2; axis > 0; axis--) {
        const RPoint step = graduation(value_of(axes, axis)), from = at(where) - at(origin);
        if (!(norm(step) >= CLOSEST_MARKS)) continue;
        const double k = std::floor(scal(from, step) / scal(step, step) + 0.5);
        if (k != 0 && norm1(k * step - from) < defaults.TOLERANCE) {
            hit.which_part = axis == 1 ? PART_UNIT_X : PART_UNIT_Y;
            hit.pgrille = k;
            name_hit(axes, points ? unit_str : axis_name(false));
            return 1;
        }
        if (dist_pt_vect(origin, value_of(axes, axis), where)) {
            hit.which_part = axis == 1 ? PART_AXIS_X : PART_AXIS_Y;
            name_hit(axes, axis_name(points && axis == 2));
            return 1;
        }
    }
    return 0;
}

void pt_on_axes(object* axes, valeur* point, point_param& param, ptsurcode code) {
    if (!param.kept && code != PT_FROM_RATIO) code = PT_FROM_POSITION;
    if (!param.kept) choose_axis(axes, *point, param);
    param.kept = true;
    const valeur& axis = value_of(axes, param.axis + 1);
    const RPoint origin = at(value_of(axes)), d = at(axis);
    const double unit = graduation_unit(axis.info.entier);
    point->infini_inexist_indetermine = 0;
    if (is_null(d) || (is_at_infinity(axes) && code != PT_FROM_RATIO)) {
        point->infini_inexist_indetermine = is_null(d) ? VAL_UNDEFINED : VAL_DIRECTION;
        return;
    }
    if (code == PT_FROM_RATIO) {
        const double count = point->h, k = point->v;
        if (param.on_graduation) {
            param.t = (k - count / 2) * unit;
        } else if (k == 0 || k == count) {
            put_direction(*point, k == 0 ? -d : d);
            return;
        } else {
            param.t =
                std::tan((k / count - 0.5) * std::numbers::pi) / norm(d) * screen.PixelPerCm * 10;
        }
    } else if (code == PT_FROM_POSITION) {
        const bool level = std::abs(d.y) < std::abs(d.x);
        param.t = level ? (point->h - origin.x) / d.x : (point->v - origin.y) / d.y;
        // In a file it may stand on a mark of former graduations, and stays there.
        const double mark = std::floor(param.t / unit + 0.5) * unit;
        if (param.on_graduation && (!reading.en_lecture || std::abs(param.t - mark) < 1e-6))
            param.t = mark;
    }
    put(*point, origin + param.t * d);
}

void axe_info_to_mathinfo(object* point) {
    if (!point->param.kept) return;
    point->math_info.index(point->param.axis + 1);
    point->math_info.force_grad(point->param.on_graduation);
}

void mathinfo_to_axe_info(object* point) {
    point->param = {.kept = true,
                    .t = 2.5,
                    .axis = static_cast<unsigned char>(point->math_info.index() != 1),
                    .on_graduation = static_cast<unsigned char>(point->math_info.force_grad())};
}

}  // namespace tirva
