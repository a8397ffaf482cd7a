// Controls by number: each carries its number in the property "tag".
#pragma once
#include "platform/dialog_items.h"

class QWidget;

namespace tirva {

// A drawn control that has a number. Its text, if it has one, is its property "text".
struct ItemNumber {
    virtual ~ItemNumber() = default;
    virtual int number() const = 0;
    virtual void setNumber(int number) = 0;
};

// A drawn control that shows an icon.
struct ItemIcon {
    virtual ~ItemIcon() = default;
    virtual void setIcon(const item_icon& icon) = 0;
};

// What it sets, the controls don't signal.
struct QtDialogItems : DialogItems {
    explicit QtDialogItems(QWidget* d) : dialog(d) {}
    int getDlgItemInt(int item) const override;
    void setDlgItemInt(int item, int value) override;
    std::string getDlgItemText(int item) const override;
    void setDlgItemText(int item, const std::string& text) override;
    void addString(int item, const std::string& entry) override;
    void enableWindow(int item, bool on) override;
    void tirvaShowWindow(int item, bool on) override;
    void emptyList(int item) override;
    void focusItem(int item) override;
    void repaintctl(int item) override;

    QWidget* getDlgItem(int item) const;  // whatever page, box or frame holds it; null for none
    void lookAlsoIn(QWidget* around) { dialog = around; }

private:
    QWidget* dialog;
};

}  // namespace tirva
