#include "panels/spring_panel.h"

#include "base/strings.h"
#include "interaction/spring_palette.h"
#include "panels/icons.h"
#include "platform/message_target.h"
#include "platform/messages.h"
#include "platform/state.h"
#include "toolbox/tool_icons.h"

#include <QAbstractButton>
#include <QPainter>

namespace tirva {

namespace {

constexpr int ICON = 32, BUTTON = ICON + 8, MARGIN = 4, TOP = 16;

QPoint last_distance(24, 48);

struct Button : QAbstractButton {
    Button(QWidget* panel, const QRect& place) : QAbstractButton(panel) {
        setGeometry(place);
        setFocusPolicy(Qt::NoFocus);  // Return stays with the figure
        setAttribute(Qt::WA_Hover);
    }
    void paintEvent(QPaintEvent*) override {
        QPainter painter(this);
        const bool chosen = isDown() || isChecked();
        if (chosen || underMouse()) paint_button_ground(painter, rect(), *this, chosen);
        painter.drawImage(4, 4, icon_image(*picture, ICON, *this));
    }
    const tool_icon* picture = nullptr;
};

}  // namespace

SpringPanel::SpringPanel(QWidget* over) : FloatingPanel(over, last_distance) {
    resize(2 * (BUTTON + MARGIN), TOP + 2 * BUTTON + MARGIN);
    for (int i = 0; i < 4; ++i) {
        const QPoint corner(MARGIN + i % 2 * BUTTON, TOP + i / 2 * BUTTON);
        auto* button = buttons[std::size_t(i)] = new Button(this, {corner, QSize(BUTTON, BUTTON)});
        button->setCheckable(true);
        connect(button, &QAbstractButton::clicked, this, [i] {
            if (windows.WSpring)
                windows.WSpring->sendMessage(WM_LBUTTONUP, spring_buttons()[std::size_t(i)].code,
                                             0);
        });
    }
    closer = new CloseButton(this);
    closer->move(width() - TOP, 1);
    connect(closer, &QAbstractButton::clicked, this, [] {
        if (windows.WSpring) windows.WSpring->sendMessage(WM_CLOSE, 0, 0);
    });
    refresh();
    place();
    show();
}

void SpringPanel::refresh() {
    for (std::size_t i = 0; i < buttons.size(); ++i) {
        const spring_button now = spring_buttons()[i];
        auto* button = static_cast<Button*>(buttons[i]);
        button->picture = &icon_named(now.icon);
        button->setChecked(now.pressed);
        button->setToolTip(QString::fromStdString(spring_buttonstr[now.code - SPRING_DEFINE]));
        button->setAccessibleName(button->toolTip());
        button->update();
    }
}

}  // namespace tirva
