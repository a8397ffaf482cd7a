// Rows of numbered controls that report to a procedure of the kernel: what a dialog or one of its
// tab pages shows. The functions below describe the controls; panels/dialogs.cpp uses them.
#pragma once
#include "qt/qt_dialog_items.h"

#include <QWidget>

#include <functional>
#include <vector>

namespace tirva {

class Form;

// Titles are texts of base/strings.h: they follow the language.
struct form_item {
    int tag = 0;  // 0 for none
    std::function<QWidget*(Form&)> make;
    const std::string* title = nullptr;
};
// A label that begins a row stands in a column with those of the other rows. An empty row takes
// the height that is to spare.
using form_row = std::vector<form_item>;
using form_rows = std::vector<form_row>;

class Form : public QWidget, public QtDialogItems {
public:
    explicit Form(const form_rows& rows);

    // Gives the form and its tab pages their procedures, which get WM_INITDIALOG.
    void start(dialog_proc own, const page_procs& of_pages = {});
    bool tell(unsigned message, std::intptr_t wparam);
    void report(const QWidget* item, std::intptr_t how = 0);  // WM_COMMAND with its number
    void stop();                                              // they hear nothing more

    QWidget* build(const form_item& item);
    void arrange(QWidget* holder, const form_rows& rows);

    void addIcon(int item, const item_icon& icon, const std::string& entry) override;
    void setIcon(int item, const item_icon& icon) override;
    DialogItems* page(int index) override;

    std::vector<Form*> pages;

private:
    dialog_proc proc;
};

// Words.
form_item label(const std::string& title, int tag = 0);  // names the item after it
form_item label(int tag);                                // its procedure gives the words
form_item note(const std::string& title, int tag = 0);   // a sentence or two, wrapped
form_item note(int tag);

// Typing reports the number with TYPED.
form_item field(int tag, int letters = 24);  // as wide as these at least
form_item secret_field(int tag);
form_item text_area(int tag);
form_item field_with_list(int tag);  // choosing an entry reports the number alone

// Choices. The procedure fills the lists.
form_item check(int tag, const std::string& title);
form_item drop_down(int tag);
form_item list(int tag);  // all entries in sight; a double click is OK
form_item slider(int tag, int most);
form_item honeycomb(int tag, bool double_click_is_ok = false);
form_item any_color(int tag, int code_tag);  // its number is a TMCOLOR; the field of "#rrggbb"
form_item color_well(int tag);   // opens the colour chooser, and reports the colour taken
form_item font_button(int tag);  // shows the font's name; the procedure answers a click

form_item button(int tag, const std::string& title);
// Shows the icon that setIcon gives it; the title is its tip. One that stays down has a number.
form_item icon_button(int tag, const std::string& title, bool stays_down = false);

// Items that hold others.
form_item group(const std::string& title, form_rows rows, int tag = 0);  // under a caption
form_item part(int tag, form_rows rows);  // folded and unfolded by tirvaShowWindow; 0 for a column
struct tab_page {
    const std::string* title;
    form_rows rows;
};
form_item tabs(int tag, std::vector<tab_page> pages);

form_item gap();  // takes the room that a row has left

// A widget of its own. It calls Form::report or Form::tell for what the user does, and is an
// ItemNumber if it has a number. The title is for those who have the screen read to them.
form_item own(int tag, std::function<QWidget*(Form&)> make, const std::string* title = nullptr);

}  // namespace tirva
