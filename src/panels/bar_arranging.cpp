// The tool bar while the user arranges it. A tool is picked up in its list, by a press or by
// Return, and dropped on a button, on an open list, or on free space.
#include "panels/bar.h"

#include "base/strings.h"
#include "panels/icons.h"
#include "platform/application.h"
#include "toolbox/arrangement.h"
#include "toolbox/menus.h"

#include <QAbstractButton>
#include <QApplication>
#include <QMouseEvent>

namespace tirva {

void Bar::pickUp(std::uint32_t place, bool by_mouse) {
    if (!can_be_moved(place)) return;
    carried = place;
    const menu_item& picked = *find_tool(place);
    if (!by_mouse) {
        list->close();
        return app->displayHelp(tool_name(picked) + " – " + carry_tool_help);
    }
    travelled = false;
    showListInPassing();
    QApplication::setOverrideCursor(
        QCursor(QPixmap::fromImage(icon_image(icon_of(picked), 32, *this))));
    qApp->installEventFilter(this);
    dragging = true;
}

// In a low window a list lies on the bar, where the tool is to go.
void Bar::showListInPassing() {
    if (!list) return;
    list->onlyShow();
    if (list->mapToGlobal(QPoint()).y() < mapToGlobal(rect().center()).y()) list->close();
}

void Bar::letGo() {
    if (!std::exchange(carried, 0)) return;
    if (std::exchange(dragging, false)) {
        qApp->removeEventFilter(this);
        QApplication::restoreOverrideCursor();
    }
    if (list) list->close();
    tellFocus();
}

void Bar::drop(int to_menu) {
    const std::uint32_t place = carried;
    const bool by_keys = !dragging;
    letGo();
    const int id = move_tool(place, to_menu);
    for (int i = 0; by_keys && i < int(buttons.size()); ++i)
        if (menuOf(i).id == id) buttons[std::size_t(i)]->setFocus();
}

// The window's events: the list that was pressed may be gone, and then no widget gets them.
bool Bar::eventFilter(QObject* watched, QEvent* event) {
    if (event->type() == QEvent::KeyPress) {
        if (static_cast<QKeyEvent*>(event)->key() == Qt::Key_Escape) letGo();
        return true;
    }
    const bool released = event->type() == QEvent::MouseButtonRelease;
    if (!watched->isWindowType() || (!released && event->type() != QEvent::MouseMove)) return false;
    const QPoint global = static_cast<QMouseEvent*>(event)->globalPosition().toPoint();
    const QPoint where = mapFromGlobal(global);
    const bool in_bar = rect().contains(where);
    const bool in_list = list && list->rect().contains(list->mapFromGlobal(global));
    const int button = in_bar ? buttonAt(where) : in_list ? pressed : -1;
    if (released) {
        travelled && (in_bar || in_list) ? drop(button >= 0 ? menuOf(button).id : NEW_MENU)
                                         : letGo();
        return false;
    }
    travelled = true;
    if (std::exchange(pointed, button) == button) return false;
    if (button >= 0 && button != pressed) open(button);
    showListInPassing();
    update();
    return false;
}

// The arrow keys go along the bar as ever.
bool Bar::carryByKey(int key) {
    if (key == Qt::Key_Return || key == Qt::Key_Enter || key == Qt::Key_Space)
        drop(menuOf(focused()).id);
    else if (key == Qt::Key_Insert)
        drop(NEW_MENU);
    else if (key == Qt::Key_Escape)
        letGo();
    else
        return key == Qt::Key_Down;
    return true;
}

}  // namespace tirva
