#include "panels/form.h"

#include "panels/icons.h"
#include "platform/messages.h"
#include "qt/titles.h"

#include <QAbstractButton>
#include <QComboBox>
#include <QGridLayout>
#include <QLabel>
#include <QListWidget>

#include <algorithm>

namespace tirva {

namespace {

constexpr int BETWEEN_ITEMS = 10, BETWEEN_ROWS = 8;

// An empty one keeps its place, so that the words of a list stand in line.
QIcon picture(const item_icon& icon, const QWidget& on) {
    if (icon.icon) return QPixmap::fromImage(icon_image(*icon.icon, icon.size, on, icon.tint));
    QPixmap image(QString::fromStdString(icon.file));
    if (!image.isNull()) return image;
    image = QPixmap(icon.size, icon.size);
    image.fill(Qt::transparent);
    return image;
}

QLabel* as_label(const form_item& item, QWidget* built) {
    auto* label = qobject_cast<QLabel*>(built);
    return label && item.title && !label->wordWrap() ? label : nullptr;
}

}  // namespace

Form::Form(const form_rows& rows) : QtDialogItems(this) {
    arrange(this, rows);
    layout()->setContentsMargins(0, 0, 0, 0);
}

void Form::start(dialog_proc own, const page_procs& of_pages) {
    proc = std::move(own);
    tell(WM_INITDIALOG, 0);
    for (std::size_t i = 0; i < pages.size() && i < of_pages.size(); ++i)
        pages[i]->start(of_pages[i]);
}

bool Form::tell(unsigned message, std::intptr_t wparam) {
    return !proc || dialog_proc(proc)(*this, message, wparam);  // it may end its own dialog
}

void Form::stop() {
    proc = nullptr;
    for (Form* page : pages) page->stop();
}

void Form::report(const QWidget* item, std::intptr_t how) {
    tell(WM_COMMAND, item->property("tag").toInt() | how);
}

QWidget* Form::build(const form_item& item) {
    QWidget* built = item.make(*this);
    if (item.tag) built->setProperty("tag", item.tag);
    if (item.title) set_title(built, *item.title);
    return built;
}

void Form::arrange(QWidget* holder, const form_rows& rows) {
    auto* grid = new QGridLayout(holder);
    grid->setHorizontalSpacing(BETWEEN_ITEMS);
    grid->setVerticalSpacing(BETWEEN_ROWS);
    grid->setColumnStretch(1, 1);
    QLabel* naming = nullptr;  // the next item, also when that begins the next row
    int line = 0;
    for (const form_row& row : rows) {
        if (row.empty()) {
            grid->setRowStretch(line++, 1);
            continue;
        }
        auto* box = new QHBoxLayout;
        box->setSpacing(BETWEEN_ITEMS);
        int column = 0;
        bool filled = false;
        for (const form_item& item : row) {
            if (!item.make) {
                box->addStretch(1);
                filled = true;
                continue;
            }
            QWidget* built = build(item);
            QLabel* label = as_label(item, built);
            if (naming && built->focusPolicy() != Qt::NoFocus) naming->setBuddy(built);
            naming = label;
            if (label && &item == &row.front() && row.size() > 1) {
                grid->addWidget(label, line, column++);
                continue;
            }
            box->addWidget(built);
            filled |= bool(built->sizePolicy().expandingDirections() & Qt::Horizontal);
        }
        if (!filled) box->addStretch();
        grid->addLayout(box, line++, column, 1, 2 - column);
    }
    grid->addItem(new QSpacerItem(0, 0), line, 0);  // room to spare lies below the rows
    if (!(grid->expandingDirections() & Qt::Vertical) &&
        std::ranges::none_of(rows, &form_row::empty))
        grid->setRowStretch(line, 1);
}

void Form::addIcon(int item, const item_icon& icon, const std::string& entry) {
    QWidget* control = getDlgItem(item);
    if (!control) return;
    const QSignalBlocker silent(control);
    const QString words = QString::fromStdString(entry);
    control->setProperty("iconSize", QSize(icon.size, icon.size));
    if (auto* list = qobject_cast<QComboBox*>(control)) list->addItem(picture(icon, *this), words);
    if (auto* list = qobject_cast<QListWidget*>(control))
        list->addItem(new QListWidgetItem(picture(icon, *this), words));
}

void Form::setIcon(int item, const item_icon& icon) {
    if (auto* drawn = dynamic_cast<ItemIcon*>(getDlgItem(item))) return drawn->setIcon(icon);
    auto* button = qobject_cast<QAbstractButton*>(getDlgItem(item));
    if (!button) return;
    button->setIconSize({icon.size, icon.size});
    button->setIcon(picture(icon, *this));
}

DialogItems* Form::page(int index) {
    return std::size_t(index) < pages.size() ? pages[std::size_t(index)] : nullptr;
}

}  // namespace tirva
