#include "panels/show_view.h"

#include "base/numbers.h"
#include "base/screen.h"
#include "commands/page_layout.h"
#include "figure/state.h"
#include "panels/form.h"
#include "qt/qt_graf_port.h"

#include <QKeyEvent>
#include <QPainterPath>

namespace tirva {

namespace {

constexpr int BORDER = 2;  // round the drawing page: its edge, or the mark of the keyboard

QRect shown(const TMRECT& area) {
    const TMRECT& page = build.FullDrawingPage;
    auto at = [&](int x, int y) {
        return (QPointF(x - page.left, y - page.top) * overview.figureShow.ratio).toPoint() +
               QPoint(BORDER, BORDER);
    };
    return {at(area.left, area.top), at(area.right, area.bottom) - QPoint(1, 1)};
}

QPointF corner() {
    return QPointF(overview.shown.frame.left, overview.shown.frame.top);
}

bool on_sheet(QPointF pointer) {
    return overview.shown.movable && shown(overview.shown.paper()).contains(pointer.toPoint());
}

}  // namespace

TMShowView::TMShowView(Form& f) : form(f) {
    setFixedSize(shown(build.FullDrawingPage).size() + 2 * QSize(BORDER, BORDER));
    setFocusPolicy(Qt::StrongFocus);
    setMouseTracking(true);
}

void TMShowView::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    const QRect page = shown(build.FullDrawingPage);
    if (hasFocus())
        painter.fillRect(rect(), palette().highlight());
    else
        painter.fillRect(page.adjusted(-1, -1, 1, 1), palette().mid());
    painter.setClipRect(page);
    if (auto* picture = static_cast<QtBitmap*>(overview.figureShow.image.get()))
        painter.drawImage(page, picture->image);
    const QRect frame = shown(overview.shown.frame);
    for (const QRect& band : QRegion(shown(overview.shown.paper())) - frame)
        painter.fillRect(band, QColor(0, 0, 0, 51));
    painter.setPen(Qt::black);
    painter.drawRect(frame.adjusted(0, 0, -1, -1));
}

void TMShowView::moveSheet(QPointF printingOrigin) {
    const QPointF former = corner();
    overview.shown.move_to({to_pixel(printingOrigin.x()), to_pixel(printingOrigin.y())});
    if (corner() == former) return;
    update();
    form.report(this);
}

void TMShowView::showHand(QPointF pointer) {
    setCursor(hold                ? Qt::ClosedHandCursor
              : on_sheet(pointer) ? Qt::OpenHandCursor
                                  : Qt::ArrowCursor);
}

void TMShowView::mousePressEvent(QMouseEvent* event) {
    if (event->button() == Qt::LeftButton && on_sheet(event->position()))
        hold = corner() - event->position() / overview.figureShow.ratio;
    showHand(event->position());
}

void TMShowView::mouseMoveEvent(QMouseEvent* event) {
    if (hold) moveSheet(*hold + event->position() / overview.figureShow.ratio);
    showHand(event->position());
}

void TMShowView::mouseReleaseEvent(QMouseEvent* event) {
    if (event->button() == Qt::LeftButton) hold.reset();
    showHand(event->position());
}

// By a centimetre, with Shift by a millimetre.
void TMShowView::keyPressEvent(QKeyEvent* event) {
    const int key = event->key();
    const QPointF way((key == Qt::Key_Right) - (key == Qt::Key_Left),
                      (key == Qt::Key_Down) - (key == Qt::Key_Up));
    if (way.isNull()) return QWidget::keyPressEvent(event);
    const double step =
        tirva::screen.PixelPerCm / (event->modifiers() & Qt::ShiftModifier ? 10 : 1);
    moveSheet(corner() + way * step);
}

}  // namespace tirva
