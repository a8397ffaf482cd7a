// The palette of springs over a figure: place them, remove them, start and stop, step back. It can
// be moved by its frame.
#pragma once
#include "panels/floating_panel.h"

#include <array>

class QAbstractButton;

namespace tirva {

class SpringPanel : public FloatingPanel {
public:
    explicit SpringPanel(QWidget* page);

    void refresh();  // shows the buttons as the kernel wants them now

    std::array<QAbstractButton*, 4> buttons;
    QAbstractButton* closer;
};

}  // namespace tirva
