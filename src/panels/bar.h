// The bar of tools above a figure and the bar of settings beside it. They draw what the menus in
// toolbox/state.h hold. A click takes what its button shows: a tool, or a step of the text size.
// Where the button shows what is in force already, as the tool in hand or a colour, the click opens
// its list. So do holding a button and pressing its corner.
// With the keyboard focus in a bar the arrow keys go along it and open lists, Return and Space
// choose, Escape leads back to the figure. While the user arranges the tools their bar has the
// trash, too, and a click only opens lists.
#pragma once
#include "panels/list_panel.h"

#include <QPointer>
#include <QTimer>
#include <QWidget>

#include <cstdint>
#include <functional>
#include <memory>
#include <vector>

class QAbstractButton;

namespace tirva {

struct menu;

class Bar : public QWidget {
public:
    enum Kind { TOOLS, SETTINGS };
    using Choice = std::function<void(std::uint32_t place, TMCOLOR color)>;  // menu << 16 | item

    Bar(QWidget* page, Kind kind, Choice choose);
    ~Bar() override;

    void menusChanged();
    void tellFocus();                             // a button got or lost the keyboard focus
    void showTool(std::uint32_t place);           // the tool in hand
    QPoint button(int menu) const;                // its centre, in the bar
    ListPanel* openList() const { return list; }  // or null

protected:
    bool event(QEvent* event) override;
    bool eventFilter(QObject* watched, QEvent* event) override;  // while a tool is dragged
    void resizeEvent(QResizeEvent*) override { arrange(); }
    void paintEvent(QPaintEvent*) override;
    void mousePressEvent(QMouseEvent*) override;
    void mouseMoveEvent(QMouseEvent*) override;
    void mouseReleaseEvent(QMouseEvent*) override;
    void leaveEvent(QEvent*) override;
    void keyPressEvent(QKeyEvent*) override;

private:
    const std::vector<std::unique_ptr<menu>>& menus() const;
    bool arranging() const;
    const menu& menuOf(int button) const;
    void arrange();
    int placeButtons(int size);  // answers how many rows they take
    void nameButtons();
    void tellToolInHand() const;
    void step(int button, int by);
    void openForKeys();
    int focused() const;               // button, -1 for none
    int buttonAt(QPoint where) const;  // -1 for none
    bool in_force(const menu& m) const;
    void paintButton(QPainter& painter, int button) const;
    QString name(const menu& m) const;

    bool opensAtOnce(const menu& m) const;
    void open(int button);  // its list
    void showPointed(int menu, int cell);
    void follow(int button, QPoint global, bool click);
    void listClosed(int menu, int cell);  // the chosen cell, -1 for none
    void take(int button);
    void choose(const menu& m, int item, TMCOLOR color);
    void chooseIconSize(QPoint global);

    // bar_arranging.cpp
    void pickUp(std::uint32_t place, bool by_mouse);
    bool carryByKey(int key);  // false for keys that mean what they always do
    void showListInPassing();
    void drop(int to_menu);
    void letGo();

    Kind kind;
    Choice send;
    std::vector<QAbstractButton*> buttons;  // where they are, what they are called, the focus
    int icon_size = 32;
    int pressed = -1, pointed = -1;  // buttons
    std::uint32_t in_hand;
    std::uint32_t carried = 0;  // the place of the tool picked up
    bool dragging = false;      // by the mouse
    bool travelled = false;     // since it was pressed
    QTimer hold;
    QPointer<ListPanel> list;  // of the pressed button
};

}  // namespace tirva
