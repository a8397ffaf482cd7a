// The 41 colours of the palette as a honeycomb, for the bar's lists and for dialogs.
#pragma once
#include "panels/list_panel.h"
#include "qt/qt_dialog_items.h"

namespace tirva {

inline constexpr int HEXAGONS = 24;  // pixels between the centres of two colours

std::vector<list_cell> honeycomb_cells(QPoint corner);
// Marked cells may be -1 for none.
void paint_honeycomb(QPainter& painter, const QWidget& on, const std::vector<list_cell>& cells,
                     std::initializer_list<int> marked);

// Its number is the chosen cell, -1 for none. A click or an arrow key chooses.
class Honeycomb : public QWidget, public ItemNumber {
public:
    Honeycomb();
    int number() const override { return current; }
    void setNumber(int cell) override;
    QSize sizeHint() const override;

    std::function<void()> chosen, double_clicked;

protected:
    void paintEvent(QPaintEvent*) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;

private:
    void choose(int cell);

    const std::vector<list_cell> cells;
    int current = -1;
};

}  // namespace tirva
