// Titles of buttons, labels, boxes, menus, windows and tab pages, in the language of the interface.
#pragma once
#include <string>

class QObject;

namespace tirva {

void set_title(QObject* object, const std::string& interface_text);  // one of base/strings.h
void update_titles();  // of all windows, after a change of language

}  // namespace tirva
