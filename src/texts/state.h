// The open editing box and which parts of a table are drawn.
#pragma once
#include "platform/fwd.h"

namespace tirva {

struct TextEditState {
    MessageTarget* texteditwindow = nullptr;        // the open editing box, or null
    bool deleting_empty = false;                    // texts that show nothing are being deleted
    unsigned short part_of_table_to_draw = 0xFFFF;  // TABLE_
};
inline TextEditState textedit;

}  // namespace tirva
