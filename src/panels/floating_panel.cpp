#include "panels/floating_panel.h"

#include "panels/icons.h"

#include <QMouseEvent>
#include <QPainter>

#include <algorithm>

namespace tirva {

FloatingPanel::FloatingPanel(QWidget* page, QPoint& kept) : QWidget(page), distance(kept) {
    setCursor(Qt::ArrowCursor);
    page->installEventFilter(this);
}

// The whole panel stays in the page.
void FloatingPanel::place() {
    const QRect page = parentWidget()->rect();
    const QPoint corner = page.bottomRight() - distance - rect().bottomRight();
    move(std::clamp(corner.x(), 0, std::max(0, page.width() - width())),
         std::clamp(corner.y(), 0, std::max(0, page.height() - height())));
}

bool FloatingPanel::eventFilter(QObject*, QEvent* event) {
    if (event->type() == QEvent::Resize) place();
    return false;
}

void FloatingPanel::mousePressEvent(QMouseEvent* event) {
    grip = event->position().toPoint();
}

void FloatingPanel::mouseMoveEvent(QMouseEvent* event) {
    if (!(event->buttons() & Qt::LeftButton)) return;
    distance -= event->position().toPoint() - grip;
    place();
    distance = parentWidget()->rect().bottomRight() - geometry().bottomRight();
}

void FloatingPanel::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    const QColor ground = palette().color(QPalette::Window), ink = palette().color(QPalette::Text);
    painter.setPen(mix(ground, ink, 0.3));
    painter.setBrush(ground);
    painter.drawRoundedRect(QRectF(rect()).adjusted(0.5, 0.5, -0.5, -0.5), 5, 5);
}

}  // namespace tirva
