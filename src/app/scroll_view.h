// Scroll bars that show where the figure view lies on the drawing page. The view doesn't move: the
// figure moves under it.
#pragma once
#include <QScrollBar>
#include <QWidget>

namespace tirva {

class FigureView;

class ScrollView : public QWidget {
public:
    explicit ScrollView(QWidget* parent);

    void setScrollPos(int x, int y);  // the figure's origin, which the view has just set
    FigureView* figureView() { return view; }

private:
    void doScroll();

    FigureView* view;
    QScrollBar horizontal{Qt::Horizontal}, vertical{Qt::Vertical};
};

}  // namespace tirva
