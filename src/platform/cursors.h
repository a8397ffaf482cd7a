// Pointer shapes. resources/Cursors.xml describes them; the kernel knows them by number, panels by
// name.
#pragma once
#include "platform/fwd.h"

#include <string>

namespace tirva {

struct TMCursor {
    int resID = 0;
    std::string name;
    virtual ~TMCursor() = default;
};

void my_initcursor();                           // reads the file and fills the cursors of mouse
TMCursor* loadCursor(int id);                   // null when the file has none
void setCursorByID(int id);                     // 32514 is the busy one
void setCursorByName(const std::string& name);  // "Arrow", "AppStarting", "ArrowAdd"

}  // namespace tirva
