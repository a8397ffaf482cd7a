// Titles of buttons, labels, boxes, menus, windows and tab pages, in the language of the interface.
#pragma once
#include <string>

class QObject;

namespace tirva {

// One of base/strings.h follows the language; any other text stays as it is.
void set_title(QObject* object, const std::string& interface_text);
void forget_title(QObject* object);  // it is getting words from elsewhere
void update_titles();  // of all windows, after a change of language

}  // namespace tirva
