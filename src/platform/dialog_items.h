// The kernel's side of dialogs: their names, their controls by number, their procedures.
#pragma once
#include "base/types.h"

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <vector>

namespace tirva {

// What each shows is a row of panels/dialogs.cpp.
// clang-format off
enum dialog_id {
    PASSWORD_DIALOG, TOOLS_PASSWORD_DIALOG, TOOLS_DIALOG, COLOR_DIALOG, ATTRIBUTE_PALETTE,
    LANGUAGES_DIALOG,
    FONT_DIALOG, FONT_CHOICE_DIALOG,
    PREFERENCES_DIALOG, PAGE_LAYOUT_DIALOG, WHOLE_PAGE_DIALOG,
    GIVE_MACRO_NAME, REPLAYCONSTRUCTION, SESSION_PRINT,
};
// clang-format on

enum { IDOK = 1, IDCANCEL = 2 };
inline constexpr std::intptr_t TYPED = 0x400 << 16;  // joins a field's number while the user types

// A tool's icon, or else the picture in a file; neither leaves its place empty.
struct item_icon {
    const tool_icon* icon = nullptr;
    std::string file{};
    int size = 32;                  // pixels a side
    std::optional<TMCOLOR> tint{};  // the colour that a colour button stands for
};

// Asking for a number that no control has does nothing and answers 0 or an empty text. Texts are
// shown as they are, never as markup.
struct DialogItems {
    virtual ~DialogItems() = default;
    // Entry or page chosen, -1 for none; 1 when checked; number typed; place of a slider; TMCOLOR
    // of a colour well; cell of a honeycomb; font of a font button.
    virtual int getDlgItemInt(int item) const = 0;
    virtual void setDlgItemInt(int item, int value) = 0;
    virtual std::string getDlgItemText(int item) const = 0;
    virtual void setDlgItemText(int item, const std::string& text) = 0;
    virtual void addString(int item, const std::string& entry) = 0;
    virtual void enableWindow(int item, bool on) = 0;     // the label before it follows
    virtual void tirvaShowWindow(int item, bool on) = 0;  // likewise

    virtual void emptyList(int /*item*/) {}
    virtual void addIcon(int /*item*/, const item_icon&, const std::string& /*entry*/) {}
    virtual void setIcon(int /*button*/, const item_icon&) {}
    virtual void focusItem(int /*item*/) {}   // with all its text selected
    virtual void repaintctl(int /*item*/) {}  // a drawn item, whose subject has changed
    virtual DialogItems* page(int /*from 0*/) { return nullptr; }  // the items of a tab page
};

// What a dialog does. It gets
//   WM_INITDIALOG  once, before the dialog is seen;
//   WM_COMMAND     with the number of the item that the user worked, never for what it set itself;
//                  Return comes as the OK button, Escape and every other closing as Cancel;
//   WM_CHAR        with the character of a key that no item takes, 0 when it has none;
//   WM_PAINT       when it serves a tab page, each time that comes up.
// Only the answer to an ending button counts: false keeps the dialog open, unless its page goes.
using dialog_proc = std::function<bool(DialogItems&, unsigned message, std::intptr_t wparam)>;
using page_procs = std::vector<dialog_proc>;  // of the tab pages, in their order

}  // namespace tirva
