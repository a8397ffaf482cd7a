// The whole drawing page, small, with the sheet that lies on it. Mouse and arrows move the sheet.
#pragma once
#include <QWidget>

#include <optional>

namespace tirva {

class Form;

// Shows `overview`, and reports to its form when the sheet has moved.
class TMShowView : public QWidget {
public:
    explicit TMShowView(Form& form);

protected:
    void paintEvent(QPaintEvent*) override;
    void mousePressEvent(QMouseEvent*) override;
    void mouseMoveEvent(QMouseEvent*) override;
    void mouseReleaseEvent(QMouseEvent*) override;
    void keyPressEvent(QKeyEvent*) override;

private:
    void moveSheet(QPointF printingOrigin);
    void showHand(QPointF pointer);

    Form& form;
    std::optional<QPointF> hold;  // from the pointer to the frame's corner, figure units
};

}  // namespace tirva
