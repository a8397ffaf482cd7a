// A list that lies on a page, and may reach beyond it, while the user chooses from it: tools,
// settings, colours, or objects of the figure. Meanwhile it takes the keys and the mouse of the
// whole program. Press, slide and release chooses, and so do a click, or arrow keys and Return. The
// release of the press that opened it leaves it open.
#pragma once
#include "base/types.h"
#include "platform/message_target.h"

#include <QEvent>
#include <QWidget>

#include <functional>
#include <vector>

namespace tirva {

struct list_cell {
    QString text{};
    const tool_icon* icon = nullptr;
    QColor color{};     // of the text, or of the cell when it has neither text nor icon
    int separator = 0;  // space before it, in units of 3 pixels
    QRect place{};
    bool round = false;  // a colour of the honeycomb
};

int cell_at(const std::vector<list_cell>& cells, QPoint where);  // -1 for none
QPoint arrow_direction(int key);                                 // null for other keys
// The nearest cell in that direction; from the edge, the opposite one.
int cell_towards(const std::vector<list_cell>& cells, int from, QPoint direction);
// For the test driver, as the properties "cells" and "cell_words".
void publish_cells(QWidget& widget, const std::vector<list_cell>& cells);

class ListPanel : public QWidget, public MessageTarget {
public:
    // The cells of a honeycomb have their places; one more after them is a line below it.
    enum Shape { COLUMN, ROW, HONEYCOMB };

    // current: the cell in force now, -1 for none.
    ListPanel(QWidget* page, Shape shape, std::vector<list_cell> cells, int current);
    ~ListPanel() override;

    void open(QPoint where, int icon_size);  // its corner in the page; moved so that all is seen
    void close();
    void onlyShow();                       // from now on it takes neither keys nor mouse
    int pointed() const { return under; }  // the cell under the pointer or reached by keys, or -1
    void pointAtCurrent();                 // where arrow keys start
    QPoint centre(int cell) const;         // in the panel

    QRect opener;  // in the window: where the press that opens it is. Its release chooses nothing

    std::function<void(int cell)> done;            // called once; -1 when nothing is chosen
    std::function<void(int cell)> hovered;         // another cell is under the pointer, or none
    std::function<void(QPoint direction)> beyond;  // an arrow key that leads to no cell
    // Where this is set nothing is chosen: a press on a cell, or Return, takes hold of it.
    std::function<void(int cell, bool by_mouse)> grabbed;
    // The pointer is elsewhere; a click there closes the list.
    std::function<void(QPoint global, bool click)> outside;

    std::intptr_t sendMessage(unsigned message, std::intptr_t, std::intptr_t) override;

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;
    void paintEvent(QPaintEvent*) override;
    void hideEvent(QHideEvent*) override { finish(-1); }

private:
    void arrange(int room);
    void arrange_honeycomb();
    void reveal(QPoint in_window);
    void follow(QPoint global, QEvent::Type type);
    void takeKey(int key);
    void step(QPoint direction);
    void point(int cell);
    void finish(int cell);
    void paintRow(QPainter& painter, const list_cell& cell, bool current, bool pointed) const;

    QWidget* page;  // the list ends when that is hidden
    Shape shape;
    std::vector<list_cell> cells;
    int current, under = -1, icon_size = 32;
    bool is_open = false;
    bool settled = false;  // the press that opened it is over, or was used to point
};

}  // namespace tirva
