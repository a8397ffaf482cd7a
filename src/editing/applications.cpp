#include "editing/applications.h"

#include "figure/figure.h"
#include "figure/state.h"

namespace tirva {
namespace {

void become_own(object* obj) {
    if (!obj->final_number) obj->settings.visible = 0;
    obj->final_number = 1;
    obj->macro_application = nullptr;
}

}  // namespace

void take_apart(const std::shared_ptr<infomacro>& application) {
    for (object* o = build.info->first; o; o = o->next)
        if (o->macro_application == application) become_own(o);
}

void take_all_apart() {
    for (object* o = build.info->first; o; o = o->next)
        if (o->macro_application) become_own(o);
}

}  // namespace tirva
