#include "panels/honeycomb.h"

#include "base/palette.h"
#include "panels/icons.h"

#include <QMouseEvent>
#include <QPainter>
#include <QtMath>

#include <cmath>

namespace tirva {

namespace {

constexpr int MARGIN = 4;  // for the marks and the frame of the focus

QPointF toward(double degrees) {
    return {std::cos(qDegreesToRadians(degrees)), std::sin(qDegreesToRadians(degrees))};
}

void paint_hexagon(QPainter& painter, const list_cell& cell) {
    QPolygonF outline;
    for (int corner = 0; corner < 6; ++corner)
        outline << QRectF(cell.place).center() + toward(60 * corner + 30) * HEXAGONS / std::sqrt(3);
    painter.drawPolygon(outline);
}

}  // namespace

// Rings round the first colour, side by side from the right, and a row of greys below.
std::vector<list_cell> honeycomb_cells(QPoint corner) {
    std::vector<QPointF> centres{{0, 0}};
    for (int ring = 1; ring < 4; ++ring)
        for (int side = 0; side < 6; ++side)
            for (int i = 0; i < ring; ++i)
                centres.push_back(ring * toward(-60 * side) + i * toward(-60 * side - 120));
    for (double x : {-1.5, -0.5, 0.5, 1.5}) centres.emplace_back(x, 5 * std::sqrt(0.75));
    std::vector<list_cell> cells;
    for (const QPointF& centre : centres) {
        const QPointF at = (centre + QPointF(3, 3 * std::sqrt(0.75))) * HEXAGONS + QPointF(0, 2);
        cells.push_back({.color = palette_tirva[cells.size()].color,
                         .place = {corner + at.toPoint(), QSize(HEXAGONS, HEXAGONS)},
                         .round = true});
    }
    return cells;
}

// A mark has two colours: one of them stands out from any cell.
void paint_honeycomb(QPainter& painter, const QWidget& on, const std::vector<list_cell>& cells,
                     std::initializer_list<int> marked) {
    const QColor ground = on.palette().color(QPalette::Base);
    const QColor ink = on.palette().color(QPalette::Text);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(mix(ground, ink, 0.25));
    for (const list_cell& cell : cells) {
        if (!cell.round) continue;
        painter.setBrush(cell.color);
        paint_hexagon(painter, cell);
    }
    painter.setBrush(Qt::NoBrush);
    for (int cell : marked) {
        if (cell < 0 || !cells[std::size_t(cell)].round) continue;
        for (const QPen& pen : {QPen(ground, 5), QPen(ink, 2)}) {
            painter.setPen(pen);
            paint_hexagon(painter, cells[std::size_t(cell)]);
        }
    }
}

Honeycomb::Honeycomb() : cells(honeycomb_cells({MARGIN, MARGIN})) {
    setFocusPolicy(Qt::StrongFocus);
    setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Fixed);
    publish_cells(*this, cells);
}

QSize Honeycomb::sizeHint() const {
    return {7 * HEXAGONS + 2 * MARGIN, cells.back().place.bottom() + 3 + MARGIN};
}

void Honeycomb::setNumber(int cell) {
    current = cell >= 0 && cell < NB_COLOR_MAX ? cell : -1;
    update();
}

void Honeycomb::choose(int cell) {
    if (cell < 0) return;
    setNumber(cell);
    chosen();
}

void Honeycomb::mousePressEvent(QMouseEvent* event) {
    if (event->button() == Qt::LeftButton) choose(cell_at(cells, event->position().toPoint()));
}

void Honeycomb::mouseDoubleClickEvent(QMouseEvent* event) {
    mousePressEvent(event);
    if (double_clicked && cell_at(cells, event->position().toPoint()) >= 0) double_clicked();
}

void Honeycomb::keyPressEvent(QKeyEvent* event) {
    const QPoint direction = arrow_direction(event->key());
    if (direction.isNull()) return event->ignore();
    choose(current < 0 ? 0 : cell_towards(cells, current, direction));
}

void Honeycomb::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    painter.setOpacity(isEnabled() ? 1 : 0.35);
    paint_honeycomb(painter, *this, cells, {current});
    if (!hasFocus() || !window()->testAttribute(Qt::WA_KeyboardFocusChange)) return;
    painter.setPen(palette().color(QPalette::Highlight));
    painter.drawRoundedRect(QRectF(rect()).adjusted(0.5, 0.5, -0.5, -0.5), 4, 4);
}

}  // namespace tirva
