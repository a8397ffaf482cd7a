// Name, version and credits of the program, on a card in the middle of a page. It is the splash
// too.
#pragma once
#include "platform/message_target.h"

#include <QWidget>

class QLabel;

namespace tirva {

// Not modal: a click on it or Escape closes it, and so does a click in the figure. Closed, it goes.
class AboutPanel : public QWidget, public MessageTarget {
public:
    explicit AboutPanel(QWidget* page);

    void display();  // with the keyboard
    void splash();   // without, for some seconds

protected:
    bool eventFilter(QObject* page, QEvent* event) override;
    void paintEvent(QPaintEvent*) override;
    void mousePressEvent(QMouseEvent*) override {}
    void mouseReleaseEvent(QMouseEvent*) override { close(); }  // the link opens at the release
    void keyPressEvent(QKeyEvent* event) override;

private:
    void centre();
    void initSlide();
    void startFade();
    void fade();
    void updateFieldColors(double progress);

    QLabel *creditField, *nextCreditField;  // one over the other
    int currentCredit = 0;
    std::uint32_t fade_start = 0;
};

}  // namespace tirva
