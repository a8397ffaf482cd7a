// Pictures of tools as buttons and lists show them.
#pragma once
#include "base/types.h"

#include <QAbstractButton>
#include <QImage>

#include <optional>

class QPainter;
class QWidget;

namespace tirva {

// Its ground shows through, its strokes stand out from the widget's colours, its pixels fit the
// widget's screen. tint: the colour a colour button stands for.
QImage icon_image(const tool_icon& icon, int size, const QWidget& on,
                  std::optional<TMCOLOR> tint = {});

// Round a button that is chosen, or only pointed at.
void paint_button_ground(QPainter& painter, const QRect& place, const QWidget& on, bool chosen);

// A small cross that closes a panel; it leaves the keyboard where it is.
class CloseButton : public QAbstractButton {
public:
    explicit CloseButton(QWidget* panel);

protected:
    void paintEvent(QPaintEvent*) override;
};

QColor mix(const QColor& a, const QColor& b, double share_of_b);

}  // namespace tirva
