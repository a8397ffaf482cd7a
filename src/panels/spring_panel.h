// The palette of springs over a figure: place them, remove them, start and stop, step back. It can
// be moved by its frame.
#pragma once
#include <QWidget>

#include <array>

class QAbstractButton;

namespace tirva {

class SpringPanel : public QWidget {
public:
    explicit SpringPanel(QWidget* page);

    void refresh();  // shows the buttons as the kernel wants them now

    std::array<QAbstractButton*, 4> buttons;
    QAbstractButton* closer;

protected:
    bool eventFilter(QObject* page, QEvent* event) override;
    void paintEvent(QPaintEvent*) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;

private:
    void place();

    QPoint grip;  // where the frame is held
};

}  // namespace tirva
