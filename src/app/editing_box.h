// The editing box as a widget on the figure view, hidden while it is closed. The keyboard stays
// with the view, which offers the box its keys first.
#pragma once
#include "interaction/text_editor.h"

#include <QBasicTimer>
#include <QWidget>

namespace tirva {

class FigureView;

class EditingBox : public QWidget, public TirvaTextEditor {
public:
    explicit EditingBox(FigureView* view);

    [[nodiscard]] bool takeKey(const QKeyEvent& event);  // false for those meant for the figure
    QRect caretRect() const;                             // in the view
    void place();                                        // the view has moved

    // The frame and its grips lie round the box, on the view; window points.
    void drawRectTextEditor(QPainter& painter) const;
    [[nodiscard]] bool takeGrip(QPoint where);
    [[nodiscard]] bool pullGrip(QPoint where);  // false when none is held
    [[nodiscard]] bool stopResizing() { return std::exchange(grip, 0); }

protected:
    void redisplay() override;
    void paintEvent(QPaintEvent* event) override;
    void timerEvent(QTimerEvent*) override;
    void enterEvent(QEnterEvent*) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent*) override { pulling.stop(); }

private:
    bool takeCommand(const QKeyEvent& event);
    void selectTo(QPoint in_view);
    QRect inView(const TMRECT& area) const;
    TMPOINT inFigure(QPoint in_view) const;
    QRect gripRect(int part) const;

    FigureView* view;
    QWidget* stepper;
    QBasicTimer blinking, pulling;
    QPoint pulled_to;  // beyond the view's edge; in the view
    bool caret_on = true;
    int grip = 0;  // PART_ of the one that is held
    struct click {
        quint64 time;  // ms
        QPoint place;  // in the view
    };
    std::optional<click> double_click;  // the last press was one
};

}  // namespace tirva
