// The calculator over a figure: formula, result and keys. What they do is CalculateProc's.
#pragma once
#include "panels/floating_panel.h"
#include "platform/message_target.h"
#include "qt/qt_dialog_items.h"

#include <functional>

class QLineEdit;

namespace tirva {

class CalculatorPanel : public FloatingPanel, public MessageTarget {
public:
    // in_figure runs what it is given with the view in front, ready to be drawn in.
    using bracket = std::function<void(const std::function<void()>&)>;
    CalculatorPanel(QWidget* page, QWidget* view, bracket in_figure);
    ~CalculatorPanel() override;

    // WM_CHAR types a key at the formula's caret, EM_REPLACESEL writes what a click on a number or
    // a button means; WM_ACTIVATE takes the keyboard, or with 0 gives it back; WM_CLOSE.
    std::intptr_t sendMessage(unsigned message, std::intptr_t wparam,
                              std::intptr_t lparam) override;

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;

private:
    QWidget* key(int tag, const std::string& title);
    void report(std::intptr_t command);
    void takeKey(std::uint32_t key);
    bool formulaEvent(QEvent* event);
    bool resultEvent(QEvent* event);

    QWidget* view;
    bracket in_figure;
    QtDialogItems items{this};
    QLineEdit *formula, *result;
    bool carries_result = false;  // it was pressed, and the button is still held
};

}  // namespace tirva
