// Crossing two conics, sampling a locus, drawing a conic across a view of 1280 x 800.
#include "bench/scene.h"
#include "conics/conics.h"
#include "conics/intersections.h"
#include "conics/loci.h"
#include "conics/state.h"
#include "figure/codes.h"
#include "figure/compute.h"
#include "figure/device.h"
#include "qt/qt_graf_port.h"

#include <benchmark/benchmark.h>

#include <QImage>
#include <QPainter>

namespace tirva {
namespace {

struct scene : bench_scene {
    object* ellipse(double x, double y, double a, double b) {
        return make(classe_conic, {{point(x + a, y)},
                                   {point(x, y + b)},
                                   {point(x - a, y)},
                                   {point(x, y - b)},
                                   {point(x + 0.6 * a, y + 0.8 * b)}});
    }
};

void cross_two_conics(benchmark::State& state) {
    scene s;
    object *one = s.ellipse(600, 400, 400, 200), *other = s.ellipse(620, 390, 200, 350);
    valeur found[2];
    for (auto _ : state) {
        if (calcinter_conic(one, other, found, 3 << 16, nullptr) != INTER_FOUND)
            state.SkipWithError("they have four crossings");
        benchmark::DoNotOptimize(found);
    }
}
BENCHMARK(cross_two_conics);

// The driving point, ten objects built one on the other, and the traced point.
void sample_locus(benchmark::State& state) {
    scene s;
    object* circle = s.make(classe_cercle, {{s.point(300, 300)}, {s.point(500, 300)}}, 1);
    object* fixed = s.point(900, 500);
    build.val_default[0] = {300, 500};
    object* last = s.make(classe_ptsur, {{circle}}, 3);
    dyn_array_object path = {{last}};
    for (int i = 0; i < 5; ++i) {
        object* line = s.make(classe_droite, {{last}, {fixed}}, 1);
        last = s.make(classe_milieu, {{last}, {fixed}});
        path.push_back({line});
        path.push_back({last});
    }
    object* locus = s.make(classe_locus, path);
    locus->math_info.lkpt(1);
    locus->math_info.nb_pts(200);
    std::size_t points = 0;
    for (auto _ : state) {
        const_obj(locus);
        points = lieu_a_jour(locus).points.size();
    }
    state.counters["points"] = double(points);
}
BENCHMARK(sample_locus)->Unit(benchmark::kMicrosecond);

void draw_conic(benchmark::State& state) {
    scene s;
    object* conic = s.ellipse(640, 400, 630, 390);
    DisplayDevice device;
    device.portRect = {0, 0, 1280, 800};
    device.picture = QtBitmap::create(1280, 800);
    device.dc = device.picture->port();
    for (auto _ : state) DrawTMConique(&device, conic);
}
BENCHMARK(draw_conic)->Unit(benchmark::kMicrosecond);

void draw_conic_bare(benchmark::State& state) {
    QImage image(1280, 800, QImage::Format_RGB32);
    image.fill(Qt::white);
    QPainter painter(&image);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(QPen(Qt::black, 1));
    for (auto _ : state) painter.drawEllipse(QPointF(640, 400), 630, 390);
}
BENCHMARK(draw_conic_bare)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace tirva
