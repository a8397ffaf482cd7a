#include "panels/dialog.h"

#include "base/strings.h"
#include "panels/floating_panel.h"
#include "panels/icons.h"
#include "platform/messages.h"
#include "qt/qt_system.h"
#include "qt/titles.h"

#include <QApplication>
#include <QBoxLayout>
#include <QKeyEvent>
#include <QLabel>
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

QWidget* window_over(QWidget* page) {
    return QApplication::activeModalWidget() ? QApplication::activeModalWidget() : page;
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

Dialog::Dialog(QWidget* over_page, const dialog_layout& layout, bool stays)
    : QDialog(window_over(over_page)),
      page(over_page),
      ground(stays && over_page ? over_page->window() : nullptr),
      id(layout.id),
      where(layout.place),
      form(new Form(layout.rows)) {
    set_title(this, *layout.title);
    auto* all = new QVBoxLayout(this);
    all->setContentsMargins(QMargins() + MARGIN);
    all->setSpacing(MARGIN);
    all->setSizeConstraint(QLayout::SetFixedSize);  // that of what it shows now
    if (ground) all->addLayout(captionRow(*layout.title));
    all->addWidget(form);
    if (!layout.buttons.empty()) all->addLayout(buttonRow(layout.buttons));
    form->lookAlsoIn(this);
    open_dialogs.push_back(this);
}

QLayout* Dialog::captionRow(const std::string& title) {
    auto* words = new QLabel;
    auto* closer = new CloseButton(this);
    set_title(words, title);
    words->setStyleSheet("font-weight: bold");
    connect(closer, &QAbstractButton::clicked, this, &Dialog::reject);
    caption = {words, closer};
    auto* row = new QHBoxLayout;
    row->addWidget(words, 1);
    row->addWidget(closer);
    return row;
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
    if (!ground && !focusWidget()) focusFirstItem();
    measure(*this);  // as the procedure has left it
    settle();
}

// It must leave the figure in sight, unless a window of its own could neither keep off the figure
// nor leave it the keyboard.
bool Dialog::hasRoomInside() const {
    const int title = caption[0]->isHidden() ? caption[0]->sizeHint().height() + MARGIN : 0;
    const QRect needed(0, 0, width(), height() + title), whole = ground->rect();
    const bool no_choice = QGuiApplication::platformName().startsWith("wayland");
    return whole.contains(needed) &&
           (no_choice || 3 * needed.width() * needed.height() <= whole.width() * whole.height());
}

// In the window of the figure, if there is room.
void Dialog::settle() {
    if (ground) {
        const bool inside = hasRoomInside();
        for (QWidget* part : caption) part->setVisible(inside);
        setProperty("panel", inside);
        if (inside)
            setParent(ground, Qt::Widget);
        else
            setParent(page, Qt::Tool);
        measure(*this);
    }
    placed = usualPlace();
    move(kept_inside({placed + moved_by[id], size()}, room()));
}

// Not a button, which would take Return away from OK.
void Dialog::focusFirstItem() {
    QWidget* item = nextInFocusChain();
    while (item != this && !takesTab(item)) item = item->nextInFocusChain();
    if (ok_button && qobject_cast<QPushButton*>(item)) item = ok_button;
    item->setFocus(Qt::TabFocusReason);
    form->focusItem(item->property("tag").toInt());
}

bool Dialog::takesTab(const QWidget* item) const {
    return isAncestorOf(item) && item->focusPolicy() & Qt::TabFocus && item->isEnabled() &&
           item->isVisibleTo(this);
}

// What it may lie on, and where something else lies there.
QRect Dialog::room() const {
    return isWindow() ? screen()->availableGeometry() : ground->rect();
}
QRect Dialog::placeOf(const QWidget* other) const {
    const QPoint corner = other->mapToGlobal(QPoint());
    return {isWindow() ? corner : ground->mapFromGlobal(corner), other->size()};
}

QPoint Dialog::usualPlace() const {
    const QRect room = this->room();
    const QWidget* under = isWindow() ? parentWidget() : page;
    const QRect area = under ? placeOf(under) : room;
    if (where == CENTRED || !under) return area.center() - rect().center();
    const QRect window = isWindow() ? under->window()->frameGeometry() : room;
    std::optional<QPoint> above;
    if (const QWidget* figure = where == ABOVE ? front_widget() : nullptr) {
        const int title = under->window()->geometry().top() - window.top();
        above = figure->mapToGlobal(QPoint(MARGIN, -height() - title - MARGIN / 2));
        if (above->y() >= room.top()) return *above;
    }
    if (area.right() + MARGIN + width() <= window.right())  // a figure in a web page
        return {area.right() + MARGIN / 2, area.top()};
    if (!isWindow() && area.left() - MARGIN - width() >= 0)
        return {area.left() - MARGIN / 2 - width(), area.top()};
    if (!isWindow() && area.bottom() + MARGIN + height() <= window.bottom())
        return {area.left(), area.bottom() + MARGIN / 2};
    if (!isWindow() && area.right() + width() / 2 <= window.right())  // covers the least
        return {window.right() + 1 - width(), area.top()};
    if (window.right() + MARGIN + width() <= room.right())
        return {window.right() + MARGIN / 2, area.top()};
    if (window.left() - MARGIN - width() >= room.left())
        return {window.left() - MARGIN / 2 - width(), area.top()};
    if (above) return {above->x(), room.top()};  // over the bars it covers least of the figure
    return {area.right() - 2 * MARGIN - width(), area.top() + BELOW_THE_BAR};
}

// Downwards, or else to a side.
void Dialog::uncover(QRect area) {
    if (!isWindow()) area.moveTopLeft(ground->mapFromGlobal(area.topLeft()));
    QRect frame = frameGeometry();
    if (!frame.intersects(area)) return;
    const QRect room = this->room();
    if (area.bottom() + frame.height() < room.bottom())
        frame.moveTop(area.bottom() + 1);
    else if (area.left() - frame.width() >= room.left() ||
             area.right() + frame.width() > room.right())
        frame.moveRight(area.left() - 1);
    else
        frame.moveLeft(area.right() + 1);
    const QPoint corner = kept_inside(frame, room);
    placed += corner - pos();  // the user didn't move it
    move(corner);
}

// Where the user moved it, it stays.
void Dialog::uncoverTyping() {
    const QWidget* figure = front_widget();
    if (!figure || pos() != placed + moved_by[id]) return;
    const QRect typed = figure->inputMethodQuery(Qt::ImInputItemClipRectangle).toRect();
    if (!typed.isEmpty()) uncover({figure->mapToGlobal(typed.topLeft()), typed.size()});
}

void Dialog::stayInside() {
    if (!isVisible()) return;
    if (ground && hasRoomInside() == isWindow()) {
        settle();
        return show();
    }
    const QPoint corner = kept_inside(frameGeometry(), room());
    if (corner != pos()) move(corner);
}

// What unfolds stays in sight, also where its window has become smaller. Not at once: a widget must
// not change its window while that lays it out.
void Dialog::resizeEvent(QResizeEvent*) {
    QMetaObject::invokeMethod(this, &Dialog::stayInside, Qt::QueuedConnection);
}
bool Dialog::eventFilter(QObject*, QEvent* event) {
    if (event->type() == QEvent::Resize) resizeEvent(nullptr);
    return false;
}

void Dialog::paintEvent(QPaintEvent* event) {
    isWindow() ? QDialog::paintEvent(event) : paint_panel(*this);
}

void Dialog::mousePressEvent(QMouseEvent* event) {
    grip = event->position().toPoint();
    if (!isWindow()) raise();
}
void Dialog::mouseMoveEvent(QMouseEvent* event) {
    if (isWindow() || !(event->buttons() & Qt::LeftButton)) return;
    move(kept_inside({pos() + event->position().toPoint() - grip, size()}, room()));
}

int Dialog::run(QWidget* page, dialog_id id, dialog_proc proc, const page_procs& pages) {
    const QtSystem::Question asked;
    const QPointer dialog = new Dialog(page, layout_of(id), false);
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
    auto* dialog = new Dialog(page, layout_of(id), true);
    if (!page) dialog->setWindowFlag(Qt::Tool);
    dialog->setCursor(Qt::ArrowCursor);
    dialog->setAttribute(Qt::WA_ShowWithoutActivating);
    dialog->setAttribute(Qt::WA_DeleteOnClose);
    auto in_passing = [=](DialogItems& items, unsigned message, std::intptr_t wparam) {
        if (message == WM_COMMAND && !(wparam & TYPED)) dialog->workedInPassing();
        return proc(items, message, wparam);
    };
    dialog->start(in_passing, {});
    dialog->uncoverTyping();
    dialog->show();
    if (dialog->ground) dialog->ground->installEventFilter(dialog);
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
    const bool had_keyboard = isWindow() ? QApplication::activeWindow() == this
                                         : isAncestorOf(QApplication::focusWidget());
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
    if (had_keyboard && ground) return leaveKeyboard();
    if (had_keyboard && parentWidget()) parentWidget()->activateWindow();
}

void Dialog::accept() {
    if (ok_button) ok_button->click();
}

void Dialog::reject() {
    end(cancel_item);
}

std::intptr_t Dialog::sendMessage(unsigned message, std::intptr_t wparam, std::intptr_t) {
    if (message == WM_PAINT) uncoverTyping();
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
    QWidget* figure = front_widget();
    if (!figure) return;
    figure->activateWindow();
    figure->setFocus();
}

// Tab goes round the dialog also where that is no window.
bool Dialog::focusNextPrevChild(bool next) {
    if (isWindow()) return QDialog::focusNextPrevChild(next);
    QWidget* const now = focusWidget() ? focusWidget() : this;
    QWidget* item = now;
    do item = next ? item->nextInFocusChain() : item->previousInFocusChain();
    while (item != now && !takesTab(item));
    item->setFocus(next ? Qt::TabFocusReason : Qt::BacktabFocusReason);
    return true;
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
    auto* button = qobject_cast<QAbstractButton*>(focusWidget());
    if (button && enters && !ok_button && !button->inherits("QCheckBox")) {
        button->click();
    } else if (ok_button && enters) {
        accept();
    } else if (key == Qt::Key_Escape) {
        reject();
    } else if (!isModal() && (typed || key == Qt::Key_F6)) {
        leaveKeyboard();
    } else if (key < Qt::Key_Shift || key > Qt::Key_ScrollLock) {
        form->tell(WM_CHAR, event->text().toUcs4().value(0));
    }
}

}  // namespace tirva
