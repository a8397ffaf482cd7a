#include "qt/qt_dialog_items.h"

#include "qt/titles.h"

#include <QAbstractButton>
#include <QComboBox>
#include <QGroupBox>
#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QVariant>

namespace tirva {

namespace {

QString text(const std::string& utf8) {
    return QString::fromStdString(utf8);
}

bool has_property(const QWidget* item, const char* name) {
    return item->metaObject()->indexOfProperty(name) >= 0;
}

// The property that holds what a control shows, its title before its text.
const char* text_property(const QWidget* item) {
    for (auto* name : {"title", "text", "currentText", "plainText"})
        if (has_property(item, name)) return name;
    return "text";
}

const char* number_property(const QWidget* item) {
    for (auto* name : {"currentIndex", "currentRow", "value"})
        if (has_property(item, name)) return name;
    auto* button = qobject_cast<const QAbstractButton*>(item);
    return button && button->isCheckable() ? "checked" : text_property(item);
}

// It would take "&" for the mark of a shortcut.
bool has_shortcut(const QWidget* item) {
    auto* label = qobject_cast<const QLabel*>(item);
    return label
               ? label->buddy() != nullptr
               : qobject_cast<const QAbstractButton*>(item) || qobject_cast<const QGroupBox*>(item);
}

std::vector<QWidget*> with_its_label(QWidget* control) {
    if (!control) return {};
    for (auto* label : control->parentWidget()->findChildren<QLabel*>())
        if (label->buddy() == control) return {control, label};
    return {control};
}

QAbstractItemModel* entries_of(QWidget* control) {
    if (auto* list = qobject_cast<QComboBox*>(control)) return list->model();
    auto* list = qobject_cast<QListWidget*>(control);
    return list ? list->model() : nullptr;
}

}  // namespace

QWidget* QtDialogItems::getDlgItem(int item) const {
    for (auto* child : dialog->findChildren<QWidget*>())
        if (auto tag = child->property("tag");
            tag.isValid() && tag.toInt() == item && child->window() == dialog->window())
            return child;
    return nullptr;
}

int QtDialogItems::getDlgItemInt(int item) const {
    auto* control = getDlgItem(item);
    if (auto* drawn = dynamic_cast<ItemNumber*>(control)) return drawn->number();
    if (auto* list = qobject_cast<QListWidget*>(control))  // its current row may lag behind
        return list->row(list->selectedItems().value(0));
    return control ? control->property(number_property(control)).toInt() : 0;
}

void QtDialogItems::setDlgItemInt(int item, int value) {
    auto* control = getDlgItem(item);
    if (!control) return;
    const QSignalBlocker silent(control);
    if (auto* drawn = dynamic_cast<ItemNumber*>(control)) return drawn->setNumber(value);
    control->setProperty(number_property(control), value);
}

std::string QtDialogItems::getDlgItemText(int item) const {
    auto* control = getDlgItem(item);
    if (!control) return {};
    QString shown = control->property(text_property(control)).toString();
    if (auto* list = qobject_cast<QListWidget*>(control))
        for (const QListWidgetItem* entry : list->selectedItems()) shown = entry->text();
    return (has_shortcut(control) ? shown.replace("&&", "&") : shown).toStdString();
}

void QtDialogItems::setDlgItemText(int item, const std::string& shown) {
    auto* control = getDlgItem(item);
    if (!control) return;
    QSignalBlocker silent(control);
    if (control->property("readOnly").toBool()) silent.unblock();  // the user changes nothing there
    if (auto* label = qobject_cast<QLabel*>(control)) label->setTextFormat(Qt::PlainText);
    forget_title(control);
    control->setProperty(text_property(control),
                         has_shortcut(control) ? text(shown).replace("&", "&&") : text(shown));
    control->update();
}

void QtDialogItems::addString(int item, const std::string& entry) {
    auto* control = getDlgItem(item);
    const QSignalBlocker silent(control);
    if (auto* list = qobject_cast<QComboBox*>(control)) list->addItem(text(entry));
    if (auto* list = qobject_cast<QListWidget*>(control)) list->addItem(text(entry));
    QAbstractItemModel* entries = entries_of(control);
    if (!entries) return;
    const QPersistentModelIndex added = entries->index(entries->rowCount() - 1, 0);
    bind_title(control, entry, [=](const QString& words) {
        const QSignalBlocker still_silent(control);
        if (added.isValid()) entries->setData(added, words, Qt::DisplayRole);
    });
}

void QtDialogItems::emptyList(int item) {
    auto* control = getDlgItem(item);
    const QSignalBlocker silent(control);
    if (auto* list = qobject_cast<QComboBox*>(control)) list->clear();
    if (auto* list = qobject_cast<QListWidget*>(control)) list->clear();
}

void QtDialogItems::enableWindow(int item, bool on) {
    for (QWidget* widget : with_its_label(getDlgItem(item))) widget->setEnabled(on);
}

void QtDialogItems::tirvaShowWindow(int item, bool on) {
    for (QWidget* widget : with_its_label(getDlgItem(item))) widget->setVisible(on);
}

void QtDialogItems::focusItem(int item) {
    auto* control = getDlgItem(item);
    if (!control) return;
    control->setFocus(Qt::TabFocusReason);
    QWidget* field = control->findChild<QLineEdit*>();
    for (QWidget* typed_in : {control, field})
        if (typed_in && (typed_in->inherits("QLineEdit") || typed_in->inherits("QPlainTextEdit")))
            QMetaObject::invokeMethod(typed_in, "selectAll");
}

void QtDialogItems::repaintctl(int item) {
    if (auto* control = getDlgItem(item)) control->update();
}

}  // namespace tirva
