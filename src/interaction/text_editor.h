// The box in which a text, name, number or expression is typed: what it accepts, what it stores,
// where its letters stand. Every accepted change is in the object at once, so that closing has
// nothing left to save. The view's box paints it and brings it keys and clicks.
// Places are figure coordinates.
#pragma once
#include "editing/undo.h"
#include "platform/graf_port.h"
#include "platform/message_target.h"
#include "texts/active_text.h"
#include "texts/draft.h"

#include <optional>

namespace tirva {

class TirvaTextEditor : public MessageTarget {
public:
    ~TirvaTextEditor() override;

    // WM_TEXT_SHOW, WM_CHAR, the clipboard's, and the EM_ of selections, sizes and the ground.
    // Selections count bytes, a live value as one.
    std::intptr_t sendMessage(unsigned message, std::intptr_t wparam,
                              std::intptr_t lparam) override;
    bool is_open() const { return attachedObject; }
    bool is_number() const { return attachedObject && kind == BOX_NUMBER; }
    const Draft& content() const { return draft; }
    void take_up(const Draft& was);  // of the same words, before the box closed
    void follow_figure();            // whose values may have changed, or the text itself

    // Typing. A refused change leaves everything as it was.
    bool type(std::string_view letters);
    void press_return();
    void stepperDoIncrement(int step);  // 1 or -1
    enum motion { LETTER, WORD, LINE, LINE_EDGE, TEXT_EDGE };
    void move_caret(motion by, bool forward, bool extend);
    void erase(motion by, bool forward);  // the selection, when there is one
    void point_at(TMPOINT where, bool extend);
    // The WORD or paragraph (TEXT_EDGE) at the caret; pointing extends by such.
    void pick(motion by);
    void selectAll() { setSelectedRange(0, draft.size()); }

    // Styles: of the selection, else of what is typed next; in numbers and expressions of all.
    void restyle(const Draft::restyling& change);
    void changeSubscripting(int level);
    void changeTextColor(TMCOLOR color);
    void changeFrameColor(TMCOLOR color, bool fill);
    bool takes_scripts() const { return kind == BOX_RICH; }

    // The frame and its grips, PART_BOTTOM_RIGHT and on.
    TMRECT frame() const;
    void resizeWindow(int grip, TMPOINT pointer);

    // For painting.
    TMCOLOR ground() const { return background; }
    const text_layout* lines() const { return layout.get(); }
    TMPOINT lines_corner() const;
    TMRECT caret_area() const;
    std::vector<TMRECT> selected_areas(int top, int bottom) const;  // of the lines between the two

protected:
    virtual void redisplay() {}  // it opened, closed, or looks different
    void show_caret() const;     // the view follows it

private:
    void enterObjectEdit(object* obj);
    bool close();
    void load();
    bool insertObjectInText(object* value);
    void copy_selection() const;
    void pasteRTFText();
    bool paste_own();
    void setSelectedRange(int anchor, int caret, int line = -1);
    void take_click(TMPOINT where);
    std::pair<int, int> around(int place, motion by) const;
    int next_letter(int place, bool forward) const;
    caret_place reached(motion by, bool forward) const;
    caret_place place_at(TMPOINT where) const;

    bool shouldChangeText(const Draft& changed) const;
    bool change_to(Draft changed);
    void change_frame();
    void didChangeText();
    void textToObject();
    void store_letters();
    void store_number();
    void note_stored();
    void selfResize();
    void lay_out();
    rich_text displayed() const;

    object* attachedObject = nullptr;  // null while the box is closed
    text_box kind = BOX_RICH;
    Draft draft;
    rich_text unit;  // stands behind a number and can't be changed
    TMCOLOR background = 0;
    std::optional<TMPOINT> corner;  // of a number that stands in a text
    int least_height = 0;
    int column = -1;      // that the caret keeps on its way up and down
    int caret_line = -1;  // where it ends one; else -1
    motion picked_by = LETTER;
    int picked_first = 0, picked_last = 0;  // by a double or triple click

    rich_text laid_out;
    std::shared_ptr<const text_layout> layout;

    // The object as the box found it, and as it left it last.
    struct record {
        TErec te;
        std::vector<object*> values;
        TMPOINT label_offset;
        double value = 0;
        unsigned char decimals = 0;
        std::uint32_t display_flags = 0;
    } original, stored;
    record as_it_is() const;
    tentative_step step;
    bool lasting = false;  // something changed that typing the old words again doesn't bring back
};

// The right button's menu of the open box; window point.
void editing_box_menu(TMPOINT where);

// The box that is open; null when there is none.
TirvaTextEditor* open_editing_box();

}  // namespace tirva
