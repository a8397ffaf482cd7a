// Bars and lists, worked as a hand does: events go where the button was pressed until its release.
#include "panels/bar.h"

#include "base/palette.h"
#include "figure/figure.h"
#include "figure/object.h"
#include "figure/registry.h"
#include "figure/state.h"
#include "figure/tool_state.h"
#include "panels/ambiguity_menu.h"
#include "panels/list_panel.h"
#include "panels/spring_panel.h"
#include "platform/commands.h"
#include "support/figure_in_a_page.h"

#include <QAbstractButton>
#include <QMouseEvent>
#include <QTimer>

namespace tirva {

namespace {

struct PageWithBars : FigureInAPage {
    Bar& tools = *page->topBar;
    Bar& settings = *page->sideBar;
    QWidget* held = nullptr;

    PageWithBars() {
        app->showAttributeBar(true);
        QCoreApplication::processEvents();
    }

    void send(QEvent::Type type, QWidget& at, QPoint where) {
        QWidget& to = held ? *held : at;
        const QPoint global = at.mapToGlobal(where);
        const bool move = type == QEvent::MouseMove, up = type == QEvent::MouseButtonRelease;
        QMouseEvent event(type, to.mapFromGlobal(global), global,
                          move ? Qt::NoButton : Qt::LeftButton,
                          up || !held ? Qt::NoButton : Qt::LeftButton, Qt::NoModifier);
        QCoreApplication::sendEvent(&to, &event);
    }
    void press(QWidget& at, QPoint where) {
        move(at, where);
        held = &at;
        send(QEvent::MouseButtonPress, at, where);
    }
    void move(QWidget& at, QPoint where) { send(QEvent::MouseMove, at, where); }
    void release(QWidget& at, QPoint where) {
        send(QEvent::MouseButtonRelease, at, where);
        held = nullptr;
    }
    void click(QWidget& at, QPoint where) {
        press(at, where);
        release(at, where);
    }
    void type(std::initializer_list<int> keys) {
        for (int key : keys) {
            QKeyEvent event(QEvent::KeyPress, key, Qt::NoModifier);
            QCoreApplication::sendEvent(window.focusWidget(), &event);
        }
    }
    void clickCell(Bar& bar, int cell) { click(*bar.openList(), bar.openList()->centre(cell)); }

