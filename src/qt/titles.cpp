#include "qt/titles.h"

#include "base/screen.h"

#include <QApplication>
#include <QTabWidget>
#include <QVariant>

namespace tirva {

namespace {

constexpr const char* place_property = "interface_text";  // place in the language file

void update_title(QObject* object) {
    auto place = object->property(place_property);
    if (!place.isValid()) return;
    auto title = QString::fromStdString(lang.strings_table[place.toUInt()]);
    for (auto* name : {"text", "title"})
        if (object->metaObject()->indexOfProperty(name) >= 0) {
            object->setProperty(name, title);
            return;
        }
    auto* page = qobject_cast<QWidget*>(object);
    if (!page) return;
    page->setWindowTitle(title);
    auto* stack = page->parentWidget();
    if (auto* tabs = qobject_cast<QTabWidget*>(stack ? stack->parentWidget() : nullptr))
        tabs->setTabText(tabs->indexOf(page), title);
}

}  // namespace

void set_title(QObject* object, const std::string& interface_text) {
    object->setProperty(place_property, uint(&interface_text - lang.strings_table.data()));
    update_title(object);
}

void update_titles() {
    for (auto* window : QApplication::topLevelWidgets()) {
        update_title(window);
        for (auto* child : window->findChildren<QObject*>()) update_title(child);
    }
}

}  // namespace tirva
