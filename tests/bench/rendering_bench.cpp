// One step of a drag: the dependents of a free point are computed and drawn anew, the layers shown.
// Beside it the same strokes drawn by a bare QPainter: what counts is how little is added.
#include "catalogue/classes.h"
#include "editing/constructor.h"
#include "editing/drag_state.h"
#include "editing/redraw.h"
#include "figure/codes.h"
#include "figure/compute.h"
#include "figure/registry.h"
#include "figure/state.h"
#include "qt/qt_graf_port.h"
#include "qt/qt_system.h"
#include "rendering/codes.h"
#include "rendering/devices.h"
#include "rendering/layers_state.h"
#include "rendering/marks.h"

#include <benchmark/benchmark.h>

#include <QPainter>

#include <memory>
#include <vector>

namespace tirva {
namespace {

constexpr int WIDTH = 1280, HEIGHT = 800;

// A free point in the middle, with a segment to each of many fixed points and its midpoint.
struct dragged_figure {
    QtSystem system;
    std::unique_ptr<tirva_win_info> figure = std::make_unique<tirva_win_info>();
    std::unique_ptr<DisplayDevice> fixed, moving, window;
    std::vector<object*> ends;
    object* grabbed = nullptr;

    explicit dragged_figure(int dependents) {
        sys = &system;
        build.info = figure.get();
        init_constructions_methods();
        construct_axe_invisible();
        for (int i = 0; i < dependents / 2; ++i)
            ends.push_back(point(20 + 37 * i % (WIDTH - 40), 20 + 61 * i % (HEIGHT - 40)));
        grabbed = point(WIDTH / 2, HEIGHT / 2);
        for (object* end : ends) {
            object* segment = make(classe_segment, {{grabbed}, {end}});
            object* middle = make(classe_milieu, {{grabbed}, {end}});
            segment->flags |= FLAG_MOVING;
            middle->flags |= FLAG_MOVING;
            middle->settings.graph_type = MARK_SQUARE;
        }
        grabbed->flags |= FLAG_MOVING;
        build.liste_deplace = grabbed;
        build.drag_en_cours = true;
        for (auto* device : {&fixed, &moving, &window}) {
            *device = NewDisplayDevice();
            (*device)->portRect = {0, 0, WIDTH, HEIGHT};
            AddHDC2DisplayDevice(device->get());
        }
        layers.staticdisplaydevice = fixed.get();
        layers.movingdisplaydevice = moving.get();
        update_offscreen();
    }
    ~dragged_figure() {
        drag = {};
        layers = {};
        build.info = nullptr;
        sys = &no_system;
    }

    object* make(construct_class& construction, dyn_array_object parents) {
        build.default_const = &construction;
        build.info->constituents = std::move(parents);
        return construct_object();
    }
    object* point(double x, double y) {
        build.val_default[0] = {x, y};
        return make(classe_point, {});
    }

    void step(double x) {
        grabbed->values[0].h = x;
        for (object* o = build.liste_deplace; o; o = o->next)
            if (o->flags & FLAG_MOVING) const_obj(o);
        draw_all_object(moving.get(), LAYER_MOVING);
        CopyBitmapDD(window.get(), moving.get());
        CopyBitmapDD(moving.get(), fixed.get());
    }
};

void drag_step(benchmark::State& state) {
    dragged_figure figure(int(state.range(0)));
    int x = 0;
    for (auto _ : state) figure.step(WIDTH / 2 + ++x % 50);
}
BENCHMARK(drag_step)->Arg(100)->Arg(1000)->Unit(benchmark::kMillisecond);

void drag_step_bare_strokes(benchmark::State& state) {
    dragged_figure figure(int(state.range(0)));
    QImage image(WIDTH, HEIGHT, QImage::Format_RGB32);
    image.fill(Qt::white);
    QPainter painter(&image);
    int step = 0;
    for (auto _ : state) {
        QPointF grabbed(WIDTH / 2 + ++step % 50 + 0.5, HEIGHT / 2 + 0.5);
        painter.setRenderHint(QPainter::Antialiasing, true);
        painter.setPen(QPen(Qt::black, 1));
        for (object* end : figure.ends)
            painter.drawLine(grabbed, QPointF(end->values[0].h + 0.5, end->values[0].v + 0.5));
        painter.setRenderHint(QPainter::Antialiasing, false);
        for (object* end : figure.ends) {
            QPointF middle = (grabbed + QPointF(end->values[0].h, end->values[0].v)) / 2;
            painter.fillRect(int(middle.x()) - 1, int(middle.y()) - 1, 3, 3, Qt::red);
        }
    }
}
BENCHMARK(drag_step_bare_strokes)->Arg(100)->Arg(1000)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace tirva
