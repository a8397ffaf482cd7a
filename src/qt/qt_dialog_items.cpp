#include "qt/qt_dialog_items.h"

#include <QAbstractButton>
#include <QComboBox>
#include <QVariant>

namespace tirva {

namespace {

QString text(const std::string& utf8) {
    return QString::fromStdString(utf8);
}

// The property that holds what a control shows, its title before its text.
const char* text_property(const QWidget* item) {
    for (auto* name : {"title", "text", "currentText", "plainText"})
        if (item->metaObject()->indexOfProperty(name) >= 0) return name;
    return "windowTitle";
}

const char* number_property(const QWidget* item) {
    for (auto* name : {"currentIndex", "value"})
        if (item->metaObject()->indexOfProperty(name) >= 0) return name;
    auto* button = qobject_cast<const QAbstractButton*>(item);
    return button && button->isCheckable() ? "checked" : text_property(item);
}

}  // namespace

QWidget* QtDialogItems::getDlgItem(int item) const {
    for (auto* child : dialog->findChildren<QWidget*>())
        if (auto tag = child->property("tag"); tag.isValid() && tag.toInt() == item) return child;
    return nullptr;
}

int QtDialogItems::getDlgItemInt(int item) const {
    auto* control = getDlgItem(item);
    return control ? control->property(number_property(control)).toInt() : 0;
}

void QtDialogItems::setDlgItemInt(int item, int value) {
    if (auto* control = getDlgItem(item)) control->setProperty(number_property(control), value);
}

std::string QtDialogItems::getDlgItemText(int item) const {
    auto* control = getDlgItem(item);
    return control ? control->property(text_property(control)).toString().toStdString()
                   : std::string();
}

void QtDialogItems::setDlgItemText(int item, const std::string& shown) {
    if (auto* control = getDlgItem(item)) control->setProperty(text_property(control), text(shown));
}

void QtDialogItems::addString(int item, const std::string& entry) {
    if (auto* list = qobject_cast<QComboBox*>(getDlgItem(item))) list->addItem(text(entry));
}

void QtDialogItems::enableWindow(int item, bool on) {
    if (auto* control = getDlgItem(item)) control->setEnabled(on);
}

void QtDialogItems::tirvaShowWindow(int item, bool on) {
    if (auto* control = getDlgItem(item)) control->setVisible(on);
}

}  // namespace tirva
