#include "app/editing_box.h"

#include "app/view.h"
#include "base/palette.h"
#include "figure/codes.h"
#include "figure/figure.h"
#include "interaction/font_panel.h"
#include "platform/messages.h"
#include "qt/qt_graf_port.h"
#include "texts/state.h"
#include "texts/text_view.h"

#include <QAbstractButton>
#include <QApplication>
#include <QKeyEvent>
#include <QPainter>

#include <algorithm>

namespace tirva {
namespace {

constexpr int GRIP = 7;             // pixels a side
constexpr int PULL_INTERVAL = 100;  // ms

// Where each grip stands: -1 before the box, 0 in its middle, 1 behind it.
// clang-format off
constexpr struct { int part, x, y; } grips[] = {
    {PART_TOP_LEFT,    -1, -1}, {PART_TOP,    0, -1}, {PART_TOP_RIGHT,    1, -1},
    {PART_LEFT,        -1,  0},                       {PART_RIGHT,        1,  0},
    {PART_BOTTOM_LEFT, -1,  1}, {PART_BOTTOM, 0,  1}, {PART_BOTTOM_RIGHT, 1,  1}};

using Box = TirvaTextEditor;
constexpr struct { int key; bool forward; Box::motion alone, with_ctrl; } motions[] = {
    {Qt::Key_Left,   false, Box::LETTER,    Box::WORD},      {Qt::Key_Right,    true, Box::LETTER,    Box::WORD},
    {Qt::Key_Up,     false, Box::LINE,      Box::LINE},      {Qt::Key_Down,     true, Box::LINE,      Box::LINE},
    {Qt::Key_Home,   false, Box::LINE_EDGE, Box::TEXT_EDGE}, {Qt::Key_End,      true, Box::LINE_EDGE, Box::TEXT_EDGE},
    {Qt::Key_PageUp, false, Box::TEXT_EDGE, Box::TEXT_EDGE}, {Qt::Key_PageDown, true, Box::TEXT_EDGE, Box::TEXT_EDGE}};
// clang-format on

// One half of a number's stepper.
struct Arrow : QAbstractButton {
    Arrow(QWidget* stepper, int way) : QAbstractButton(stepper), direction(way) {
        setGeometry(0, way > 0 ? 0 : LEAST_HEIGHT / 2, STEPPER_WIDTH, (LEAST_HEIGHT + 1) / 2);
        setFocusPolicy(Qt::NoFocus);
        setAutoRepeat(true);
        setAttribute(Qt::WA_Hover);
    }
    void paintEvent(QPaintEvent*) override {
        QPainter painter(this);
        const QColor ground = palette().color(QPalette::Button);
        painter.fillRect(rect(), ground.darker(isDown() ? 130 : underMouse() ? 112 : 100));
        painter.setRenderHint(QPainter::Antialiasing);
        painter.setPen(QPen(palette().color(QPalette::ButtonText), 1.3));
        const QPointF tip = QRectF(rect()).center() - QPointF(0, 1.5 * direction);
        const QPointF stroke[] = {tip + QPointF(-3, 3 * direction), tip,
                                  tip + QPointF(3, 3 * direction)};
        painter.drawPolyline(stroke, 3);
    }
    int direction;
};

}  // namespace

EditingBox::EditingBox(FigureView* parent)
    : QWidget(parent), view(parent), stepper(new QWidget(this)) {
    setObjectName("EditingBox");
    setAttribute(Qt::WA_OpaquePaintEvent);
    setCursor(Qt::IBeamCursor);
    stepper->resize(STEPPER_WIDTH, LEAST_HEIGHT);
    stepper->setCursor(Qt::ArrowCursor);
    for (int direction : {1, -1})
        connect(new Arrow(stepper, direction), &QAbstractButton::clicked, this, [=, this] {
            if (ViewLock lock(view); lock && is_open()) stepperDoIncrement(direction);
        });
    hide();
}

// Places.

QRect EditingBox::inView(const TMRECT& area) const {
    TMPOINT from{area.left, area.top}, to{area.right, area.bottom};
    view->localToGlobalDDM(from);
    view->localToGlobalDDM(to);
    return {from.x, from.y, std::max(1, to.x - from.x), to.y - from.y};
}

TMPOINT EditingBox::inFigure(QPoint in_view) const {
    TMPOINT where{in_view.x(), in_view.y()};
    view->globalToLocalDDM(where);
    return where;
}

QRect EditingBox::caretRect() const {
    return inView(caret_area());
}

void EditingBox::place() {
    if (!is_open()) return;
    const QRect wanted = inView(frame());
    if (wanted == geometry()) return;
    const QMargins border(GRIP + 2, GRIP + 2, GRIP + 2, GRIP + 2);
    view->update(geometry() + border);
    view->update(wanted + border);
    setGeometry(wanted);
    stepper->move(width() - stepper->width(), 0);
}

void EditingBox::redisplay() {
    setVisible(is_open());
    blinking.stop();
    if (!is_open()) {
        grip = 0;
        return;
    }
    place();
    stepper->setVisible(is_number());
    setProperty("text", QString::fromStdString(content().shown(0, content().size()).text));
    caret_on = true;
    if (const int period = QApplication::cursorFlashTime()) blinking.start(period / 2, this);
    update();
}

// Painting.

void EditingBox::timerEvent(QTimerEvent* event) {
    if (event->timerId() == pulling.timerId()) return selectTo(pulled_to);
    caret_on = !caret_on;
    if (is_open()) update(caretRect().translated(-pos()));
}

// The letters are drawn as those of the figure are, so that they stay as they were.
void EditingBox::paintEvent(QPaintEvent* event) {
    if (!is_open()) return;
    const QRect part = event->rect().translated(pos());
    const auto picture = QtBitmap::create(part.width(), part.height(), devicePixelRatioF());
    const auto in_part = [&](const QRect& in_view) {
        const QRect r = in_view.translated(-part.topLeft());
        return TMRECT{r.x(), r.y(), r.x() + r.width(), r.y() + r.height()};
    };
    {
        const auto port = picture->port();
        port->drawBackground(ground());
        const QColor light = palette().color(QPalette::Active, QPalette::Highlight);
        const TMCOLOR marker = QColor::fromHslF(light.hslHueF(), 0.8f, 0.85f).rgb() & BLANC;
        for (const TMRECT& line :
             selected_areas(inFigure(part.topLeft()).y, inFigure(part.bottomLeft()).y))
            port->fillRect(in_part(inView(line)), marker, true);
        const auto [x, y] = lines_corner();
        const TMRECT corner = in_part(inView({x, y, x, y}));
        port->drawText(*lines(), corner.left, corner.top, view->getDisplayDevice()->ratio);
        if (caret_on && content().start() == content().end())
            port->fillRect(in_part(caretRect()), qGray(ground()) < 110 ? BLANC : NOIR, true);
    }
    QPainter(this).drawImage(event->rect().topLeft(), picture->image);
}

QRect EditingBox::gripRect(int part) const {
    const auto& g = *std::ranges::find(grips, part, [](const auto& row) { return row.part; });
    const auto along = [](int side, int first, int length) {
        return side < 0 ? first - GRIP : side > 0 ? first + length : first + (length - GRIP) / 2;
    };
    return {along(g.x, x(), width()), along(g.y, y(), height()), GRIP, GRIP};
}

void EditingBox::drawRectTextEditor(QPainter& painter) const {
    if (!is_open()) return;
    const QColor line = palette().color(QPalette::Active, QPalette::Highlight);
    QColor glow = line;
    glow.setAlpha(50);
    painter.setPen(QPen(glow, 3, Qt::SolidLine, Qt::SquareCap, Qt::MiterJoin));
    painter.drawRect(geometry().adjusted(-2, -2, 1, 1));
    painter.setPen(line);
    painter.drawRect(geometry().adjusted(-1, -1, 0, 0));
    if (!has_grips(view->info()->active_text)) return;
    painter.setBrush(Qt::white);
    for (const auto& g : grips) painter.drawRect(gripRect(g.part).adjusted(0, 0, -1, -1));
}

// The mouse.

bool EditingBox::takeGrip(QPoint where) {
    grip = 0;
    if (!is_open() || !has_grips(view->info()->active_text)) return false;
    for (const auto& g : grips)
        if (gripRect(g.part).adjusted(-1, -1, 1, 1).contains(where)) grip = g.part;
    return grip;
}

bool EditingBox::pullGrip(QPoint where) {
    if (ViewLock lock(view); lock && grip) resizeWindow(grip, inFigure(where));
    return grip;
}

// The figure's hint goes.
void EditingBox::enterEvent(QEnterEvent*) {
    QEvent leave(QEvent::Leave);
    QApplication::sendEvent(view, &leave);
}

void EditingBox::mousePressEvent(QMouseEvent* event) {
    const ViewLock lock(view);
    if (!lock || !is_open()) return;
    const QPoint where = mapToParent(event->position().toPoint());
    const auto before = std::exchange(double_click, {});
    // To Qt the third press is an ordinary one.
    const bool third =
        before &&
        event->timestamp() - before->time < quint64(QApplication::doubleClickInterval()) &&
        (where - before->place).manhattanLength() < QApplication::startDragDistance();
    if (event->button() == Qt::LeftButton && third)
        pick(TEXT_EDGE);
    else if (event->button() == Qt::LeftButton)
        point_at(inFigure(where), event->modifiers() & Qt::ShiftModifier);
    else if (event->button() == Qt::RightButton)
        editing_box_menu({where.x(), where.y()});
}

void EditingBox::mouseDoubleClickEvent(QMouseEvent* event) {
    mousePressEvent(event);
    if (!is_open() || event->button() != Qt::LeftButton) return;
    pick(WORD);
    double_click = {event->timestamp(), mapToParent(event->position().toPoint())};
}

void EditingBox::mouseMoveEvent(QMouseEvent* event) {
    if (event->buttons() & Qt::LeftButton) selectTo(mapToParent(event->position().toPoint()));
}

// Beyond the view's edge the text comes along for as long as the pointer is there.
void EditingBox::selectTo(QPoint in_view) {
    const ViewLock lock(view);
    pulling.stop();
    if (!lock || !is_open()) return;
    point_at(inFigure(in_view), true);
    if (view->rect().contains(in_view)) return;
    show_caret();
    pulled_to = in_view;
    pulling.start(PULL_INTERVAL, this);
}

// Keys.

// A host without these in its menus leaves them to the box.
bool EditingBox::takeCommand(const QKeyEvent& event) {
    if (event.matches(QKeySequence::Cut))
        sendMessage(WM_CUT, 0, 0);
    else if (event.matches(QKeySequence::Copy))
        sendMessage(WM_COPY, 0, 0);
    else if (event.matches(QKeySequence::Paste))
        sendMessage(WM_PASTE, 0, 0);
    else if (event.matches(QKeySequence::SelectAll))
        selectAll();
    else if (event.keyCombination() == (Qt::CTRL | Qt::Key_T))
        show_font_panel();
    else if (event.key() == Qt::Key_Escape && textedit.font_panel)
        close_font_panel();
    else
        return false;
    return true;
}

bool EditingBox::takeKey(const QKeyEvent& event) {
    if (!is_open()) return false;
    const ViewLock lock(view);
    if (!lock || takeCommand(event)) return true;
    const int key = event.key();
    const bool ctrl = event.modifiers() & Qt::ControlModifier;
    if (event.modifiers() & Qt::AltModifier) return false;
    if (is_number() && (key == Qt::Key_Up || key == Qt::Key_Down)) {
        stepperDoIncrement(key == Qt::Key_Up ? 1 : -1);
        return true;
    }
    for (const auto& m : motions) {
        if (m.key != key) continue;
        move_caret(ctrl ? m.with_ctrl : m.alone, m.forward, event.modifiers() & Qt::ShiftModifier);
        return true;
    }
    if (key == Qt::Key_Backspace || key == Qt::Key_Delete)
        erase(ctrl ? WORD : LETTER, key == Qt::Key_Delete);
    else if (ctrl || key == Qt::Key_Escape || key == Qt::Key_Tab ||
             (key >= Qt::Key_Shift && key <= Qt::Key_F35))
        return false;
    else if (key == Qt::Key_Return || key == Qt::Key_Enter)
        press_return();
    else if (!event.text().isEmpty())
        type(event.text().toStdString());
    return true;
}

}  // namespace tirva
