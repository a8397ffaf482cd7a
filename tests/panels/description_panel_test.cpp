// The table that describes a figure, beside that figure.
#include "panels/description_panel.h"

#include "commands/replay.h"
#include "figure/store.h"
#include "platform/commands.h"
#include "qt/qt_dialog_items.h"
#include "support/figure_in_a_page.h"

#include <QAbstractButton>
#include <QApplication>
#include <QKeyEvent>
#include <QTableView>

namespace tirva {
namespace {

struct DescribedFigure : FigureInAPage {
    DescribedFigure() {
        engine().sendCurrentToolAction(0x810001);
        for (int i = 0; i < 3; ++i) {
            click(*page->figureView(), {50 + 50 * i, 50});
            type(Qt::Key_A + i, QChar('A' + i));
        }
    }

    void click(QWidget& on, QPoint where) {
        for (auto type : {QEvent::MouseButtonPress, QEvent::MouseButtonRelease}) {
            QMouseEvent event(type, where, on.mapToGlobal(where), Qt::LeftButton, {}, {});
            QCoreApplication::sendEvent(&on, &event);
        }
        run_deferred();
    }
    void click_line(int row) { click(*table.viewport(), {20, table.rowHeight(0) * row + 5}); }
    void type(int key, const QString& text = {}) {
        QKeyEvent event(QEvent::KeyPress, key, Qt::NoModifier, text);
        QCoreApplication::sendEvent(window.focusWidget(), &event);
        run_deferred();
    }
    // The names, that of the selected line in brackets.
    std::string names() {
        run_deferred();
        QString all;
        for (int row = 0; row < table.model()->rowCount(); ++row)
            all += QString(table.selectionModel()->isRowSelected(row) ? "[%1]" : "%1")
                       .arg(table.model()->index(row, 0).data().toString());
        return all.toStdString();
    }
    std::string selected() {
        std::string all;
        for (const picked& p : build.info->own_selection) all += p.obj->text()->text;
        return all;
    }

    QTableView& show_table() {
        engine().commandeMenu(CMD_DESCRIPTION);
        run_deferred();
        return *page->findChild<QTableView*>();
    }
    QTableView& table = show_table();
};

TEST_F(DescribedFigure, TableAndFigureSelectTogether) {
    EXPECT_EQ(names(), "ABC");
    click_line(1);
    EXPECT_EQ(names() + selected(), "A[B]CB");
    EXPECT_EQ(window.focusWidget(), page->figureView());
    click_line(7);
    EXPECT_EQ(selected(), "B") << "there is no such line";

    engine().commandeMenu(CMD_CLEAR);
    engine().commandeMenu(CMD_CLEAR);
    EXPECT_EQ(names(), "AC") << "the next object doesn't take over the selection";
    click(*page->figureView(), {150, 50});
    EXPECT_EQ(names(), "A[C]");
    click(*page->figureView(), {150, 150});
    EXPECT_EQ(names(), "AC");
}

TEST_F(DescribedFigure, KeysWalkThroughTheTable) {
    for (int i = 0; i < 4 && window.focusWidget() != &table; ++i) type(Qt::Key_F6);
    ASSERT_EQ(window.focusWidget(), &table);
    for (auto [key, name] : {std::pair(Qt::Key_Down, "A"),
                             {Qt::Key_Down, "B"},
                             {Qt::Key_End, "C"},
                             {Qt::Key_Down, "C"},
                             {Qt::Key_Up, "B"}}) {
        type(key);
        EXPECT_EQ(selected(), name);
    }
    type(Qt::Key_F6);
    EXPECT_EQ(window.focusWidget(), page->figureView());
}

TEST_F(DescribedFigure, AConstructionUnderWayIsNotDisturbed) {
    engine().sendCurrentToolAction(0x820002);
    click(*page->figureView(), {50, 50});
    click_line(2);
    EXPECT_EQ(build.info->constituents.size(), 1u);
    EXPECT_EQ(names(), "ABC");
}

TEST_F(DescribedFigure, ItFollowsTheStepsOfAReplay) {
    std::string seen;
    QTimer::singleShot(0, [&] {
        QtDialogItems replay(QApplication::activeModalWidget());
        for (int item : {REPLAY_FIRST, REPLAY_FORWARD, REPLAY_CLOSE}) {
            seen += names() + " ";
            static_cast<QAbstractButton*>(replay.getDlgItem(item))->click();
        }
    });
    engine().commandeMenu(CMD_REPLAY);
    EXPECT_EQ(seen + names(), "AB[C] [A]BC A[B]C ABC");
}

TEST_F(DescribedFigure, ItsButtonClosesIt) {
    const int narrow = page->figureView()->width();
    page->description->findChild<QAbstractButton*>("Close")->click();
    run_deferred();
    EXPECT_EQ(page->figureView()->width(), narrow + 270);
}

}  // namespace
}  // namespace tirva
