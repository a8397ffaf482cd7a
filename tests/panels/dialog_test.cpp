// The one dialog class, with every row of its table.
#include "panels/dialog.h"

#include "base/strings.h"
#include "platform/languages.h"
#include "platform/messages.h"
#include "platform/passwords.h"
#include "qt/titles.h"
#include "support/figure_in_a_page.h"
#include "toolbox/color_chooser.h"

#include <QAccessible>
#include <QApplication>
#include <QCheckBox>
#include <QComboBox>
#include <QGroupBox>
#include <QKeyEvent>
#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QPlainTextEdit>
#include <QPushButton>
#include <QTabWidget>
#include <QTimer>

#include <set>

namespace tirva {

namespace {

void press(int key, const QString& text = {}) {
    QKeyEvent event(QEvent::KeyPress, key, Qt::NoModifier, text);
    ASSERT_TRUE(QApplication::focusWidget());
    QCoreApplication::sendEvent(QApplication::focusWidget(), &event);
}

// Does this as soon as the next dialog waits.
void meanwhile(std::function<void(Dialog&)> act) {
    QTimer::singleShot(0, [act] {
        run_deferred();
        auto* dialog = dynamic_cast<Dialog*>(QApplication::activeModalWidget());
        ASSERT_TRUE(dialog);
        act(*dialog);
    });
}

QList<QWidget*> shown_in(const Dialog& dialog) {
    QList<QWidget*> shown = dialog.findChildren<QWidget*>();
    shown.removeIf([](const QWidget* widget) { return !widget->isVisible(); });
    return shown;
}

void expect_words_whole(const Dialog& dialog) {
    EXPECT_FALSE(dialog.windowTitle().isEmpty());
    for (QWidget* item : shown_in(dialog)) {
        if (!item->property("interface_text").isValid() || dynamic_cast<Form*>(item)) continue;
        const QString words =
            item->property("text").toString() + item->property("title").toString();
        EXPECT_FALSE(words.isEmpty()) << "text " << item->property("interface_text").toInt();
        const bool wraps = item->property("wordWrap").toBool();
        EXPECT_TRUE(wraps ? item->height() >= item->heightForWidth(item->width())
                          : item->width() >= item->minimumSizeHint().width())
            << qPrintable(words);
    }
}

// A part of an item stands for the item.
void expect_each_item_once_and_in_reach(const Dialog& dialog) {
    std::set<const QWidget*> reached;
    for (qsizetype i = 0; i < shown_in(dialog).size(); ++i) {
        press(Qt::Key_Tab);
        for (QWidget* w = QApplication::focusWidget(); w; w = w->parentWidget()) reached.insert(w);
    }
    std::set<int> tags;
    for (QWidget* item : shown_in(dialog)) {
        if (!item->property("tag").isValid()) continue;
        const int tag = item->property("tag").toInt();
        EXPECT_TRUE(tags.insert(tag).second) << "twice: " << tag;
        if (!item->isEnabled() || item->focusPolicy() == Qt::NoFocus) continue;
        EXPECT_TRUE(reached.contains(item)) << "out of reach: " << tag;
    }
}

struct Dialogs : FigureInAPage {
    Dialogs() { EXPECT_TRUE(loadLanguageFile(default_language)); }

