#include "qt/titles.h"

#include "base/screen.h"

#include <QApplication>
#include <QTabWidget>
#include <QVariant>

namespace tirva {

namespace {

constexpr const char* place_property = "interface_text";  // place in the language file

void show_title(QObject* object, const std::string& words) {
    auto title = QString::fromStdString(words);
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

void update_title(QObject* object) {
    if (auto place = object->property(place_property); place.isValid())
        show_title(object, lang.strings_table[place.toUInt()]);
}

}  // namespace

void set_title(QObject* object, const std::string& interface_text) {
    forget_title(object);
    for (uint place = 0; place < lang.strings_table.size(); ++place)
        if (&lang.strings_table[place] == &interface_text)
            object->setProperty(place_property, place);
    show_title(object, interface_text);
}

void forget_title(QObject* object) {
    object->setProperty(place_property, {});
}

void update_titles() {
    for (auto* window : QApplication::topLevelWidgets()) {
        update_title(window);
        for (auto* child : window->findChildren<QObject*>()) update_title(child);
    }
}

}  // namespace tirva
