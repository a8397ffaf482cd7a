// What the hand waits for, from Qt's event to the painted window: steps of a drag, each beside the
// same picture made by a bare painter or beside a Redraw. And what a click pays for Undo.
#include "app/editing_box.h"
#include "app/view.h"
#include "bench/scene.h"
#include "editing/move_set.h"
#include "editing/selection.h"
#include "editing/text_entry.h"
#include "editing/undo.h"
#include "figure/codes.h"
#include "figure/store.h"
#include "figure/tool_state.h"
#include "platform/codes.h"
#include "platform/commands.h"
#include "platform/event.h"
#include "platform/languages.h"
#include "platform/state.h"
#include "qt/qt_system.h"
#include "qt/text.h"
#include "texts/active_text.h"
#include "texts/state.h"
#include "toolbox/profile_store.h"
#include "tools/filters.h"

#include <QApplication>
#include <QKeyEvent>
#include <QMouseEvent>
#include <QPainter>

#include <benchmark/benchmark.h>

#include <cmath>
#include <functional>

namespace tirva {
namespace {

constexpr QSize VIEW(1280, 800);
constexpr QPoint GRABBED(640, 400);

// Scattered over the view, clear of the point that is grabbed.
QPoint place(int i) {
    const QPoint p(20 + 37 * i % (VIEW.width() - 40), 20 + 61 * i % (VIEW.height() - 41));
    return (p - GRABBED).manhattanLength() < 20 ? p + QPoint(40, 0) : p;
}
QPoint step_to(int step) {
    return GRABBED + QPoint(10 + step % 50, 0);
}

// A figure in a window. Its first point is the one to grab.
struct Window : bench_scene {
    QtSystem& system = install_qt_system();
    FigureView view{nullptr};
    object* grabbed = nullptr;

    Window() {
        if (!loadLanguageFile(default_language)) std::abort();
        update_settings();
        system.moveClock(0);
        grabbed = point(GRABBED.x(), GRABBED.y());
    }
    ~Window() { windows.FrontHwnd = nullptr; }

    object* at(QPoint p) { return point(p.x(), p.y()); }
    // Segments from the grabbed point, with their middles.
    void add_star(int dependants) {
        for (int i = 0; i < dependants / 2; ++i) {
            object* end = at(place(i));
            make(classe_segment, {{grabbed}, {end}});
            make(classe_milieu, {{grabbed}, {end}});
        }
    }
    // Small segments and circles that stand still, and one segment that doesn't.
    void add_crowd(unsigned objects) {
        make(classe_segment, {{grabbed}, {at(GRABBED + QPoint(-60, 80))}});
        for (int i = 0; figure->count < objects; ++i) {
            object *a = at(place(i)), *b = at(place(i) + QPoint(i % 23 + 5, i % 17));
            make(classe_segment, {{a}, {b}});
            make(classe_cercle, {{a}, {b}}, FROM_TWO_POINTS);
        }
    }
    // Distances from the grabbed point, each in its text.
    void add_measures(int count) {
        for (int i = 0; i < count; ++i) {
            object* length = make(classe_length, {{grabbed}, {at(place(i))}}, LENGTH_BETWEEN);
            length->values[0].h = length->text()->pos.h = place(i).x();
            length->values[0].v = length->text()->pos.v = place(i).y();
        }
    }

    void show() {
        figure->constituents.clear();
        build.default_const = nullptr;
        init_flag(FLAG_TRANSIENT);
        view.resize(VIEW);
        view.setInfo(std::move(figure));
        windows.FrontHwnd = &view;
        tool.current_tool = TOOL_POINTER;
        tool.current_pointeur = POINTER_TRANSLATE;
        filtre_select(nullptr);
        view.show();
        QCoreApplication::processEvents();
    }
    void send(QEvent::Type type, QPoint where, Qt::MouseButtons held = Qt::LeftButton) {
        QMouseEvent event(type, where, where,
                          type == QEvent::MouseMove ? Qt::NoButton : Qt::LeftButton, held, {});
        QCoreApplication::sendEvent(&view, &event);
        QCoreApplication::processEvents();
    }
    void drag(benchmark::State& state) {
        show();
        send(QEvent::MouseButtonPress, GRABBED);
        send(QEvent::MouseMove, step_to(0));
        if (!build.drag_en_cours) state.SkipWithError("nothing is dragged");
        int step = 0;
        for (auto _ : state) send(QEvent::MouseMove, step_to(++step));
        send(QEvent::MouseButtonRelease, step_to(step), {});
    }
};

// A window that a painter fills at each step, on a white ground.
struct BareWindow : QWidget {
    std::function<void(QPainter&, QPoint grabbed)> paint;
    int step = 0;

