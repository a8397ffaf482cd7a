// The controls of a dialog by number, for the kernel's side of dialogs.
#pragma once
#include <string>

namespace tirva {

// Asking for a number that no control has does nothing and answers 0 or an empty text.
struct DialogItems {
    virtual ~DialogItems() = default;
    // Entry chosen, -1 for none; 1 when checked; number typed.
    virtual int getDlgItemInt(int item) const = 0;
    virtual void setDlgItemInt(int item, int value) = 0;
    virtual std::string getDlgItemText(int item) const = 0;
    virtual void setDlgItemText(int item, const std::string& text) = 0;
    virtual void addString(int item, const std::string& entry) = 0;
    virtual void enableWindow(int item, bool on) = 0;
    virtual void tirvaShowWindow(int item, bool on) = 0;
};

}  // namespace tirva
