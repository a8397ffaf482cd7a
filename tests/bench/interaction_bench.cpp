// One step of a drag from the pointer event to the finished picture, beside the bare strokes of the
// same picture; and what a click pays for Undo.
#include "app/view.h"
#include "catalogue/classes.h"
#include "editing/constructor.h"
#include "editing/drag_state.h"
#include "editing/move_set.h"
#include "editing/undo.h"
#include "figure/codes.h"
#include "figure/registry.h"
#include "figure/store.h"
#include "figure/tool_state.h"
#include "interaction/drag.h"
#include "platform/codes.h"
#include "platform/commands.h"
#include "platform/state.h"
#include "qt/qt_graf_port.h"
#include "app/editing_box.h"
#include "editing/text_entry.h"
#include "texts/state.h"

#include <QPainter>

#include <benchmark/benchmark.h>

#include <cmath>
#include <QCoreApplication>
#include <QKeyEvent>

namespace tirva {
namespace {

object* make(construct_class& construction, dyn_array_object parents, short method = 0) {
    build.default_const = &construction;
    build.info->constituents = std::move(parents);
    bool created;
    object* made = construct_object({.method = method, .always_new = true, .created = &created});
    build.info->constituents.clear();
    build.default_const = nullptr;
    return made;
}
object* point(double x, double y) {
    build.val_default[0] = {x, y};
    return make(classe_point, {});
}

// A figure in a window: segments from one point, with their middles.
struct Star {
    FigureView view{nullptr};
    object* centre = nullptr;

    explicit Star(int dependants) {
        if (build.Tclasse.empty()) init_constructions_methods();
        auto figure = init_Tobjet();
        build.info = figure.get();
        construct_axe_invisible();
        centre = point(400, 300);
        for (int i = 0; i < dependants; i += 2) {
            const double turn = i * 0.0314;
            object* end = point(400 + 280 * std::cos(turn), 300 + 280 * std::sin(turn));
            make(classe_segment, {{centre}, {end}});
            make(classe_milieu, {{centre}, {end}});
        }
        init_flag(FLAG_ON_THE_FLY);
        view.resize(800, 600);
        view.setInfo(std::move(figure));
        windows.FrontHwnd = &view;
        tool.current_tool = TOOL_POINTER;
        tool.current_pointeur = POINTER_TRANSLATE;
    }
    ~Star() { windows.FrontHwnd = nullptr; }
};

void DragStep(benchmark::State& state) {
    Star star(int(state.range(0)));
    ViewLock lock(&star.view);
    tir_EventRecord event{.what = EV_PRESS, .where = {400, 300}};
    deplace(event, star.centre);
    event.what = EV_MOVE;
    for (auto _ : state) {
        event.where.x = event.where.x == 400 ? 420 : 400;
        dragging(event, star.centre);
    }
    event.what = EV_RELEASE;
    dragging(event, star.centre);
}
BENCHMARK(DragStep)->Arg(20)->Arg(200)->Unit(benchmark::kMicrosecond);

// The same picture by a painter: the ground, one line and one dot for each two dependants, and the
// copy to the screen.
void BareStrokes(benchmark::State& state) {
    QImage ground(800, 600, QImage::Format_RGB32), picture = ground, window = ground;
    ground.fill(Qt::white);
    for (auto _ : state) {
        QPainter painter(&picture);
        painter.drawImage(0, 0, ground);
        painter.setRenderHint(QPainter::Antialiasing);
        for (int i = 0; i < state.range(0); i += 2) {
            const double c = std::cos(i * 0.0314), s = std::sin(i * 0.0314);
            painter.setPen(QPen(QColor(0, 255, 0), 1));
            painter.drawLine(QPointF(400.5, 300.5), QPointF(400.5 + 280 * c, 300.5 + 280 * s));
            painter.setPen(Qt::NoPen);
            painter.setBrush(Qt::red);
            for (double r : {140., 280.}) painter.drawRect(QRectF(399 + r * c, 299 + r * s, 3, 3));
        }
        painter.end();
        QPainter screen(&window);
        screen.drawImage(0, 0, picture);
    }
}
BENCHMARK(BareStrokes)->Arg(20)->Arg(200)->Unit(benchmark::kMicrosecond);

// From the key to the painted window, in a text of 2,000 letters that is all in sight.
void KeyInAText(benchmark::State& state) {
    Star star(int(state.range(0)));
    star.view.show();
    textedit.text_left = textedit.text_top = 20;
    textedit.text_right = 720, textedit.text_bottom = 40;
    build.nb_needed_val = 1;
    object* text = make(classe_text, {});
    build.default_const = &classe_text;
    change_active_text(text);
    for (int i = 0; i < 80; ++i) star.view.textEditor->type("The wave follows a point ");
    QCoreApplication::processEvents();
    QKeyEvent keys[] = {{QEvent::KeyPress, Qt::Key_A, {}, "a"},
                        {QEvent::KeyPress, Qt::Key_Backspace, {}}};
    int pressed = 0;
    for (auto _ : state) {
        QCoreApplication::sendEvent(&star.view, &keys[pressed++ % 2]);
        QCoreApplication::processEvents();
    }
    change_active_text(nullptr);
    build.default_const = nullptr;
}
BENCHMARK(KeyInAText)->Arg(666)->Unit(benchmark::kMicrosecond);  // 1,000 objects

// What is copied before a change.
void RecordUndo(benchmark::State& state) {
    Star star(int(state.range(0)) * 2 / 3);
    for (auto _ : state) MaJ_UNDO(0);
}
BENCHMARK(RecordUndo)->Arg(100)->Arg(10000)->Unit(benchmark::kMillisecond);

// The check at every move of the pointer whether the object below it can be dragged.
void WouldItMove(benchmark::State& state) {
    Star star(int(state.range(0)) * 2 / 3);
    tir_EventRecord event{.what = EV_PRESS, .where = {400, 300}};
    for (auto _ : state) {
        benchmark::DoNotOptimize(former_liste_deplace(event, star.centre, false, false));
        dispose_liste_deplace();
    }
}
BENCHMARK(WouldItMove)->Arg(10000)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace tirva
