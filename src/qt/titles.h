// Titles of buttons, labels, boxes, menus, windows and tab pages, in the language of the interface.
#pragma once
#include <functional>
#include <string>

class QObject;
class QString;

namespace tirva {

// One of base/strings.h follows the language; any other text stays as it is.
void set_title(QObject* object, const std::string& interface_text);
void forget_title(QObject* object);  // it is getting words from elsewhere

// Any other words of a panel that stays open: a tip, the head of a column, an entry of a list.
using title_setter = std::function<void(const QString&)>;
void bind_title(QObject* owner, const std::string& interface_text, title_setter set);

void update_titles();  // of all windows, after a change of language

}  // namespace tirva
