#include "panels/dialog.h"

#include "base/strings.h"
#include "platform/messages.h"
#include "qt/qt_system.h"
#include "qt/titles.h"

#include <QApplication>
#include <QBoxLayout>
#include <QKeyEvent>
#include <QPointer>
#include <QPushButton>
#include <QScreen>

#include <algorithm>
#include <map>
#include <optional>

namespace tirva {

namespace {

constexpr int MARGIN = 14, BETWEEN_BUTTONS = 8, BELOW_THE_BAR = 60;

std::vector<Dialog*> open_dialogs;
std::map<dialog_id, QPoint> moved_by;  // the user; what stands aside opens there again

dialog_layout layout_of(dialog_id id) {
    for (dialog_layout& row : dialog_table())
        if (row.id == id) return std::move(row);
    return {id, &entete_impr, {}, {cancel()}};
}

// From the inside out: the layouts of what isn't shown yet don't tell each other of changes.
void measure(QWidget& widget) {
    for (QWidget* child : widget.findChildren<QWidget*>(Qt::FindDirectChildrenOnly))
        measure(*child);
    if (!widget.layout()) return;
    widget.layout()->invalidate();
    widget.layout()->activate();
}

// Its top left corner comes first.
QPoint kept_inside(QRect place, const QRect& room) {
    return {std::max(room.left(), std::min(place.left(), room.right() + 1 - place.width())),
            std::max(room.top(), std::min(place.top(), room.bottom() + 1 - place.height()))};
}

}  // namespace

dialog_button ok(int tag) {
    return ok(tag, OKstr);
}
dialog_button ok(int tag, const std::string& title) {
    return {tag, &title, dialog_button::OK};
}
dialog_button cancel(int tag) {
    return cancel(tag, cancelstr);
}
dialog_button cancel(int tag, const std::string& title) {
    return {tag, &title, dialog_button::CANCEL};
}
dialog_button ending(int tag, const std::string& title) {
    return {tag, &title, dialog_button::ENDS};
}
dialog_button action(int tag, const std::string& title) {
    return {tag, &title, dialog_button::STAYS};
}

// Opening.

Dialog::Dialog(QWidget* over_page, const dialog_layout& layout)
    : QDialog(QApplication::activeModalWidget() ? QApplication::activeModalWidget() : over_page),
      page(over_page),
      id(layout.id),
      where(layout.place),
      form(new Form(layout.rows)) {
    set_title(this, *layout.title);
    auto* all = new QVBoxLayout(this);
    all->setContentsMargins(QMargins() + MARGIN);
    all->setSpacing(MARGIN);
    all->setSizeConstraint(QLayout::SetFixedSize);  // that of what it shows now
    all->addWidget(form);
    if (!layout.buttons.empty()) all->addLayout(buttonRow(layout.buttons));
    form->lookAlsoIn(this);
    open_dialogs.push_back(this);
}

QLayout* Dialog::buttonRow(const std::vector<dialog_button>& buttons) {
    auto* row = new QHBoxLayout;
    row->setSpacing(BETWEEN_BUTTONS);
    for (const dialog_button& described : buttons) {
        auto* button = new QPushButton;
        button->setProperty("tag", described.tag);
        button->setFocusPolicy(Qt::TabFocus);
        set_title(button, *described.title);
        connect(button, &QPushButton::clicked, this, [this, button, described] {
            described.role == dialog_button::STAYS ? form->report(button) : end(described.tag);
        });
        row->addWidget(button);
        if (described.role == dialog_button::OK) ok_button = button;
        if (described.role == dialog_button::CANCEL) cancel_item = described.tag;
    }
    row->insertStretch(
        int(std::ranges::count(buttons, dialog_button::STAYS, &dialog_button::role)));
    return row;
}

Dialog::~Dialog() {
    if (!ended_by) form->tell(WM_COMMAND, cancel_item);
    std::erase(open_dialogs, this);
}

void Dialog::start(dialog_proc proc, const page_procs& pages) {
    if (ok_button) ok_button->setDefault(true);
    for (QPushButton* button : findChildren<QPushButton*>())
        if (!ok_button) button->setAutoDefault(false);  // none looks as if Return pressed it
    form->start(std::move(proc), pages);
    if (!focusWidget()) focusFirstItem();
    measure(*this);  // as the procedure has left it
    placed = usualPlace();
    move(kept_inside({placed + moved_by[id], size()}, screen()->availableGeometry()));
}

// Not a button, which would take Return away from OK.
void Dialog::focusFirstItem() {
    QWidget* item = nextInFocusChain();
    for (; item != this; item = item->nextInFocusChain())
        if (item->focusPolicy() & Qt::TabFocus && item->isEnabled() && item->isVisibleTo(this))
            break;
    if (ok_button && qobject_cast<QPushButton*>(item)) item = ok_button;
    item->setFocus(Qt::TabFocusReason);
    form->focusItem(item->property("tag").toInt());
}

QPoint Dialog::usualPlace() const {
    const QRect room = screen()->availableGeometry();
    const QWidget* under = parentWidget();
    const QRect area = under ? QRect(under->mapToGlobal(QPoint()), under->size()) : room;
    if (where == CENTRED || !under) return area.center() - rect().center();
    const QRect window = under->window()->frameGeometry();
    std::optional<QPoint> above;
    if (const QWidget* figure = where == ABOVE ? front_widget() : nullptr) {
        const int title = under->window()->geometry().top() - window.top();
        above = figure->mapToGlobal(QPoint(MARGIN, -height() - title - MARGIN / 2));
        if (above->y() >= room.top()) return *above;
    }
    if (area.right() + MARGIN + width() <= window.right())  // a figure in a web page
        return {area.right() + MARGIN / 2, area.top()};
    if (window.right() + MARGIN + width() <= room.right())
        return {window.right() + MARGIN / 2, area.top()};
    if (window.left() - MARGIN - width() >= room.left())
        return {window.left() - MARGIN / 2 - width(), area.top()};
    if (above) return {above->x(), room.top()};  // over the bars it covers least of the figure
    return {area.right() - 2 * MARGIN - width(), area.top() + BELOW_THE_BAR};
}

// Downwards, or else to the left.
void Dialog::uncover(const QRect& area) {
    QRect frame = frameGeometry();
    if (!frame.intersects(area)) return;
    const QRect room = screen()->availableGeometry();
    if (area.bottom() + frame.height() < room.bottom())
        frame.moveTop(area.bottom() + 1);
    else
        frame.moveRight(area.left() - 1);
    const QPoint corner = kept_inside(frame, room);
    placed += corner - pos();  // the user didn't move it
    move(corner);
}

// What unfolds stays on the screen.
void Dialog::resizeEvent(QResizeEvent*) {
    const QPoint corner = kept_inside(frameGeometry(), screen()->availableGeometry());
    if (isVisible() && corner != pos()) move(corner);
}

int Dialog::run(QWidget* page, dialog_id id, dialog_proc proc, const page_procs& pages) {
    const QtSystem::Question asked;
    const QPointer dialog = new Dialog(page, layout_of(id));
    const int cancel_item = dialog->cancel_item;
    dialog->start(std::move(proc), pages);
    dialog->exec();
    if (!dialog) return cancel_item;
    dialog->end(cancel_item, false);  // if the program ends under it
    const int item = dialog->ended_by;
    delete dialog;
    return item;
}

Dialog* Dialog::open(QWidget* page, dialog_id id, dialog_proc proc) {
    auto* dialog = new Dialog(page, layout_of(id));
    dialog->setWindowFlag(Qt::Tool);
    dialog->setAttribute(Qt::WA_ShowWithoutActivating);
    dialog->setAttribute(Qt::WA_DeleteOnClose);
    auto in_passing = [=](DialogItems& items, unsigned message, std::intptr_t wparam) {
        if (message == WM_COMMAND && !(wparam & TYPED)) dialog->workedInPassing();
        return proc(items, message, wparam);
    };
    dialog->start(in_passing, {});
    dialog->show();
    if (page) page->activateWindow();
    return dialog;
}

bool Dialog::waits() {
    return std::ranges::any_of(open_dialogs, [](auto* d) { return d->isModal() && !d->ended_by; });
}

Dialog* Dialog::staying() {
    return open_dialogs.empty() || waits() ? nullptr : open_dialogs.back();
}

// Ending.

void Dialog::cancelAll(const QWidget* page) {
    const std::vector<QPointer<Dialog>> last_first(open_dialogs.rbegin(), open_dialogs.rend());
    for (Dialog* dialog : last_first)
        if (dialog && dialog->page == page) dialog->end(dialog->cancel_item, false);
}

// The procedure may ask a question before it answers, and meanwhile the page may go.
void Dialog::end(int item, bool may_stay) {
    doomed |= !may_stay;
    if (ended_by) return setVisible(isVisible() && !doomed);
    const QPointer alive = this;
    const bool had_keyboard = QApplication::activeWindow() == this;
    ended_by = item;
    const bool agreed = form->tell(WM_COMMAND, item);
    if (!alive) return;
    if (!agreed && doomed && item != cancel_item) form->tell(WM_COMMAND, ended_by = cancel_item);
    if (!agreed && !doomed) {
        ended_by = 0;
        return;
    }
    form->stop();
    std::erase(open_dialogs, this);
    if (where != CENTRED) moved_by[id] = pos() - placed;
    done(Rejected);
    if (had_keyboard && parentWidget()) parentWidget()->activateWindow();
}

void Dialog::accept() {
    if (ok_button) ok_button->click();
}

void Dialog::reject() {
    end(cancel_item);
}

std::intptr_t Dialog::sendMessage(unsigned message, std::intptr_t wparam, std::intptr_t) {
    if (message != WM_CLOSE) return form->tell(message, wparam);
    end(cancel_item, false);
    return 0;
}

// Keys.

void Dialog::takeKeyboard() {
    by_keys = true;
    setAttribute(Qt::WA_KeyboardFocusChange);
    focusFirstItem();
    activateWindow();
}

void Dialog::leaveKeyboard() {
    by_keys = false;
    if (QWidget* figure = front_widget()) figure->activateWindow();
}

// A palette, which has no OK, leaves the keyboard with the figure when it is clicked.
void Dialog::workedInPassing() {
    if (!isModal() && !ok_button && !by_keys) leaveKeyboard();
}

void Dialog::keyPressEvent(QKeyEvent* event) {
    const int key = event->key();
    const bool enters = key == Qt::Key_Return || key == Qt::Key_Enter;
    // What was typed into a palette is done; the next letters are the figure's.
    const bool typed =
        enters && focusWidget() && focusWidget()->inputMethodQuery(Qt::ImEnabled).toBool();
    if (ok_button && enters) {
        accept();
    } else if (key == Qt::Key_Escape) {
        reject();
    } else if (!isModal() && (typed || key == Qt::Key_F6)) {
        leaveKeyboard();
        if (QWidget* figure = front_widget()) figure->setFocus();
    } else if (key < Qt::Key_Shift || key > Qt::Key_ScrollLock) {
        form->tell(WM_CHAR, event->text().toUcs4().value(0));
    }
}

}  // namespace tirva
