// Controls by number: each carries its number in the property "tag".
#pragma once
#include "platform/dialog_items.h"

class QWidget;

namespace tirva {

struct QtDialogItems : DialogItems {
    explicit QtDialogItems(QWidget* d) : dialog(d) {}
    int getDlgItemInt(int item) const override;
    void setDlgItemInt(int item, int value) override;
    std::string getDlgItemText(int item) const override;
    void setDlgItemText(int item, const std::string& text) override;
    void addString(int item, const std::string& entry) override;
    void enableWindow(int item, bool on) override;
    void tirvaShowWindow(int item, bool on) override;

    QWidget* getDlgItem(int item) const;  // whatever page, box or frame holds it; null for none

private:
    QWidget* dialog;
};

}  // namespace tirva
