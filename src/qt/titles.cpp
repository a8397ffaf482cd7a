#include "qt/titles.h"

#include "base/screen.h"
#include "texts/text_view.h"

#include <QApplication>
#include <QTabWidget>
#include <QVariant>
#include <optional>

namespace tirva {

namespace {

constexpr const char* place_property = "interface_text";  // place in the language file

// Lives as a child of what shows the text, and goes with it.
struct Binding : QObject {
    Binding(QObject* owner, const std::string& row, title_setter setter)
        : QObject(owner), text(row), set(std::move(setter)) {}
    const std::string& text;
    title_setter set;
};

std::optional<uint> place_of(const std::string& text) {
    for (uint place = 0; place < lang.strings_table.size(); ++place)
        if (&lang.strings_table[place] == &text) return place;
    return {};
}

QString shown(const std::string& text) {
    return QString::fromStdString(place_of(text) ? replaceExponentsString(text) : text);
}

void show_title(QObject* object, const std::string& words) {
    const QString title = shown(words);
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
    if (auto* binding = dynamic_cast<Binding*>(object)) binding->set(shown(binding->text));
}

}  // namespace

void set_title(QObject* object, const std::string& interface_text) {
    forget_title(object);
    if (const auto place = place_of(interface_text)) object->setProperty(place_property, *place);
    show_title(object, interface_text);
}

void bind_title(QObject* owner, const std::string& interface_text, title_setter set) {
    set(shown(interface_text));
    if (place_of(interface_text)) new Binding(owner, interface_text, std::move(set));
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
