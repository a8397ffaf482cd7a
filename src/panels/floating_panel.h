// A panel that floats over the figure of a page. It is moved by its frame and stays in the page.
// Where the page is too small for it, it lies beside that, anywhere in the window.
#pragma once
#include <QWidget>

namespace tirva {

class FloatingPanel : public QWidget {
public:
    QWidget* const page;

protected:
    // distance: from the panel's bottom right corner to the page's; the next one opens there.
    FloatingPanel(QWidget* page, QPoint& distance);
    void place();

    bool eventFilter(QObject* watched, QEvent* event) override;
    void paintEvent(QPaintEvent*) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;

private:
    void moveInside(QPoint corner);  // of what it lies on

    QPoint& distance;
    QPoint grip;  // where the frame is held
};

void paint_panel(QWidget& panel);  // ground and frame of what floats in the window

}  // namespace tirva