    static void waitForList(const Bar& bar) {
        for (QTimer tick; !bar.openList();) {
            tick.start(10);
            QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
        }
    }
};

TEST_F(PageWithBars, AClickTakesTheToolThatTheButtonShows) {
    click(tools, tools.button(131));
    EXPECT_EQ(build.default_const, &classe_cercle);
    EXPECT_FALSE(tools.openList());
    click(tools, tools.button(128));
    EXPECT_EQ(tool.current_tool, TOOL_POINTER);
    EXPECT_FALSE(build.default_const);
}

TEST_F(PageWithBars, HoldingAButtonAndSlidingChoosesFromItsList) {
    press(tools, tools.button(130));
    waitForList(tools);
    move(*tools.openList(), tools.openList()->centre(4));
    release(*tools.openList(), tools.openList()->centre(4));
    EXPECT_EQ(build.default_const, &classe_triangle);
    EXPECT_FALSE(tools.openList());
    click(tools, tools.button(128));
    click(tools, tools.button(130));
    EXPECT_EQ(build.default_const, &classe_triangle) << "the button keeps the tool chosen last";
}

TEST_F(PageWithBars, AClickOpensTheListOfTheToolInHandAndAnotherChooses) {
    click(tools, tools.button(132));
    click(tools, tools.button(132));
    ASSERT_TRUE(tools.openList());
    clickCell(tools, 2);
    EXPECT_EQ(build.default_const, &classe_milieu);
}

TEST_F(PageWithBars, AListHasTheSizeOfLettersThatWasChosen) {
    const QFont own = tools.font();
    const auto letters = [&] {
        click(tools, tools.button(128));
        const QFont shown = tools.openList()->font();
        type({Qt::Key_Escape});
        return shown;
    };
    EXPECT_EQ(letters(), own);
    defaults.menu_font.size = 24;
    EXPECT_GT(letters().pixelSize(), QFontInfo(own).pixelSize());
    EXPECT_EQ(letters().family(), own.family());
}

TEST_F(PageWithBars, InALowPageAListStaysOpenAndItsLastEntryCanBeReached) {
    constexpr int eye = 138;
    for (QSize size : {QSize(600, 360), QSize(600, 200), QSize(330, 150)}) {
        window.resize(size);
        page->resize(size);
        QCoreApplication::processEvents();
        click(tools, tools.button(131));
        press(tools, tools.button(eye));
        waitForList(tools);
        release(tools, tools.button(eye));
        ListPanel* list = tools.openList();
        ASSERT_TRUE(list) << size.height();
        move(*page, {size.width() - 2, size.height() - 2});
        const QPoint last = list->mapToParent(list->centre(10));
        EXPECT_TRUE(page->rect().contains(last)) << size.height();
        press(*page, last);
        release(*page, last);
        EXPECT_EQ(build.default_const, &classe_grid) << size.height();
    }
}

TEST_F(PageWithBars, AnOpenListFollowsThePointerAlongTheBar) {
    click(tools, tools.button(128));
    move(tools, tools.button(133));
    ASSERT_TRUE(tools.openList());
    clickCell(tools, 3);
    EXPECT_EQ(build.default_const, &classe_rotation);
}

TEST_F(PageWithBars, KeysReachEveryToolAndSettingAndLeadBack) {
    FigureView& figure = *page->figureView();
    figure.setFocus();
    type({Qt::Key_F6, Qt::Key_Right, Qt::Key_Right, Qt::Key_Right});
    EXPECT_EQ(window.focusWidget()->accessibleName().toStdString(), classe_cercle.name);
    type({Qt::Key_Return});
    EXPECT_EQ(build.default_const, &classe_cercle);
    EXPECT_EQ(window.focusWidget(), &figure);

    type({Qt::Key_F6, Qt::Key_Left, Qt::Key_Down, Qt::Key_Up, Qt::Key_Return});
    EXPECT_EQ(build.default_const, &classe_polyreg) << "from the first tool to the last";

    type({Qt::Key_F6, Qt::Key_Down, Qt::Key_Right, Qt::Key_Return});
    EXPECT_EQ(build.default_const, &classe_cercle) << "from list to list";

    type({Qt::Key_F6, Qt::Key_End, Qt::Key_Down, Qt::Key_Escape});
    EXPECT_FALSE(tools.openList());
    EXPECT_TRUE(tools.isAncestorOf(window.focusWidget()));
    type({Qt::Key_Escape});
    EXPECT_EQ(window.focusWidget(), &figure);
    EXPECT_EQ(build.default_const, &classe_cercle);

    type({Qt::Key_F6, Qt::Key_Tab, Qt::Key_Down, Qt::Key_Down, Qt::Key_Down, Qt::Key_Down});
    type({Qt::Key_Right, Qt::Key_Right, Qt::Key_Return});
    const menu& thickness = *find_menu_index(THICKNESS_MENU);
    EXPECT_EQ(thickness.items[0].icon, thickness.items[2].icon);
    EXPECT_EQ(window.focusWidget(), &figure);
}

// The figure neither sees the click that closes a list nor the keys typed meanwhile.
TEST_F(PageWithBars, AListClosesWithoutAChoice) {
    FigureView& figure = *page->figureView();
    click(tools, tools.button(129));
    const std::uint32_t objects = figure.info()->last->index;
    for (bool with_key : {true, false}) {
        click(tools, tools.button(129));
        ASSERT_TRUE(tools.openList());
        if (with_key) {
            QKeyEvent escape(QEvent::KeyPress, Qt::Key_Escape, Qt::NoModifier);
            QCoreApplication::sendEvent(&figure, &escape);
        } else {
            click(figure, {300, 300});
        }
        EXPECT_FALSE(tools.openList());
        EXPECT_FALSE(windows.pulldownmenuwindow);
        EXPECT_EQ(build.default_const, &classe_point);
        EXPECT_EQ(figure.info()->last->index, objects);
    }
    click(figure, {300, 300});
    EXPECT_EQ(figure.info()->last->index, objects + 1);
}

TEST_F(PageWithBars, SettingsChangeWhatIsSelected) {
    FigureView& figure = *page->figureView();
    click(tools, tools.button(129));
    click(figure, {200, 200});
    object* point = figure.info()->last;
    click(figure, {300, 200});
    const object* other = figure.info()->last;
    click(tools, tools.button(128));
    click(figure, {200, 200});
    ASSERT_EQ(figure.info()->selection->size(), 1u);

    click(settings, settings.button(PEN_MENU));
    clickCell(settings, 15);
    click(settings, settings.button(POINT_SHAPE_MENU));
    clickCell(settings, 3);
    EXPECT_EQ(point->settings.Color, BLEU);
    EXPECT_EQ(point->settings.graph_type, 3);
    EXPECT_NE(other->settings.Color, BLEU);
    EXPECT_NE(other->settings.graph_type, 3);
}

TEST_F(PageWithBars, InASmallPageEveryButtonAndToolStaysInSight) {
    for (QWidget* w : {&static_cast<QWidget&>(window), area}) w->resize(330, 340);
    page->setClip(area->geometry(), area->geometry());
    QCoreApplication::processEvents();
    EXPECT_TRUE(tools.rect().contains(tools.button(138)));
    EXPECT_TRUE(settings.rect().contains(settings.button(AXES_KIND_MENU)));
    click(tools, tools.button(138));
    click(tools, tools.button(138));
    ListPanel& list = *tools.openList();
    for (int cell = 0; cell < 11; ++cell)
        EXPECT_TRUE(page->rect().contains(list.mapToParent(list.centre(cell)))) << cell;
}

TEST_F(PageWithBars, APanelThatItsPageWouldCutLiesBesideItAndHidesWithIt) {
    const auto* panel = new SpringPanel(page);
    area->resize(200, 60);
    page->setClip(area->geometry(), area->geometry());
    EXPECT_EQ(panel->visibleRegion(), QRegion(panel->rect()));
    EXPECT_GT(panel->mapTo(&window, QPoint()).x(), area->geometry().right());
    area->hide();
    EXPECT_FALSE(panel->isVisible());
    EXPECT_EQ(panel->parent(), page);
    area->show();
    EXPECT_EQ(panel->visibleRegion(), QRegion(panel->rect()));
}

TEST_F(PageWithBars, SpringsRunFromTheirPalette) {
    FigureView& figure = *page->figureView();
    windows.ToolbarWindow = &engine();
    auto wait = [](unsigned ms) { static_cast<QtSystem*>(sys)->moveClock(ms); };
    wait(0);
    auto use = [&](std::uint32_t place, std::initializer_list<QPoint> clicks) {
        engine().sendCurrentToolAction(place);
        for (QPoint where : clicks) click(figure, where);
    };
    use(0x830001, {{200, 200}, {260, 200}});  // a circle, and a point on it
    use(0x810002, {{200, 140}});
    object* point = figure.info()->last;
    ASSERT_EQ(point->construction, &classe_ptsur);
    const valeur start = point->values[0];

    use(0x890009, {});
    press(figure, {200, 140});
    move(figure, {170, 120});
    release(figure, {160, 110});
    auto* panel = dynamic_cast<SpringPanel*>(page->children().last());
    ASSERT_TRUE(panel && panel->isVisible());
    EXPECT_TRUE(panel->buttons[0]->isChecked());
    auto push = [&](int button) {
        QAbstractButton& at = *panel->buttons[std::size_t(button)];
        click(at, at.rect().center());
    };
    push(2);
    for (int i = 0; i < 20; ++i) wait(50);
    EXPECT_GT(std::abs(point->values[0].h - start.h), 5);
    push(2);
    const valeur end = point->values[0];
    wait(200);
    EXPECT_EQ(point->values[0].h, end.h);
    push(3);
    EXPECT_EQ(figure.info()->last->values[0].h, start.h);

    click(*panel->closer, panel->closer->rect().center());
    wait(0);
    run_deferred();
    EXPECT_FALSE(dynamic_cast<SpringPanel*>(page->children().last()));
    EXPECT_EQ(tool.current_tool, TOOL_POINTER);
}

struct AmbiguityMenu : PageWithBars {
    // Runs the steps once the menu is open.
    int ask(std::function<void(ListPanel&)> steps) {
        QTimer::singleShot(0, [&] { steps(dynamic_cast<ListPanel&>(*window.children().last())); });
        return ask_which_line(page, {{"Point", ROUGE}, {"Circle", BLEU}, {"Line", NOIR}},
                              {200, 200}, [&](int line) { heard.push_back(line); });
    }
    std::vector<int> heard;
};

TEST_F(AmbiguityMenu, AnswersTheLineOfTheSecondClickOrOfTheRelease) {
    FigureView& figure = *page->figureView();
    EXPECT_EQ(ask([&](ListPanel& menu) {
                  held = &figure;
                  release(figure, {20, 20});  // of the press that opened it
                  move(menu, menu.centre(1));
                  while (heard.empty() || heard.back() != 1)
                      QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
                  click(menu, menu.centre(2));
              }),
              2);
    EXPECT_EQ(ask([&](ListPanel& menu) {
                  held = &figure;
                  move(menu, menu.centre(0));
                  release(menu, menu.centre(0));
              }),
              0);
    EXPECT_EQ(ask([&](ListPanel&) { click(figure, {20, 20}); }), -1);
}

TEST_F(AmbiguityMenu, EndsWithThePage) {
    ViewLock lock(page->figureView());
    EXPECT_EQ(ask([&](ListPanel&) { page->webPlugInDestroy(); }), -1);
}

}  // namespace

}  // namespace tirva
