// The figure view: its life, and what it makes of Qt's events.
#include "app/document.h"
#include "base/files.h"
#include "base/meanwhile.h"
#include "base/screen.h"
#include "base/strings.h"
#include "editing/drag_state.h"
#include "editing/pointer_state.h"
#include "editing/selection.h"
#include "editing/undo.h"
#include "figure/registry.h"
#include "figure/state.h"
#include "figure/store.h"
#include "interaction/choice.h"
#include "platform/alerts.h"
#include "platform/commands.h"
#include "qt/qt_system.h"
#include "rendering/drawing_time.h"
#include "rendering/layers_state.h"
#include "support/figure_fixture.h"
#include "support/figure_in_a_page.h"
#include "support/temporary_folder.h"
#include "texts/naming.h"
#include "tools/hints.h"

#include <QApplication>
#include <QDeadlineTimer>
#include <QInputMethodEvent>
#include <QMouseEvent>
#include <QTimer>

namespace tirva {

namespace {

void send(FigureView& view, QEvent::Type type, QPointF where, Qt::MouseButtons held) {
    QMouseEvent event(type, where, view.mapToGlobal(where),
                      type == QEvent::MouseMove ? Qt::NoButton : Qt::LeftButton, held, {});
    QApplication::sendEvent(&view, &event);
}
void click(FigureView& view, QPointF where) {
    send(view, QEvent::MouseButtonPress, where, Qt::LeftButton);
    send(view, QEvent::MouseButtonRelease, where, Qt::NoButton);
}

TEST_F(FigureInAPage, OutlivesWhatRunsInIt) {
    {
        ViewLock drag(page->figureView());
        ASSERT_TRUE(drag);
        page->webPlugInDestroy();
        run_deferred();
        ASSERT_TRUE(page);
        EXPECT_FALSE(ViewLock(page->figureView()));
        EXPECT_TRUE(page->figureView()->info());
        EXPECT_TRUE(TMGeoDocument::openDocuments().empty());
    }
    run_deferred();
    EXPECT_FALSE(page);
}

TEST_F(FigureInAPage, MayBeClosedWhileItsMenuIsOpen) {
    QTimer::singleShot(0, [this] {
        page->webPlugInDestroy();
        run_deferred();
        if (QWidget* menu = QApplication::activePopupWidget()) menu->close();
    });
    {
        ViewLock lock(page->figureView());
        popup_item item;
        item.id = 1;
        item.text = "Colour";
        EXPECT_EQ(sys->trackPopUp({item}, {10, 10}), 0);
        EXPECT_TRUE(page);
    }
    run_deferred();
    EXPECT_FALSE(page);
}

// A dialog that opens while the button is held takes the release.
TEST_F(FigureInAPage, ADragEndsWhereTheButtonWasLastHeld) {
    FigureView& view = *page->figureView();
    view.sendCurrentToolAction(0x810001, 0);
    click(view, {100, 100});
    const object* point = view.info()->last;
    ASSERT_EQ(point->construction, &classe_point);
    view.sendCurrentToolAction(0x800001, 0);
    send(view, QEvent::MouseButtonPress, {100, 100}, Qt::LeftButton);
    send(view, QEvent::MouseMove, {130, 100}, Qt::LeftButton);
    send(view, QEvent::MouseMove, {150, 100}, Qt::LeftButton);
    send(view, QEvent::MouseMove, {200, 200}, Qt::NoButton);
    send(view, QEvent::MouseMove, {220, 200}, Qt::NoButton);
    TMPOINT place{int(point->values[0].h), int(point->values[0].v)};
    view.localToGlobalDDM(place);
    EXPECT_EQ(place.x, 150);
    EXPECT_EQ(place.y, 100);
}

struct SlowSystem : QtSystem {  // time goes on whenever it is asked
    std::uint32_t now = 0;
    std::uint32_t processorTime() override { return now += 10; }
    std::uint32_t getTickCount() override { return now; }
};

// It takes the release.
TEST_F(FigureInAPage, AQuestionBeforeClosingEndsASelection) {
    FigureView& shown = *page->figureView();
    _do_dirty(shown.info());
    send(shown, QEvent::MouseButtonPress, {100, 100}, Qt::LeftButton);
    for (QPointF place : {QPointF{120, 120}, QPointF{200, 180}, QPointF{220, 200}})
        send(shown, QEvent::MouseMove, place, Qt::LeftButton);
    ASSERT_TRUE(view.select_rect_en_cours);
    static_cast<QtSystem*>(sys)->answers = {"Cancel"};
    EXPECT_FALSE(page->mayClose());
    send(shown, QEvent::MouseMove, {50, 300}, Qt::NoButton);
    EXPECT_FALSE(view.select_rect_en_cours || view.rect_de_selection);
}

// The picture before the first step and the step itself.
TEST_F(FigureInAPage, ADragOfTooMuchBeginsWithinTheTimeOfOneDrawing) {
    FigureView& view = *page->figureView();
    FigureBuilder figure;
    object* point = figure.point(0, 0);
    for (int i = 0; i < 500; ++i)
        figure.make(classe_milieu, {point, figure.point(i % 50 * 8 - 200, i / 50 * 8 - 150)});
    TMPOINT at{0, 0};
    view.localToGlobalDDM(at);
    SlowSystem slow;
    const meanwhile working(sys, static_cast<System*>(&slow));
    send(view, QEvent::MouseButtonPress, QPointF(at.x, at.y), Qt::LeftButton);
    slow.now = 0;
    send(view, QEvent::MouseMove, QPointF(at.x + 30, at.y), Qt::LeftButton);
    EXPECT_EQ(point->values[0].h, 30);
    EXPECT_GT(slow.now, drawing_time::ON_SCREEN);
    EXPECT_LT(slow.now, drawing_time::ON_SCREEN * 3 / 2);
}

// The pointer passes over a selection that takes far too long to highlight.
TEST_F(FigureInAPage, HighlightingTooMuchTakesTheTimeOfOneDrawingOnce) {
    FigureView& view = *page->figureView();
    FigureBuilder figure;
    for (int i = 0; i < 500; ++i) figure.point(i % 50 * 8 - 200, i / 50 * 8 - 150);
    select_all_object();
    SlowSystem slow;
    const meanwhile working(sys, static_cast<System*>(&slow));
    send(view, QEvent::MouseMove, {100, 100}, Qt::NoButton);
    EXPECT_GT(slow.now, drawing_time::ON_SCREEN);
    EXPECT_LT(slow.now, drawing_time::ON_SCREEN * 3 / 2);
    for (QPointF place : {QPointF{110, 100}, QPointF{120, 100}}) {
        slow.now += 10'000;  // the dashes would march
        const std::uint32_t before = slow.now;
        send(view, QEvent::MouseMove, place, Qt::NoButton);
        EXPECT_LT(slow.now - before, drawing_time::ON_SCREEN / 4);
    }
    deselect_object();
    select_object(build.info->last, PART_WHOLE, false);
    send(view, QEvent::MouseMove, {130, 100}, Qt::NoButton);
    slow.now += 10'000;
    EXPECT_TRUE(hiliteAdvanceCounter());
}

TEST_F(FigureInAPage, TakesCharactersOfSeveralKeys) {
    FigureView& view = *page->figureView();
    view.sendCurrentToolAction(0x810001, 0);
    click(view, {100, 100});
    QInputMethodEvent composed;
    composed.setCommitString("ê");
    QApplication::sendEvent(&view, &composed);
    object* point = view.info()->last;
    ASSERT_TRUE(point->text());
    EXPECT_EQ(point->text()->text, "ê");
}

QPointer<PluginView> open_in(QWidget& window, const std::string& figure, NPP instance = nullptr) {
    auto* place = new QWidget(&window);
    place->setObjectName("ChildView");
    place->setGeometry(0, 0, 600, 500);
    window.show();
    QPointer page = PluginView::create(&window, place->geometry(), instance);
    page->setUrl(figure, "");
    return page;
}

// The page may go away under any question: whether to save, or that a file is damaged.
TEST_F(FigureInAPage, MayBeClosedWhileItAsks) {
    auto close_when_asked = [](PluginView* asking) {
        QTimer::singleShot(0, [asking] {
            asking->webPlugInDestroy();
            run_deferred();
            ASSERT_TRUE(QApplication::activeModalWidget());
            QApplication::activeModalWidget()->close();
        });
    };
    _do_dirty(page->figureView()->info());
    close_when_asked(page);
    EXPECT_FALSE(page->mayClose());
    run_deferred();
    EXPECT_FALSE(page);
    EXPECT_FALSE(build.info);

    temporary_folder folder;
    ASSERT_TRUE(write_file(folder / "damaged.fig",
                           "Figure Tirva Vexa vers. MS-Windows (MAC 1.40)\r\n\r\n"
                           "Window center x: 0.00cm y: 0.00cm Window size x: 20.00cm y: 15.00cm"
                           "\r\nResolution: 38 ppc\r\n\r\n"
                           "1: Pt, Val: 1 1\r\n\r\n2: Damaged\r\n"));
    QWidget other_window;
    QPointer other = open_in(other_window, "");
    other->webPlugInDestroy();
    run_deferred();
    auto* place = other_window.findChild<QWidget*>("ChildView");
    other = PluginView::create(&other_window, place->geometry(), nullptr);
    close_when_asked(other);
    other->setUrl(folder / "damaged.fig", "");
    run_deferred();
    EXPECT_FALSE(other);
}

// The answer is about the figure in front, which must not change meanwhile.
TEST_F(FigureInAPage, AFigureThatArrivesDuringAQuestionWaitsForTheAnswer) {
    QWidget other_window;
    QPointer<PluginView> other;
    {
        const QtSystem::Question asked;
        other = open_in(other_window, "");
        EXPECT_EQ(windows.FrontHwnd, page->figureView());
    }
    for (QDeadlineTimer limit(5000); !other->document() && !limit.hasExpired();) run_deferred();
    EXPECT_EQ(windows.FrontHwnd, other->figureView());
    other->webPlugInDestroy();
    run_deferred();
}

TEST_F(FigureInAPage, QuitIsLeftToTheHost) {
    static bool asked;
    asked = false;
    TirvaHost host{};
    host.quit = [] { asked = true; };
    engine().setHost(host);
    engine().commandeMenu(CMD_QUIT);
    EXPECT_TRUE(asked);
    engine().setHost({});
}

// The host takes its time with each page.
TEST_F(FigureInAPage, CloseAllClosesThemAll) {
    static std::vector<NPP> closed;
    closed.clear();
    TirvaHost host{};
    host.close = [](NPP instance) { closed.push_back(instance); };
    engine().setHost(host);
    QWidget windows[2];
    NPP_t instances[2]{};
    QPointer first = open_in(windows[0], "", &instances[0]),
             second = open_in(windows[1], "", &instances[1]);
    page->webPlugInDestroy();
    run_deferred();
    engine().commandeMenu(CMD_CLOSE_ALL);
    EXPECT_EQ(closed, (std::vector{&instances[0], &instances[1]}));
    engine().setHost({});
    first->webPlugInDestroy();
    second->webPlugInDestroy();
    run_deferred();
}

TEST_F(FigureInAPage, ShowsNothingElseWhereItGrowsDuringAQuestion) {
    FigureView* view = page->figureView();
    const ViewLock asking(view);
    page->resize(page->size() + QSize(0, 40));
    QCoreApplication::processEvents();
    QImage screen(view->size(), QImage::Format_RGB32);
    screen.fill(Qt::red);  // what was there before
    view->render(&screen, {}, {}, {});
    EXPECT_EQ(screen.pixelColor(300, view->height() - 5), QColor(Qt::white));
}

TEST_F(FigureInAPage, AToolThatOpensTheSettingsBarHasTheMenuOfferToHideIt) {
    static std::string item;
    TirvaHost host{};
    host.menu_text = [](int command, const char* text) {
        if (command == CMD_ATTRIBUTES) item = text;
    };
    engine().setHost(host);
    choix_menu(0x8A0006);  // Thickness
    EXPECT_EQ(Hide_Settings, item);
    engine().setHost({});
    app->showAttributeBar(false);
}

// What moves in another page doesn't stop for a file that is none.
TEST_F(FigureInAPage, AFileThatHoldsNoFigureDisturbsNothing) {
    FigureView& view = *page->figureView();
    build.drag_en_cours = true;
    QWidget other_window;
    QPointer other = open_in(other_window, PROJECT_DIR "/README.md");
    EXPECT_FALSE(other->failure().empty());
    EXPECT_TRUE(build.drag_en_cours);
    EXPECT_EQ(windows.FrontHwnd, &view);
    other->activate();  // the reader goes there: an empty figure
    EXPECT_FALSE(build.drag_en_cours);
    EXPECT_EQ(build.info, other->figureView()->info());
    EXPECT_TRUE(build.info && build.info->count == 2);
    other->webPlugInDestroy();
    run_deferred();
}

TEST_F(FigureInAPage, OffersToRedoAgainWhenItComesBack) {
    QWidget other_window;
    QPointer other = open_in(other_window, "");
    page->activate();
    page->figureView()->sendCurrentToolAction(0x810001, 0);
    click(*page->figureView(), {100, 100});
    engine().commandeMenu(CMD_UNDO);
    EXPECT_TRUE(offers_redo());
    other->activate();
    EXPECT_FALSE(offers_redo());
    page->activate();
    EXPECT_TRUE(offers_redo());
    other->webPlugInDestroy();
    run_deferred();
}

TEST_F(FigureInAPage, AFigureThatStartsByItselfIsNotChangedByIt) {
    QWidget other_window;
    auto& system = *static_cast<QtSystem*>(sys);
    system.moveClock(0);
    QPointer other = open_in(other_window, PROJECT_DIR "/examples/crank.fig");
    auto places = [&] {
        std::vector<double> all;
        for (object* obj = other->figureView()->info()->first; obj; obj = obj->next)
            if (!obj->values.empty()) all.push_back(obj->values[0].h);
        return all;
    };
    const auto before = places();
    system.moveClock(2000);
    EXPECT_NE(places(), before);
    EXPECT_FALSE(other->modified());
    other->webPlugInDestroy();
    run_deferred();
}

// A frame and a caret stand where the digits will go, and leave with the tool.
TEST_F(FigureInAPage, ShowsWhereANumberIsTyped) {
    FigureView& view = *page->figureView();
    auto dark_pixels = [&] {
        const QImage shown = view.grab(QRect(95, 95, 20, 30)).toImage();
        int dark = 0;
        for (int y = 0; y < shown.height(); ++y)
            for (int x = 0; x < shown.width(); ++x) dark += qGray(shown.pixel(x, y)) < 50;
        return dark;
    };
    view.sendCurrentToolAction(0x890003, 0);
    EXPECT_EQ(dark_pixels(), 0);
    click(view, {100, 100});
    EXPECT_GT(dark_pixels(), 10);
    view.sendCurrentToolAction(0x800001, 0);
    EXPECT_EQ(dark_pixels(), 0);
}

TEST_F(FigureInAPage, NumbersTakeEitherDecimalSeparator) {
    FigureView& view = *page->figureView();
    view.sendCurrentToolAction(0x890003, 0);
    for (char separator : {'.', ','}) {
        click(view, {100, separator == '.' ? 100. : 200.});
        for (char c : {'3', separator, '5'}) view.keyDown(std::uint32_t(c));
        EXPECT_EQ(view.info()->last->text()->text, std::string("3") + lang.pt_decimal + "5");
    }
}

TEST_F(FigureInAPage, AHintCoversNoName) {
    FigureView& view = *page->figureView();
    view.sendCurrentToolAction(0x810001, 0);
    click(view, {100, 100});
    view.keyDown('A');
    object* point = view.info()->last;
    for (std::uint32_t tool : {0x800001, 0x830001}) {
        view.sendCurrentToolAction(tool, 0);
        send(view, QEvent::MouseMove, {101, 99}, Qt::NoButton);
        ViewLock lock(&view);
        create_cursor_string("Through this point", figure_point({101, 99}), 0);
        EXPECT_LT(pointer.hint_place.y + view.getMovingDisplayDevice()->fi.descent,
                  define_text_contentrectV2(point).top);
    }
}

TEST_F(FigureInAPage, TheHintLeavesWithThePointer) {
    pointer.hint = "This point";
    QEvent leave(QEvent::Leave);
    QApplication::sendEvent(page->figureView(), &leave);
    EXPECT_EQ(pointer.hint, "");
}

TEST_F(FigureInAPage, ALineBegunStaysWhereThePointerLeft) {
    FigureView& view = *page->figureView();
    view.sendCurrentToolAction(0x820002, 0);
    click(view, {100, 100});
    send(view, QEvent::MouseMove, {200, 150}, Qt::NoButton);
    const valeur end = build.val_default[0];
    QEvent leave(QEvent::Leave);
    QApplication::sendEvent(&view, &leave);
    EXPECT_EQ(build.val_default[0].h, end.h);
    EXPECT_EQ(build.val_default[0].v, end.v);
}

TEST_F(FigureInAPage, StaysBehindWhenThePointerLeavesIt) {
    QWidget other_window;
    QPointer other = open_in(other_window, PROJECT_DIR "/examples/box.fig");
    ASSERT_EQ(windows.FrontHwnd, other->figureView());
    QEvent leave(QEvent::Leave);
    QApplication::sendEvent(page->figureView(), &leave);
    EXPECT_EQ(windows.FrontHwnd, other->figureView());
    other->webPlugInDestroy();
    run_deferred();
}

TEST_F(FigureInAPage, TurnsWindowPointsIntoFigurePlacesAndBack) {
    FigureView& view = *page->figureView();
    view.SetOriginDD(-100, 40);
    struct {
        double scale;
        TMPOINT window, figure;
    } const cases[] = {{0, {30, 20}, {-70, 60}},
                       {0.5, {30, 20}, {-85, 50}},
                       {-0.5, {30, 20}, {-40, 80}},
                       {1, {300, 200}, {-97, 42}}};
    for (auto& c : cases) {
        view.setFigureScale(c.scale);
        TMPOINT where = c.window;
        view.globalToLocalDDM(where);
        EXPECT_EQ(where.x, c.figure.x) << c.scale;
        EXPECT_EQ(where.y, c.figure.y) << c.scale;
        view.localToGlobalDDM(where);
        EXPECT_NEAR(where.x, c.window.x, view.getDisplayDevice()->ratio);
        EXPECT_NEAR(where.y, c.window.y, view.getDisplayDevice()->ratio);
    }
}

// Layers are global: whoever draws in a view behind gives the front view's back.
TEST_F(FigureInAPage, KeepsTheLayersOfTheViewInFront) {
    QWidget other_window;
    FigureView behind(&other_window);
    DisplayDevice* front = page->figureView()->getStaticDisplayDevice();
    ASSERT_EQ(layers.staticdisplaydevice, front);
    {
        ViewLock outer(&behind);
        ViewLock inner(&behind);
        EXPECT_EQ(layers.staticdisplaydevice, behind.getStaticDisplayDevice());
    }
    EXPECT_EQ(layers.staticdisplaydevice, front);
    EXPECT_FALSE(behind.isLockedView());
}

}  // namespace

}  // namespace tirva
