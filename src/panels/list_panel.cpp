#include "panels/list_panel.h"

#include "panels/icons.h"
#include "platform/messages.h"
#include "platform/state.h"

#include <QApplication>
#include <QMouseEvent>
#include <QPainter>
#include <QtMath>

#include <algorithm>
#include <climits>
#include <cmath>
#include <utility>

namespace tirva {

namespace {

constexpr int SHADOW = 7, MARGIN = SHADOW + 5;  // round the cells
constexpr int HEXAGONS = 24;                    // pixels between the centres of two colours

// Texts in the colour of an object can be read on any ground.
QColor readable(QColor color, const QColor& ground) {
    auto light = [](const QColor& c) { return qGray(c.rgb()); };
    const bool dark = light(ground) < 128;
    for (int i = 0; i < 12 && std::abs(light(color) - light(ground)) < 130; ++i)
        color = mix(color, dark ? Qt::white : Qt::black, 0.15);
    return color;
}

}  // namespace

ListPanel::ListPanel(QWidget* page, Shape s, std::vector<list_cell> c, int now)
    : QWidget(page), shape(s), cells(std::move(c)), current(now) {
    hide();
    setCursor(Qt::ArrowCursor);
    setMouseTracking(true);
}

ListPanel::~ListPanel() {
    finish(-1);
}

// Places.

void ListPanel::arrange(int room) {
    int text_width = 0;
    for (const list_cell& c : cells)
        text_width = std::max(text_width, fontMetrics().horizontalAdvance(c.text));
    QSize size(icon_size + 8, icon_size + 8);
    if (shape == COLUMN)
        size = {text_width + 24 + (cells[0].icon ? icon_size + 8 : 0),
                std::max(fontMetrics().height() + 8, cells[0].icon ? icon_size + 4 : 0)};
    QPoint at(MARGIN, MARGIN);
    for (list_cell& c : cells) {
        (shape == ROW ? at.rx() : at.ry()) += 3 * c.separator;
        if (shape == COLUMN && at.y() + size.height() > room - MARGIN)
            at = {at.x() + size.width(), MARGIN};
        c.place = QRect(at, size);
        at = shape == ROW ? at + QPoint(size.width(), 0) : at + QPoint(0, size.height());
    }
}

// Rings round the first colour, side by side from the right, and a row of greys below.
void ListPanel::arrange_honeycomb() {
    auto toward = [](int degrees) {
        return QPointF(std::cos(qDegreesToRadians(double(degrees))),
                       std::sin(qDegreesToRadians(double(degrees))));
    };
    std::vector<QPointF> centres{{0, 0}};
    for (int ring = 1; ring < 4; ++ring)
        for (int side = 0; side < 6; ++side)
            for (int i = 0; i < ring; ++i)
                centres.push_back(ring * toward(-60 * side) + i * toward(-60 * side - 120));
    for (double x : {-1.5, -0.5, 0.5, 1.5}) centres.emplace_back(x, 5 * std::sqrt(0.75));
    for (std::size_t i = 0; i < cells.size() && i < centres.size(); ++i) {
        const QPointF corner = (centres[i] + QPointF(3, 3 * std::sqrt(0.75))) * HEXAGONS;
        cells[i].place =
            QRect(corner.toPoint() + QPoint(MARGIN, MARGIN + 2), QSize(HEXAGONS, HEXAGONS));
    }
}

void ListPanel::open(QPoint where, int size) {
    if (cells.empty()) return finish(-1);
    icon_size = size;
    const QRect page = parentWidget()->rect();
    if (shape == HONEYCOMB)
        arrange_honeycomb();
    else
        arrange(page.height());
    QRect all;
    for (const list_cell& c : cells) all |= c.place;
    resize(all.right() + 1 + MARGIN, all.bottom() + 1 + MARGIN);
    where -= QPoint(SHADOW, SHADOW);
    // Above the pointer where there is no room below: no line lies under it before the user chose.
    const int above = where.y() - height() + 2 * SHADOW;
    if (shape == COLUMN && where.y() + height() > page.height() && above >= 0) where.setY(above);
    move(std::max(0, std::min(where.x(), page.width() - width())),
         std::max(0, std::min(where.y(), page.height() - height())));
    is_open = true;
    windows.pulldownmenuwindow = this;
    qApp->installEventFilter(this);
    raise();
    show();
}

void ListPanel::close() {
    finish(-1);
}

QPoint ListPanel::centre(int cell) const {
    return cells[std::size_t(cell)].place.center();
}

void ListPanel::finish(int cell) {
    const auto tell = std::exchange(done, {});
    if (std::exchange(is_open, false)) {
        qApp->removeEventFilter(this);
        if (windows.pulldownmenuwindow == this) windows.pulldownmenuwindow = nullptr;
        hide();
        deleteLater();
    }
    if (tell) tell(cell);
}

std::intptr_t ListPanel::sendMessage(unsigned message, std::intptr_t, std::intptr_t) {
    if (message == WM_CLOSE) finish(-1);
    return 0;
}

// Mouse and keys.

bool ListPanel::eventFilter(QObject* watched, QEvent* event) {
    if (!watched->isWidgetType()) return false;
    switch (event->type()) {
        case QEvent::MouseMove:
        case QEvent::MouseButtonPress:
        case QEvent::MouseButtonDblClick:
        case QEvent::MouseButtonRelease:
            follow(static_cast<QMouseEvent*>(event)->globalPosition().toPoint(), event->type());
            break;
        case QEvent::KeyPress:
            takeKey(static_cast<QKeyEvent*>(event)->key());
            break;
        case QEvent::KeyRelease:
        case QEvent::ShortcutOverride:
        case QEvent::Wheel:
        case QEvent::ContextMenu:
            break;
        default:
            return false;
    }
    event->accept();
    return true;
}

void ListPanel::takeKey(int key) {
    switch (key) {
        case Qt::Key_Left:
            return step({-1, 0});
        case Qt::Key_Right:
            return step({1, 0});
        case Qt::Key_Up:
            return step({0, -1});
        case Qt::Key_Down:
            return step({0, 1});
        case Qt::Key_Return:
        case Qt::Key_Enter:
        case Qt::Key_Space:
            if (under >= 0) finish(under);
            return;
        case Qt::Key_Escape:
            return finish(-1);
        default:
            return;
    }
}

// To the nearest cell in that direction, from the edge to the opposite one.
void ListPanel::step(QPoint direction) {
    if (under < 0) return pointAtCurrent();
    int nearest = under, least = INT_MAX;
    for (std::size_t i = 0; i < cells.size(); ++i) {
        const QPoint off = centre(int(i)) - centre(under);
        const int along = QPoint::dotProduct(off, direction);
        const int across = std::abs(QPoint::dotProduct(off, direction.transposed()));
        const int cost = along > 0 ? along + across : 100000 + along + 10 * across;
        if (!along || !cells[i].enabled || cost >= least) continue;
        nearest = int(i);
        least = cost;
    }
    if (nearest != under)
        point(nearest);
    else if (const auto tell = beyond)
        tell(direction);
}

void ListPanel::pointAtCurrent() {
    auto usable = [](const list_cell& c) { return c.enabled; };
    if (current >= 0 && usable(cells[std::size_t(current)])) return point(current);
    const auto first = std::find_if(cells.begin(), cells.end(), usable);
    if (first != cells.end()) point(int(first - cells.begin()));
}

void ListPanel::point(int cell) {
    if (std::exchange(under, cell) == cell) return;
    update();
    if (hovered) hovered(cell);
}

int ListPanel::cellAt(QPoint where) const {
    for (std::size_t i = 0; i < cells.size(); ++i) {
        const QPoint off = where - cells[i].place.center();
        const bool hit = shape == HONEYCOMB ? std::hypot(off.x(), off.y()) <= HEXAGONS / 2.0
                                            : cells[i].place.contains(where);
        if (hit) return int(i);
    }
    return -1;
}

void ListPanel::follow(QPoint global, QEvent::Type type) {
    const QPoint where = mapFromGlobal(global);
    const bool inside = rect().adjusted(SHADOW, SHADOW, -SHADOW, -SHADOW).contains(where);
    int cell = cellAt(where);
    if (cell < 0 && inside) cell = under;  // between two cells the last one stays
    if (cell >= 0 && !cells[std::size_t(cell)].enabled) cell = -1;
    point(cell);
    settled |= cell >= 0 || type == QEvent::MouseButtonPress;
    const bool click = type == QEvent::MouseButtonRelease && settled && (cell >= 0 || !inside);
    const auto tell = inside ? nullptr : outside;
    if (click) finish(cell);
    if (tell) tell(global, click);
}

// Pictures.

void ListPanel::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    const QRectF body = QRectF(rect()).adjusted(SHADOW, SHADOW, -SHADOW, -SHADOW);
    painter.setPen(Qt::NoPen);
    painter.setBrush(QColor(0, 0, 0, 9));
    for (int i = 1; i < SHADOW; ++i)
        painter.drawRoundedRect(body.adjusted(-i, 2 - i, i, i), 5 + i, 5 + i);
    const QColor ground = palette().color(QPalette::Base), ink = palette().color(QPalette::Text);
    painter.setPen(mix(ground, ink, 0.3));
    painter.setBrush(ground);
    painter.drawRoundedRect(body.adjusted(0.5, 0.5, -0.5, -0.5), 5, 5);

