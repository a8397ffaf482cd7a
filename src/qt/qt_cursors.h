// Pointer shapes as Qt shows them.
#pragma once
#include "platform/cursors.h"

#include <QCursor>

namespace tirva {

struct QtCursor : TMCursor {
    QCursor shape;
};

}  // namespace tirva
