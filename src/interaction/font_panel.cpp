#include "interaction/font_panel.h"

#include "base/lists.h"
#include "base/numbers.h"
#include "base/strings.h"
#include "interaction/text_editor.h"
#include "platform/application.h"
#include "platform/dialog_items.h"
#include "platform/messages.h"
#include "platform/system.h"
#include "rendering/fonts.h"
#include "texts/codes.h"
#include "texts/state.h"

#include <algorithm>
#include <memory>

namespace tirva {
namespace {

constexpr int sizes[] = {8, 9, 10, 11, 12, 14, 16, 18, 20, 22, 24, 26, 28, 36, 48, 72};
constexpr std::pair<int, unsigned short> faces[] = {{FONT_BOLD, FACE_BOLD},
                                                    {FONT_ITALIC, FACE_ITALIC},
                                                    {FONT_UNDERLINE, FACE_UNDERLINE},
                                                    {FONT_STRIKE, FACE_STRIKE}};
constexpr std::pair<int, int> scripts[] = {{FONT_SUBSCRIPT, -1}, {FONT_SUPERSCRIPT, 1}};

// The items that both forms of the panel have.
class FontItems {
public:
    // The families that look the same on every machine come first.
    explicit FontItems(DialogItems& controls) : items(controls) {
        for (const char* name : {"Arial", "Times New Roman", "Courier New", "Symbol"})
            place_of(name);
        for (const std::string& name : sys->fontFamilies()) place_of(name);
        for (int size : sizes) items.addString(FONT_SIZE, std::to_string(size));
    }

    void show(const car_info& style) {
        items.setDlgItemInt(FONT_FAMILY, place_of(shown_name(style.font)));
        if (size() != style.size) items.setDlgItemText(FONT_SIZE, std::to_string(style.size));
        for (auto [item, face] : faces) items.setDlgItemInt(item, (style.face & face) != 0);
    }

    // What one item says, and no more: the letters of a selection may differ in the rest.
    void apply(int item, car_info& style) const {
        if (item == FONT_FAMILY) {
            const std::string family = items.getDlgItemText(FONT_FAMILY);
            style.font = family == shown_name(0) ? 0 : GetLocalFontIndex(family, style.size);
        }
        if (item == FONT_SIZE && size() >= SMALLEST_TEXT && size() <= LARGEST_TEXT)
            style.size = size();
        for (auto [its_item, face] : faces)
            if (item == its_item)
                style.face = items.getDlgItemInt(item) ? style.face | face : style.face & ~face;
    }

    // The bits of a style that an item stands for.
    static void mark(int item, car_info& bits) {
        if (item == FONT_FAMILY) bits.font = 0xFFFF;
        if (item == FONT_SIZE) bits.size = -1;
        for (auto [its_item, face] : faces)
            if (item == its_item) bits.face |= face;
    }

private:
    int size() const {
        double typed = 0;
        read_number(items.getDlgItemText(FONT_SIZE), typed);
        return to_pixel(typed);
    }
    int place_of(const std::string& family) {
        if (!contains(families, family)) {
            families.push_back(family);
            items.addString(FONT_FAMILY, family);
        }
        return int(std::ranges::find(families, family) - families.begin());
    }

    DialogItems& items;
    std::vector<std::string> families;
};

// Beside the box. WM_PAINT tells it of another selection.
struct FontPanelProc {
    std::optional<FontItems> font;
    bool typing = false;  // a size stays in its field meanwhile, however it begins

    bool operator()(DialogItems& items, unsigned message, std::intptr_t wparam) {
        TirvaTextEditor* box = open_editing_box();
        if (message == WM_INITDIALOG) font.emplace(items);
        if (message == WM_COMMAND && wparam == IDCANCEL) {
            textedit.font_panel = nullptr;
        } else if (box && message == WM_COMMAND) {
            typing = wparam & TYPED;
            change(*box, items, int(wparam & 0xFFFF));
            typing = false;
        } else if (box && !typing) {
            show(*box, items);
        }
        return true;
    }

    void show(const TirvaTextEditor& box, DialogItems& items) {
        const text_run& run = box.content().style();
        font->show(run.style);
        for (auto [item, level] : scripts) {
            items.setDlgItemInt(item, run.level == level);
            items.enableWindow(item, box.takes_scripts());
        }
    }

    void change(TirvaTextEditor& box, const DialogItems& items, int item) const {
        for (auto [its_item, level] : scripts)
            if (item == its_item)
                return box.changeSubscripting(items.getDlgItemInt(item) ? level : 0);
        box.restyle([&](text_run& run) { font->apply(item, run.style); });
    }
};

}  // namespace

void show_font_panel() {
    if (textedit.font_panel || !open_editing_box()) return;
    const auto proc = std::make_shared<FontPanelProc>();  // procedures are copied
    textedit.font_panel =
        app->openDialog(FONT_DIALOG, [proc](auto&&... all) { return (*proc)(all...); });
}

void update_font_panel() {
    if (textedit.font_panel) textedit.font_panel->sendMessage(WM_PAINT, 0, 0);
}

void close_font_panel() {
    if (textedit.font_panel) textedit.font_panel->sendMessage(WM_CLOSE, 0, 0);
}

std::string shown_name(std::uint32_t font) {
    return font ? tmGetFontName(font) : systemfontstr;
}

std::optional<font_choice> choose_font(const car_info& start) {
    font_choice choice{start};
    std::optional<FontItems> font;
    const int ending = app->runDialog(
        FONT_CHOICE_DIALOG, [&](DialogItems& items, unsigned message, std::intptr_t what) {
            const int item = int(what & 0xFFFF);
            if (message == WM_INITDIALOG) font.emplace(items).show(choice.style);
            if (message == WM_COMMAND) {
                font->apply(item, choice.style);
                FontItems::mark(item, choice.bits);
            }
            return true;
        });
    return ending == IDOK ? std::optional(choice) : std::nullopt;
}

}  // namespace tirva
