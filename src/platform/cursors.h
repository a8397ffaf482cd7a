// Pointer shapes. resources/Cursors.xml describes them; the kernel knows them by number.
#pragma once
#include "platform/fwd.h"

namespace tirva {

struct TMCursor {
    int resID = 0;
    virtual ~TMCursor() = default;
};

void my_initcursor();          // reads the file and fills the cursors of mouse
TMCursor* loadCursor(int id);  // null when the file has none

// The pointer says "wait" until the end of the block.
class busy_cursor {
public:
    busy_cursor();
    busy_cursor(const busy_cursor&) = delete;
    ~busy_cursor();

private:
    TMCursor* former;
};

}  // namespace tirva