    void paintEvent(QPaintEvent*) override {
        QPainter painter(this);
        painter.fillRect(rect(), Qt::white);
        paint(painter, step_to(step));
    }
    void drag(benchmark::State& state) {
        setAttribute(Qt::WA_OpaquePaintEvent);
        resize(VIEW);
        show();
        for (auto _ : state) {
            ++step;
            update();
            QCoreApplication::processEvents();
        }
    }
};

void fill_dot(QPainter& painter, QPoint p) {
    painter.fillRect(p.x() - 1, p.y() - 1, 3, 3, Qt::red);
}

void DragStep(benchmark::State& state) {
    Window window;
    window.add_star(int(state.range(0)));
    window.drag(state);
}
BENCHMARK(DragStep)->Arg(100)->Arg(1000)->Unit(benchmark::kMillisecond);

void BareStrokes(benchmark::State& state) {
    BareWindow window;
    window.paint = [ends = int(state.range(0)) / 2](QPainter& painter, QPoint grabbed) {
        const QPointF half(0.5, 0.5);
        painter.setRenderHint(QPainter::Antialiasing);
        painter.setPen(QPen(Qt::green, 0));
        for (int i = 0; i < ends; ++i) painter.drawLine(grabbed + half, place(i) + half);
        painter.setRenderHint(QPainter::Antialiasing, false);
        for (int i = 0; i < ends; ++i)
            for (QPoint p : {place(i), (place(i) + grabbed) / 2}) fill_dot(painter, p);
    };
    window.drag(state);
}
BENCHMARK(BareStrokes)->Arg(100)->Arg(1000)->Unit(benchmark::kMillisecond);

// Aim: at most three times BareMeasures.
void DragMeasures(benchmark::State& state) {
    Window window;
    window.add_measures(int(state.range(0)));
    window.drag(state);
}
BENCHMARK(DragMeasures)->Arg(200)->Arg(1000)->Unit(benchmark::kMillisecond);

void BareMeasures(benchmark::State& state) {
    BareWindow window;
    window.paint = [count = int(state.range(0)), font = qt_font({.size = 12})](QPainter& painter,
                                                                               QPoint grabbed) {
        painter.setFont(font);
        for (int i = 0; i < count; ++i) {
            const double length = QLineF(grabbed, place(i)).length() / 38;
            painter.drawText(place(i), QString::number(length, 'f', 2) + " cm");
            fill_dot(painter, place(i));
        }
    };
    window.drag(state);
}
BENCHMARK(BareMeasures)->Arg(200)->Arg(1000)->Unit(benchmark::kMillisecond);

void Redraw(benchmark::State& state) {
    Window window;
    window.add_crowd(unsigned(state.range(0)));
    window.show();
    for (auto _ : state) {
        window.view.InvalidateRect(nullptr);
        QCoreApplication::processEvents();
    }
}
BENCHMARK(Redraw)->Arg(10000)->Unit(benchmark::kMillisecond);

// Aim: at most a quarter of a Redraw.
void DragEarlyPoint(benchmark::State& state) {
    Window window;
    window.add_crowd(unsigned(state.range(0)));
    window.drag(state);
}
BENCHMARK(DragEarlyPoint)->Arg(10000)->Unit(benchmark::kMillisecond);

// Aim: at most three Redraws.
void SecondWithAllSelected(benchmark::State& state) {
    Window window;
    window.add_crowd(unsigned(state.range(0)));
    window.show();
    select_all_object();
    window.send(QEvent::MouseMove, {5, 5}, {});
    for (auto _ : state)
        for (int tick = 0; tick < 100; ++tick) {
            window.system.moveClock(10);
            QCoreApplication::processEvents();
        }
}
BENCHMARK(SecondWithAllSelected)->Arg(10000)->Iterations(20)->Unit(benchmark::kMillisecond);

// From the key to the painted window, in a text of 2,000 letters that is all in sight.
void KeyInAText(benchmark::State& state) {
    Window window;
    window.add_star(int(state.range(0)));
    window.show();
    textedit.text_left = textedit.text_top = 20;
    textedit.text_right = 720, textedit.text_bottom = 40;
    build.nb_needed_val = 1;
    object* text = window.make(classe_text, {});
    build.default_const = &classe_text;
    change_active_text(text);
    for (int i = 0; i < 80; ++i) window.view.textEditor->type("The wave follows a point ");
    QCoreApplication::processEvents();
    QKeyEvent keys[] = {{QEvent::KeyPress, Qt::Key_A, {}, "a"},
                        {QEvent::KeyPress, Qt::Key_Backspace, {}}};
    int pressed = 0;
    for (auto _ : state) {
        QCoreApplication::sendEvent(&window.view, &keys[pressed++ % 2]);
        QCoreApplication::processEvents();
    }
    change_active_text(nullptr);
    build.default_const = nullptr;
}
BENCHMARK(KeyInAText)->Arg(666)->Unit(benchmark::kMicrosecond);  // 1,000 objects

// What is copied before a change.
void RecordUndo(benchmark::State& state) {
    Window window;
    window.add_star(int(state.range(0)) * 2 / 3);
    for (auto _ : state) MaJ_UNDO();
}
BENCHMARK(RecordUndo)->Arg(100)->Arg(10000)->Unit(benchmark::kMillisecond);

// The check at every move of the pointer whether the object below it can be dragged.
void WouldItMove(benchmark::State& state) {
    Window window;
    window.add_star(int(state.range(0)) * 2 / 3);
    window.show();
    tir_EventRecord event{.what = EV_PRESS, .where = {GRABBED.x(), GRABBED.y()}};
    for (auto _ : state) {
        benchmark::DoNotOptimize(former_liste_deplace(event, window.grabbed, false, false));
        dispose_liste_deplace();
    }
}
BENCHMARK(WouldItMove)->Arg(10000)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace tirva
