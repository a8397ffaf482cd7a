#include "panels/list_panel.h"

#include "panels/honeycomb.h"
#include "panels/icons.h"
#include "platform/messages.h"
#include "platform/state.h"
#include "toolbox/color_chooser.h"

#include <QApplication>
#include <QMouseEvent>
#include <QPainter>

#include <algorithm>
#include <climits>
#include <cmath>
#include <utility>

namespace tirva {

namespace {

constexpr int SHADOW = 7, MARGIN = SHADOW + 5;  // round the cells

// Texts in the colour of an object can be read on any ground.
QColor readable(QColor color, const QColor& ground) {
    auto light = [](const QColor& c) { return qGray(c.rgb()); };
    const bool dark = light(ground) < 128;
    for (int i = 0; i < 12 && std::abs(light(color) - light(ground)) < 130; ++i)
        color = mix(color, dark ? Qt::white : Qt::black, 0.15);
    return color;
}

}  // namespace

int cell_at(const std::vector<list_cell>& cells, QPoint where) {
    for (std::size_t i = 0; i < cells.size(); ++i) {
        const QPoint off = where - cells[i].place.center();
        const bool hit = cells[i].round ? std::hypot(off.x(), off.y()) <= HEXAGONS / 2.0
                                        : cells[i].place.contains(where);
        if (hit) return int(i);
    }
    return -1;
}

QPoint arrow_direction(int key) {
    return {(key == Qt::Key_Right) - (key == Qt::Key_Left),
            (key == Qt::Key_Down) - (key == Qt::Key_Up)};
}

int cell_towards(const std::vector<list_cell>& cells, int from, QPoint direction) {
    int nearest = from, least = INT_MAX;
    for (std::size_t i = 0; i < cells.size(); ++i) {
        const QPoint off = cells[i].place.center() - cells[std::size_t(from)].place.center();
        const int along = QPoint::dotProduct(off, direction);
        const int across = std::abs(QPoint::dotProduct(off, direction.transposed()));
        const int cost = along > 0 ? along + across : 100000 + along + 10 * across;
        if (!along || cost >= least) continue;
        nearest = int(i);
        least = cost;
    }
    return nearest;
}

void publish_cells(QWidget& widget, const std::vector<list_cell>& cells) {
    QVariantList centres;
    QStringList words;
    for (const list_cell& cell : cells) {
        centres << cell.place.center();
        words << cell.text;
    }
    widget.setProperty("cells", centres);
    widget.setProperty("cell_words", words);
}

ListPanel::ListPanel(QWidget* over, Shape s, std::vector<list_cell> c, int now)
    : QWidget(over->window()), page(over), shape(s), cells(std::move(c)), current(now) {
    hide();
    setCursor(Qt::ArrowCursor);
    setMouseTracking(true);
    setProperty("panel", true);
    if (shape == HONEYCOMB) setProperty("tag", HONEYCOMB_ITEM);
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

void ListPanel::arrange_honeycomb() {
    QRect colors;
    for (list_cell& c : cells) {
        c.place.translate(MARGIN, MARGIN);
        if (c.round)
            colors |= c.place;
        else
            c.place = {colors.left(), colors.bottom() + 12, colors.width(),
                       fontMetrics().height() + 8};
    }
}

void ListPanel::open(QPoint where, int size) {
    if (cells.empty()) return finish(-1);
    icon_size = size;
    where = page->mapTo(window(), where);
    const QRect room = window()->rect();
    if (shape == HONEYCOMB)
        arrange_honeycomb();
    else
        arrange(room.height() - where.y() + SHADOW);
    // Columns below the button; where those are too wide, as high as the window.
    if (shape == COLUMN && (opener.isNull() || cells.back().place.right() + MARGIN >= room.width()))
        arrange(room.height());
    if (opener.isNull()) opener = QRect(where, where).adjusted(-3, -3, 3, 3);
    QRect all;
    for (const list_cell& c : cells) all |= c.place;
    resize(all.right() + 1 + MARGIN, all.bottom() + 1 + MARGIN);
    where -= QPoint(SHADOW, SHADOW);
    // Above the pointer where there is no room below: no line lies under it before the user chose.
    const int above = where.y() - height() + 2 * SHADOW;
    if (shape == COLUMN && where.y() + height() > room.height() && above >= 0) where.setY(above);
    move(std::max(0, std::min(where.x(), room.width() - width())),
         std::max(0, std::min(where.y(), room.height() - height())));
    publish_cells(*this, cells);
    is_open = true;
    windows.pulldownmenuwindow = this;
    qApp->installEventFilter(this);
    raise();
    show();
}

void ListPanel::close() {
    finish(-1);
}

void ListPanel::onlyShow() {
    qApp->removeEventFilter(this);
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
    if (watched == page && event->type() == QEvent::Hide) finish(-1);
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
    if (const QPoint direction = arrow_direction(key); !direction.isNull()) return step(direction);
    if (key == Qt::Key_Escape) return finish(-1);
    if (under < 0 || (key != Qt::Key_Return && key != Qt::Key_Enter && key != Qt::Key_Space))
        return;
    grabbed ? grabbed(under, false) : finish(under);
}

void ListPanel::step(QPoint direction) {
    if (under < 0) return pointAtCurrent();
    if (const int nearest = cell_towards(cells, under, direction); nearest != under) {
        reveal(centre(nearest) * parentWidget()->width() / width());
        point(nearest);
    } else if (const auto tell = beyond) {
        tell(direction);
    }
}

void ListPanel::pointAtCurrent() {
    if (!cells.empty()) point(std::max(current, 0));
}

void ListPanel::point(int cell) {
    if (std::exchange(under, cell) == cell) return;
    update();
    if (hovered) hovered(cell);
}

// A list that is wider than the window slides: near the window's edge its own edge is seen.
void ListPanel::reveal(QPoint in_window) {
    const int room = parentWidget()->width();
    if (width() > room)
        move((room - width()) * std::clamp(in_window.x(), 0, room) / std::max(room, 1), y());
}

void ListPanel::follow(QPoint global, QEvent::Type type) {
    const QPoint in_window = parentWidget()->mapFromGlobal(global);
    if (type == QEvent::MouseMove) reveal(in_window);
    if (!settled && type != QEvent::MouseButtonPress && opener.contains(in_window)) return;
    const QPoint where = mapFromGlobal(global);
    const bool inside = rect().adjusted(SHADOW, SHADOW, -SHADOW, -SHADOW).contains(where);
    int cell = cell_at(cells, where);
    if (cell < 0 && inside) cell = under;  // between two cells the last one stays
    point(cell);
    if (grabbed && cell >= 0) {
        if (type == QEvent::MouseButtonPress || type == QEvent::MouseButtonDblClick)
            grabbed(cell, true);
        return;
    }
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

    paint_honeycomb(painter, *this, cells, {current, under});
    for (std::size_t i = 0; i < cells.size(); ++i)
        if (!cells[i].round) paintRow(painter, cells[i], int(i) == current, int(i) == under);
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
    if (cell.icon) {
        const int top = place.top() + (place.height() - icon_size) / 2;
        painter.drawImage(place.left() + 4, top, icon_image(*cell.icon, icon_size, *this));
        place.setLeft(place.left() + icon_size);
    }
    painter.setPen(cell.color.isValid() ? readable(cell.color, ground) : ink);
    if (shape != HONEYCOMB) place.adjust(12, 0, 0, 0);
    const int align = shape == HONEYCOMB ? Qt::AlignCenter : Qt::AlignVCenter;
    painter.drawText(place, align | Qt::TextSingleLine, cell.text);
}

}  // namespace tirva
