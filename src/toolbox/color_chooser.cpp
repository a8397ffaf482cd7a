#include "toolbox/color_chooser.h"

#include "base/palette.h"
#include "platform/application.h"
#include "platform/messages.h"

namespace tirva {

namespace {

// Both halves of the dialog show the colour in hand.
bool HexagonalPaletteDlgProc(DialogItems& items, unsigned message, std::intptr_t item,
                             TMCOLOR& color) {
    if (message == WM_COMMAND && item == HONEYCOMB_ITEM)
        color = INDHEXCOLORTOTMCOLOR(items.getDlgItemInt(HONEYCOMB_ITEM));
    else if (message == WM_COMMAND && item == ANY_COLOR_ITEM)
        color = TMCOLOR(items.getDlgItemInt(ANY_COLOR_ITEM));
    else if (message != WM_INITDIALOG)
        return true;
    if (item != HONEYCOMB_ITEM) items.setDlgItemInt(HONEYCOMB_ITEM, honeycomb_cell(color));
    if (item != ANY_COLOR_ITEM) items.setDlgItemInt(ANY_COLOR_ITEM, int(color));
    return true;
}

int PalProcMacDlg(TMCOLOR& color) {
    return app->runDialog(COLOR_DIALOG, [&](DialogItems& items, unsigned message, auto item) {
        return HexagonalPaletteDlgProc(items, message, item, color);
    });
}

}  // namespace

int honeycomb_cell(TMCOLOR color) {
    const int cell = TMCOLORTOINDHEXCOLOR(color);
    return INDHEXCOLORTOTMCOLOR(cell) == color ? cell : -1;
}

bool DoHexagonalPaletteDialog(TMCOLOR& color) {
    TMCOLOR chosen = color;
    if (PalProcMacDlg(chosen) != IDOK) return false;
    color = chosen;
    return true;
}

}  // namespace tirva
