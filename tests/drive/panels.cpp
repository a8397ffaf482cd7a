// The lines that work dialogs and panels, through the events that a user's hands would cause.
// Items carry their number in the property "tag". A drawn item tells what it shows in "text", and
// where its cells are in "cells" and "cell_words".
#include "driver.h"
#include "host/page.h"

#include <QAbstractItemView>
#include <QApplication>
#include <QCheckBox>
#include <QClipboard>
#include <QComboBox>
#include <QDialog>
#include <QFile>
#include <QLineEdit>
#include <QMimeData>
#include <QPointer>
#include <QSlider>
#include <QTabBar>
#include <QTest>
#include <QWindow>

#include <vector>

namespace {

// Finding.

// Dialogs, and widgets in a page that have the property "panel", in the order of their opening.
struct Panels : QObject {
    bool eventFilter(QObject* object, QEvent* event) override {
        if (event->type() != QEvent::Show || event->spontaneous()) return false;
        auto* widget = qobject_cast<QWidget*>(object);
        if (!widget) return false;
        if (widget->property("panel").toBool() ||
            (widget->isWindow() && widget->inherits("QDialog")))
            opened.emplace_back(widget);
        return false;
    }
    QWidget* last() {
        std::erase_if(opened, [](const QWidget* panel) { return !panel || !panel->isVisible(); });
        return opened.empty() ? nullptr : opened.back().data();
    }
    std::vector<QPointer<QWidget>> opened;
};
Panels* panels;

QWidget* panel() {
    if (!panels->last()) fail("no panel is open");
    return panels->last();
}

QList<QWidget*> visibleIn(QWidget* holder) {
    QList<QWidget*> found = holder->findChildren<QWidget*>();
    found.prepend(holder);
    found.removeIf([&](QWidget* w) { return !w->isVisible() || w->window() != holder->window(); });
    return found;
}

QWidget* tagged(QWidget* holder, int tag) {
    for (QWidget* widget : visibleIn(holder))
        if (widget->property("tag") == tag) return widget;
    return nullptr;
}

QWidget* usable(QWidget* item) {
    if (!item) fail("the panel shows no such item");
    if (!item->isEnabled()) fail("the item is disabled");
    return item;
}

QWidget* item(Words& words) {
    return usable(tagged(panel(), words.number("an item")));
}

QStringList rowsOf(const QAbstractItemModel& model, const QModelIndex& root, int column) {
    QStringList rows;
    for (int row = 0; row < model.rowCount(root); ++row)
        rows << model.index(row, column, root).data().toString().simplified();
    return rows;
}

QStringList tabsOf(const QTabBar& bar) {
    QStringList titles;
    for (int tab = 0; tab < bar.count(); ++tab) titles << plain(bar.tabText(tab));
    return titles;
}

// Acting.

void click(QWidget* widget, QPoint where) {
    widget->activateWindow();
    QCoreApplication::processEvents();
    // A button may delete itself when it is released, a drawn item even when it is pressed.
    const QPointer alive = widget;
    QTest::mousePress(widget, Qt::LeftButton, {}, where);
    if (alive) QTest::mouseRelease(widget, Qt::LeftButton, {}, where);
}

void click(QWidget* widget) {
    const bool box = qobject_cast<QCheckBox*>(widget);
    click(widget, {box ? 8 : widget->width() / 2, widget->height() / 2});
}

void clickCell(QWidget* widget, qsizetype cell) {
    click(widget, widget->property("cells").toList()[cell].toPoint());
}

void type(const QString& text) {
    for (char32_t character : text.toUcs4()) typeCharacter(QString::fromUcs4(&character, 1));
}

void push(Words& words) {
    const QString wanted = words.rest("an item");
    bool is_number = false;
    const int tag = wanted.toInt(&is_number, 0);
    if (QWidget* found = is_number ? tagged(panel(), tag) : nullptr) return click(usable(found));
    for (QWidget* widget : visibleIn(panel())) {
        if (auto* button = qobject_cast<QAbstractButton*>(widget))
            if (plain(button->text()) == wanted) return click(usable(button));
        if (auto* bar = qobject_cast<QTabBar*>(widget); bar && tabsOf(*bar).contains(wanted))
            return click(usable(bar), bar->tabRect(int(tabsOf(*bar).indexOf(wanted))).center());
        if (auto cell = widget->property("cell_words").toStringList().indexOf(wanted); cell >= 0)
            return clickCell(usable(widget), cell);
    }
    usable(nullptr);
}

void fillIn(QWidget* field, const QString& text) {
    if (auto* inner = field->findChild<QLineEdit*>()) field = inner;
    if (field->property("readOnly") != false) fail("the item is no field");
    field->activateWindow();
    field->setFocus();
    QCoreApplication::processEvents();
    QTest::keyClick(field, Qt::Key_A, Qt::ControlModifier);
    text.isEmpty() ? QTest::keyClick(field, Qt::Key_Delete) : type(text);
}

// What can be picked in an item, and how.
struct Entries {
    QStringList words;
    std::function<void(int)> pick;
};

Entries entriesOf(QWidget* item) {
    if (auto* list = qobject_cast<QComboBox*>(item))
        return {rowsOf(*list->model(), list->rootModelIndex(), 0), [list](int row) {
                    QTest::keyClick(list, Qt::Key_F4);
                    list->view()->setCurrentIndex(list->model()->index(row, 0));
                    QTest::keyClick(list->view(), Qt::Key_Return);
                }};
    if (auto* list = qobject_cast<QAbstractItemView*>(item))
        return {rowsOf(*list->model(), list->rootIndex(), 0), [list](int row) {
                    const QModelIndex entry = list->model()->index(row, 0, list->rootIndex());
                    list->scrollTo(entry);
                    const QRect seen = list->visualRect(entry) & list->viewport()->rect();
                    click(list->viewport(), seen.center());
                }};
    if (auto* slider = qobject_cast<QSlider*>(item))
        return {QStringList(slider->maximum() - slider->minimum() + 1), [slider](int place) {
                    QTest::keyClick(slider, Qt::Key_Home);
                    while (place-- > 0) QTest::keyClick(slider, Qt::Key_Right);
                }};
    if (auto* bar = item->findChild<QTabBar*>({}, Qt::FindDirectChildrenOnly))
        return {tabsOf(*bar), [bar](int tab) { click(bar, bar->tabRect(tab).center()); }};
    QStringList cells = item->property("cell_words").toStringList();
    cells.resize(item->property("cells").toList().size());
    return {cells, [item](int cell) { clickCell(item, cell); }};
}

void pick(Words& words) {
    const Entries entries = entriesOf(item(words));
    const QString wanted = words.rest("an entry");
    qsizetype entry = entries.words.indexOf(wanted);
    if (entry < 0) entry = wanted.toInt() - 1;
    if (entry < 0 || entry >= entries.words.size()) fail("the item has no such entry");
    entries.pick(int(entry));
}

// For random scripts: does something to one of the panel's items, if there are any.
void poke(Words& words) {
    const int which = words.number("an item"), how = words.number("a number");
    const QString text = words.rest("a text");
    QList<QWidget*> items = panels->last() ? visibleIn(panel()) : QList<QWidget*>();
    items.removeIf([](QWidget* w) { return !w->property("tag").isValid() || !w->isEnabled(); });
    if (items.isEmpty()) return;
    QWidget* found = items[which % items.size()];
    if (found->property("readOnly") == false || (found->property("editable") == true && how % 2))
        return fillIn(found, text);
    if (const Entries entries = entriesOf(found); !entries.words.isEmpty())
        return entries.pick(int(how % entries.words.size()));
    if (qobject_cast<QAbstractButton*>(found)) return click(found);
    const QPoint from(found->width() * (how % 10) / 10, found->height() * (how / 10 % 10) / 10);
    const QPoint to = from + QPoint(how % 7 - 3, how % 5 - 2) * (how / 20);
    const QPointer alive = found;
    QTest::mousePress(found, Qt::LeftButton, {}, from);
    if (alive) QTest::mouseMove(found, to);
    if (alive) QTest::mouseRelease(found, Qt::LeftButton, {}, to);
}

// Escape in the dialog on top, if one is open. Answers that nobody asked for go.
void dismiss(Words&) {
    library.plugin->answer(nullptr);
    auto* dialog = qobject_cast<QDialog*>(QApplication::activeModalWidget());
    if (!dialog) dialog = qobject_cast<QDialog*>(panels->last());
    if (dialog) QTest::keyClick(dialog, Qt::Key_Escape);
}

// The tool bar.

// A menu's button; 0 is the free space before the trash, -1 the figure.
QPoint placeInBar(int menu) {
    constexpr int trash = 999;
    QWidget* page = figureView()->window();
    const QWidget* found = menu < 0 ? figureView() : tagged(page, menu ? menu : trash);
    if (!found) fail("the bar has no such button");
    const QPoint beside(menu ? 0 : -found->width(), 0);
    return found->mapTo(
        page,
        (menu < 0 ? found->rect().bottomLeft() + QPoint(9, -9) : found->rect().center()) + beside);
}

void dragtool(Words& words) {
    const int place = words.number("a tool");
    const QPoint from = placeInBar(place >> 16), to = placeInBar(words.number("a menu"));
    QWidget* page = figureView()->window();
    QWindow* window = page->windowHandle();
    page->activateWindow();
    QTest::mouseMove(window, from);
    QTest::mouseClick(window, Qt::LeftButton, {}, from);
    const QVariant cell = panel()->property("cells").toList().value((place & 0xFFFF) - 1);
    if (!cell.isValid()) fail("the menu has no such tool");
    const QPoint tool = panel()->mapTo(page, cell.toPoint());
    QTest::mouseMove(window, tool);
    QTest::mousePress(window, Qt::LeftButton, {}, tool);
    for (const QPoint& on_the_way : {from, (from + to) / 2, to}) {
        QTest::mouseMove(window, on_the_way);
        settle();
    }
    QTest::mouseRelease(window, Qt::LeftButton, {}, to);
}

// Looking.

QStringList wordsOf(QWidget* widget) {
    if (auto* field = qobject_cast<QLineEdit*>(widget)) return {field->displayText()};
    if (auto* button = qobject_cast<QAbstractButton*>(widget)) return {plain(button->text())};
    if (auto* bar = qobject_cast<QTabBar*>(widget)) return tabsOf(*bar);
    QStringList shown = widget->property("cell_words").toStringList();
    if (auto* view = qobject_cast<QAbstractItemView*>(widget); view && view->model())
        for (int column = 0; column < view->model()->columnCount(view->rootIndex()); ++column)
            shown << rowsOf(*view->model(), view->rootIndex(), column);
    for (const char* name : {"text", "title", "currentText", "plainText"})
        shown << widget->property(name).toString();
    return widget->isWindow() ? shown << widget->windowTitle() : shown;
}

bool isShown(const QString& wanted) {
    for (QWidget* window : QApplication::topLevelWidgets())
        for (QWidget* widget : visibleIn(window))
            for (const QString& shown : wordsOf(widget))
                if (shown.simplified().contains(wanted)) return true;
    return false;
}

void clipboard(Words& words) {
    const QString type = words.take("a type");
    QFile file(words.rest("a file"));
    const QMimeData* held = QApplication::clipboard()->mimeData();
    if (!held || !held->hasFormat(type)) fail("the clipboard holds nothing of that type");
    if (!file.open(QIODevice::WriteOnly) || file.write(held->data(type)) < 0)
        fail("can't write " + file.fileName());
}

}  // namespace

// clang-format off
Lines panel_lines() {
    panels = new Panels;
    panels->setParent(qApp);
    qApp->installEventFilter(panels);
    return {
        {"type", [](Words& w) { type(w.rest("a text")); }},
        {"push", push},
        {"fill", [](Words& w) { QWidget* field = item(w); fillIn(field, std::exchange(w.left, {}).join(' ')); }},
        {"pick", pick},
        {"poke", poke},
        {"dismiss", dismiss},
        {"dragtool", dragtool},
        {"shows", [](Words& w) { if (!isShown(w.rest("a text"))) fail("no window shows this"); }},
        {"lacks", [](Words& w) { if (isShown(w.rest("a text"))) fail("a window shows this"); }},
        {"panel", [](Words& w) { QString file = w.rest("a file"); if (!panel()->grab().save(file, "PNG")) fail("can't write " + file); }},
        {"clipboard", clipboard},
    };
}
// clang-format on