    if (shape == HONEYCOMB) {
        for (const list_cell& c : cells) paintHexagon(painter, c, false);
        for (int marked : {current, under})
            if (marked >= 0) paintHexagon(painter, cells[std::size_t(marked)], true);
        return;
    }
    for (std::size_t i = 0; i < cells.size(); ++i)
        paintRow(painter, cells[i], int(i) == current, int(i) == under);
}

void ListPanel::paintRow(QPainter& painter, const list_cell& cell, bool now, bool pointed) const {
    const QColor ground = palette().color(QPalette::Base), ink = palette().color(QPalette::Text);
    QRect place = cell.place;
    if (cell.separator && place.top() > MARGIN) {
        const int y = place.top() - 3 * cell.separator / 2;
        painter.setPen(mix(ground, ink, 0.15));
        painter.drawLine(QPointF(place.left() + 4, y + 0.5), QPointF(place.right() - 3, y + 0.5));
    }
    if (now || pointed) {
        painter.setPen(Qt::NoPen);
        painter.setBrush(mix(ground, palette().color(QPalette::Highlight), pointed ? 0.35 : 0.13));
        painter.drawRoundedRect(place, 4, 4);
    }
    painter.setOpacity(cell.enabled ? 1 : 0.35);
    if (cell.icon) {
        const int top = place.top() + (place.height() - icon_size) / 2;
        painter.drawImage(place.left() + 4, top, icon_image(*cell.icon, icon_size, *this));
        place.setLeft(place.left() + icon_size);
    }
    painter.setPen(cell.color.isValid() ? readable(cell.color, ground) : ink);
    painter.drawText(place.adjusted(12, 0, 0, 0), Qt::AlignVCenter | Qt::TextSingleLine, cell.text);
    painter.setOpacity(1);
}

void ListPanel::paintHexagon(QPainter& painter, const list_cell& cell, bool marked) const {
    const QColor ground = palette().color(QPalette::Base), ink = palette().color(QPalette::Text);
    const QPointF centre = QRectF(cell.place).center();
    QPolygonF outline;
    for (int corner = 0; corner < 6; ++corner) {
        const double angle = qDegreesToRadians(60.0 * corner + 30);
        outline << centre + QPointF(std::cos(angle), std::sin(angle)) * HEXAGONS / std::sqrt(3);
    }
    painter.setPen(marked ? QPen(ink, 2.5) : QPen(mix(ground, ink, 0.25), 1));
    painter.setBrush(cell.color);
    painter.drawPolygon(outline);
}

}  // namespace tirva
