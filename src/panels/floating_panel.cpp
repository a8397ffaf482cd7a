#include "panels/floating_panel.h"

#include "panels/icons.h"

#include <QMouseEvent>
#include <QPainter>

#include <algorithm>

namespace tirva {

FloatingPanel::FloatingPanel(QWidget* over, QPoint& kept)
    : QWidget(over), page(over), distance(kept) {
    setCursor(Qt::ArrowCursor);
    page->installEventFilter(this);
}

// A hidden page has its panel back, which so hides and ends with it.
void FloatingPanel::place() {
    const bool in_page = page->rect().contains(rect()) || !page->isVisible();
    if (QWidget* ground = in_page ? page : page->window(); ground != parentWidget()) {
        const bool shown = !isHidden();
        setParent(ground);
        setVisible(shown);
    }
    moveInside(in_page ? page->rect().bottomRight() - distance - rect().bottomRight()
                       : page->mapTo(window(), QPoint(page->width() + 6, 0)));
}

void FloatingPanel::moveInside(QPoint corner) {
    const QSize room = (parentWidget()->size() - size()).expandedTo({0, 0});
    move(std::clamp(corner.x(), 0, room.width()), std::clamp(corner.y(), 0, room.height()));
}

bool FloatingPanel::eventFilter(QObject*, QEvent* event) {
    const QEvent::Type type = event->type();
    if (type == QEvent::Resize || type == QEvent::Show || type == QEvent::Hide) place();
    return false;
}

void FloatingPanel::mousePressEvent(QMouseEvent* event) {
    raise();
    grip = event->position().toPoint();
}

void FloatingPanel::mouseMoveEvent(QMouseEvent* event) {
    if (!(event->buttons() & Qt::LeftButton)) return;
    moveInside(pos() + event->position().toPoint() - grip);
    if (parentWidget() == page) distance = page->rect().bottomRight() - geometry().bottomRight();
}

void FloatingPanel::paintEvent(QPaintEvent*) {
    paint_panel(*this);
}

void paint_panel(QWidget& panel) {
    QPainter painter(&panel);
    painter.setRenderHint(QPainter::Antialiasing);
    const QPalette& colors = panel.palette();
    const QColor ground = colors.color(QPalette::Window), ink = colors.color(QPalette::Text);
    painter.setPen(mix(ground, ink, 0.3));
    painter.setBrush(ground);
    painter.drawRoundedRect(QRectF(panel.rect()).adjusted(0.5, 0.5, -0.5, -0.5), 5, 5);
}

}  // namespace tirva