    std::vector<std::intptr_t> commands;
    dialog_proc listener = [this](DialogItems&, unsigned message, std::intptr_t wparam) {
        if (message == WM_COMMAND) commands.push_back(wparam);
        return true;
    };
};

TEST_F(Dialogs, EveryRowOfTheTableCanBeReadAndWorkedByKeysInBothLanguages) {
    for (const char* language : {"French", default_language}) {
        ASSERT_TRUE(loadLanguageFile(language));
        for (const dialog_layout& row : dialog_table()) {
            SCOPED_TRACE(*row.title);
            meanwhile([](Dialog& dialog) {
                auto* tabs = dialog.findChild<QTabWidget*>();
                for (int page = 0; page < (tabs ? tabs->count() : 1); ++page) {
                    if (tabs) tabs->setCurrentIndex(page);
                    run_deferred();
                    expect_words_whole(dialog);
                    expect_each_item_once_and_in_reach(dialog);
                }
                press(Qt::Key_Escape);
                EXPECT_FALSE(dialog.isVisible());
                dialog.hide();
            });
            const int ended_by = app->runDialog(row.id, listener);
            EXPECT_EQ(commands.back(), ended_by);
        }
    }
}

TEST_F(Dialogs, TheProcedureHearsTheUserOnlyAndTextsStayPlain) {
    Form form({{label(passwordentry_str), field(10)},
               {text_area(11), list(12), drop_down(13), field_with_list(14), slider(15, 9)},
               {check(16, OKstr), button(17, OKstr), label(18)}});
    form.start(listener);
    for (int item = 12; item <= 14; ++item)
        for (const char* entry : {"a", "b"}) form.addString(item, entry);
    for (int item = 10; item <= 16; ++item) {
        form.setDlgItemInt(item, 1);
        EXPECT_EQ(form.getDlgItemInt(item), 1) << item;
    }
    form.emptyList(12);
    EXPECT_EQ(form.getDlgItemInt(12), -1);
    EXPECT_TRUE(commands.empty());

    form.show();
    run_deferred();
    form.focusItem(10);
    press(Qt::Key_7, "7");
    EXPECT_EQ(form.getDlgItemInt(10), 7);
    static_cast<QCheckBox*>(form.getDlgItem(16))->click();
    EXPECT_EQ(commands, (std::vector<std::intptr_t>{10 | TYPED, 16}));
    EXPECT_EQ(QAccessible::queryAccessibleInterface(form.getDlgItem(10))->text(QAccessible::Name),
              "Password:");

    form.setDlgItemText(17, "R&D");
    form.setDlgItemText(18, "<h1>big");
    ASSERT_TRUE(loadLanguageFile("French"));
    EXPECT_EQ(form.getDlgItemText(17), "R&D");
    EXPECT_TRUE(static_cast<QPushButton*>(form.getDlgItem(17))->shortcut().isEmpty());
    EXPECT_EQ(form.getDlgItem(18)->sizeHint().height(), form.fontMetrics().height());

    set_title(form.getDlgItem(17), main_menu[-1]);  // no text of the language file
    update_titles();
    EXPECT_EQ(form.getDlgItemText(17), "");
}

TEST_F(Dialogs, TabPagesHaveTheirOwnItemsAndProcedures) {
    Form form({{tabs(9, {{&OKstr, {{field(10)}}}, {&cancelstr, {{field(10)}}}})}});
    std::string heard;
    auto page_proc = [&](char name) {
        return [&heard, name](DialogItems& items, unsigned message, std::intptr_t) {
            if (message == WM_INITDIALOG) items.setDlgItemText(10, {name});
            if (message == WM_PAINT) heard += items.getDlgItemText(10);
            return true;
        };
    };
    form.start(listener, {page_proc('a'), page_proc('b')});
    form.show();
    form.setDlgItemInt(9, 1);
    EXPECT_EQ(heard, "ab");
    EXPECT_EQ(form.page(1)->getDlgItemText(10), "b");
}

TEST_F(Dialogs, ThePagesEndCancelsAllOfThemOnceAndMessagesWait) {
    struct Target : MessageTarget {
        std::intptr_t sendMessage(unsigned, std::intptr_t, std::intptr_t) override { return ++got; }
        int got = 0;
    } target;
    const weak_target staying = app->openDialog(COLOR_DIALOG, listener)->weak();
    meanwhile([&](Dialog&) {
        sys->postMessage(target.weak(), WM_USER, 0, 0);
        meanwhile([&](Dialog&) {
            static_cast<QtSystem*>(sys)->moveClock(50);
            EXPECT_EQ(target.got, 0);
            page->webPlugInDestroy();
            run_deferred();
        });
        TMCOLOR color = 0;
        EXPECT_FALSE(DoHexagonalPaletteDialog(color));
    });
    auto stubborn = [&](DialogItems& items, unsigned message, std::intptr_t wparam) {
        return !listener(items, message, wparam);
    };
    EXPECT_EQ(app->runDialog(PASSWORD_DIALOG, stubborn), IDCANCEL);
    static_cast<QtSystem*>(sys)->moveClock(50);
    run_deferred();
    EXPECT_EQ(commands, (std::vector<std::intptr_t>{IDCANCEL, IDCANCEL}));
    EXPECT_EQ(target.got, 1);
    EXPECT_TRUE(staying.expired());
    EXPECT_FALSE(page);
}

TEST_F(Dialogs, ADoubleClickOnTheHoneycombConfirmsItsColor) {
    meanwhile([](Dialog& dialog) {
        QWidget* colors = QtDialogItems(&dialog).getDlgItem(HONEYCOMB_ITEM);
        const QPoint red = colors->property("cells").toList()[7].toPoint();
        QMouseEvent twice(QEvent::MouseButtonDblClick, red, red, Qt::LeftButton, Qt::LeftButton,
                          {});
        QCoreApplication::sendEvent(colors, &twice);
        dialog.reject();
    });
    TMCOLOR color = 0x123456;
    EXPECT_TRUE(DoHexagonalPaletteDialog(color));
    EXPECT_EQ(color, 0xFF0000u);
}

TEST_F(Dialogs, APaletteOpensOffTheBarAndAgreesWithTheSideBar) {
    engine().sendCurrentToolAction(0x8A0006);
    run_deferred();
    ASSERT_TRUE(Dialog::staying());
    EXPECT_GT(Dialog::staying()->x(), window.geometry().center().x());
    EXPECT_TRUE(window.isActiveWindow());
    QtDialogItems items(Dialog::staying());
    static_cast<QAbstractButton*>(items.getDlgItem(0x3ED0003))->click();
    EXPECT_EQ(shown_item(*find_menu_index(THICKNESS_MENU)), 3);
    engine().sendCurrentToolAction(0x3ED0002);
    EXPECT_EQ(items.getDlgItemInt(0x3ED0002), 1);
    EXPECT_EQ(items.getDlgItemInt(0x3ED0003), 0);
}

TEST_F(Dialogs, APaletteLeavesASmallFigureOfAWebPageInSight) {
    area->resize(300, 200);
    page->setClip(area->geometry(), area->geometry());
    engine().sendCurrentToolAction(0x8A0004);
    ASSERT_TRUE(Dialog::staying());
    EXPECT_GT(Dialog::staying()->x(), page->mapToGlobal(page->rect().topRight()).x());
}

TEST_F(Dialogs, AWrongPasswordEmptiesTheFieldAndTheRightOneEndsThePanel) {
    meanwhile([](Dialog& dialog) {
        press(Qt::Key_X, "x");
        press(Qt::Key_Return);
        EXPECT_TRUE(dialog.isVisible());
        press(Qt::Key_A, "  é23456789012345678901234");
        press(Qt::Key_Return);
        dialog.reject();
    });
    EXPECT_TRUE(ask_password("é2345678901234567890123-and more"));
    meanwhile([](Dialog& dialog) { dialog.close(); });
    EXPECT_FALSE(ask_password("x"));
}

}  // namespace

}  // namespace tirva
