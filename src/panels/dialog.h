// The one kind of dialog: a title, a form, and the buttons that end it. One that stays open is no
// window of its own but lies in that of the figure, where it can choose its place and leave the
// keyboard alone on every desktop. Where it would hide the figure it becomes one.
#pragma once
#include "panels/form.h"
#include "platform/message_target.h"

#include <QDialog>

namespace tirva {

// The bottom row.
struct dialog_button {
    enum Role { OK, CANCEL, ENDS, STAYS };
    int tag;
    const std::string* title;
    Role role;
};
dialog_button ok(int tag = IDOK);  // Return
dialog_button ok(int tag, const std::string& title);
dialog_button cancel(int tag = IDCANCEL);  // Escape, the window's cross, the end of the page
dialog_button cancel(int tag, const std::string& title);
dialog_button ending(int tag, const std::string& title);
dialog_button action(int tag, const std::string& title);  // ends nothing; stands apart

// On the page; beside it, or else in its top right corner; over its bars, or else aside.
enum dialog_place { CENTRED, ASIDE, ABOVE };

struct dialog_layout {
    dialog_id id;
    const std::string* title;
    form_rows rows;
    std::vector<dialog_button> buttons{};
    dialog_place place = CENTRED;
};
std::vector<dialog_layout> dialog_table();

class Dialog : public QDialog, public MessageTarget {
public:
    // As runDialog and openDialog of platform/application.h. There may be no page.
    static int run(QWidget* page, dialog_id id, dialog_proc proc, const page_procs& pages = {});
    static Dialog* open(QWidget* page, dialog_id id, dialog_proc proc);

    static bool waits();       // one of run's is open: commands and tools don't act
    static Dialog* staying();  // the last of open's, or null
    static void cancelAll(const QWidget* page);  // before it goes

    ~Dialog() override;

    void takeKeyboard();       // F6 has come round to it
    void uncover(QRect area);  // of the screen
    void accept() override;
    void reject() override;
    std::intptr_t sendMessage(unsigned message, std::intptr_t wparam, std::intptr_t) override;

protected:
    bool focusNextPrevChild(bool next) override;
    void keyPressEvent(QKeyEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent*) override { workedInPassing(); }
    void paintEvent(QPaintEvent* event) override;
    void resizeEvent(QResizeEvent*) override;
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    Dialog(QWidget* page, const dialog_layout& layout, bool stays);
    QLayout* captionRow(const std::string& title);
    QLayout* buttonRow(const std::vector<dialog_button>& buttons);
    void start(dialog_proc proc, const page_procs& pages);
    void focusFirstItem();
    bool takesTab(const QWidget* item) const;
    bool hasRoomInside() const;
    void settle();
    QRect room() const;
    QRect placeOf(const QWidget* other) const;
    QPoint usualPlace() const;
    void stayInside();
    void uncoverTyping();
    void end(int item, bool may_stay = true);
    void leaveKeyboard();
    void workedInPassing();

    QWidget* page;
    QWidget* const ground;  // the window that it lies in; null for one of its own
    dialog_id id;
    dialog_place where;
    Form* form;
    QPushButton* ok_button = nullptr;
    int cancel_item = IDCANCEL;
    std::vector<QWidget*> caption;  // while no window has one
    QPoint placed, grip;            // grip: where the user holds it
    int ended_by = 0;               // the item, from the moment that the procedure hears of it
    bool doomed = false;            // it can't stay, whatever the procedure says
    bool by_keys = false;           // the user came with F6
};

}  // namespace tirva
