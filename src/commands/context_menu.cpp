#include "commands/context_menu.h"

#include "figure/codes.h"
#include "figure/object.h"
#include "figure/object_type.h"

namespace tirva {

bool canbefilled(const object* obj, int type) {
    switch (obj ? obj->type->number : type) {
        case TYPE_TRIANGLE:
        case TYPE_POLYGON:
        case TYPE_CIRCLE:
        case TYPE_ARC:
        case TYPE_TEXT:
        case TYPE_NUMBER:
        case TYPE_PROPERTY:
        case TYPE_EQUATION:
        case TYPE_TABLE:
        case TYPE_FORMULA:
        case TYPE_BUTTON:
            return true;
        default:
            return false;
    }
}

}  // namespace tirva
