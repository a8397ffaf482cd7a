#include "conics/curve_strokes.h"

#include "base/palette.h"
#include "base/vectors.h"
#include "figure/device.h"
#include "platform/graf_port.h"
#include "rendering/layers_state.h"
#include "rendering/lines.h"
#include "rendering/pixels.h"

#include <algorithm>
#include <vector>

namespace tirva {

namespace {

// Cuts a chord to a wide surrounding of the device: pens are slow far outside. False when all of it
// is there.
bool cut(const DisplayDevice* device, RPoint& a, RPoint& b) {
    const TMRECT& area = device->portRect;
    const double margin = 100 + area.right - area.left;
    double from = 0, to = 1;
    auto between = [&](double start, double d, double least, double greatest) {
        const double t0 = ((d < 0 ? greatest : least) - start) / d,
                     t1 = ((d < 0 ? least : greatest) - start) / d;
        if (d == 0 ? start < least || start > greatest : !(t0 <= t1)) to = -1;
        if (d != 0) from = std::max(from, t0), to = std::min(to, t1);
    };
    const RPoint start = a, d = b - a;
    between(a.x, d.x, area.left - margin, area.right + margin);
    between(a.y, d.y, area.top - margin, area.bottom + margin);
    if (!(from <= to)) return false;
    if (from > 0) a = start + from * d;
    if (to < 1) b = start + to * d;
    return true;
}

void pen_stroke(DisplayDevice* device, std::span<const RPoint> points, const TMPen& pen) {
    device->dc->selectPen(pen);
    std::vector<RPoint> run;
    auto finish = [&] {
        if (run.size() > 1) device->dc->polyline(run);
        run.clear();
    };
    auto place = [&](RPoint p) {
        return device->ratio * RPoint{p.x - device->portRect.left, p.y - device->portRect.top};
    };
    for (std::size_t i = 1; i < points.size(); ++i) {
        RPoint a = points[i - 1], b = points[i];
        if (!cut(device, a, b)) {
            finish();
            continue;
        }
        if (run.empty()) run.push_back(place(a));
        run.push_back(place(b));
        if (b.x != points[i].x || b.y != points[i].y) finish();
    }
    finish();
}

}  // namespace

void draw_curve(DisplayDevice* device, std::span<const RPoint> points, TMCOLOR colour,
                unsigned char thickness, dot style) {
    if (has_pixels(device)) {
        for (std::size_t i = 1; i < points.size(); ++i)
            dess_droite(device, points[i - 1].x, points[i - 1].y, points[i].x, points[i].y, colour,
                        thickness, style, STROKE_SEGMENT);
        return;
    }
    if (!device->dc) return;
    if (raster.marching_ants) {
        raster.with_dotted = 0;
        pen_stroke(device, points, stroke_pen(device, BLANC, thickness, base_dotted_style[0]));
        style = dotted_for_ants;
    }
    pen_stroke(device, points, stroke_pen(device, colour, thickness, style));
    raster.with_dotted = 0;
    layers.offscreenhaschanged = true;
}

}  // namespace tirva
