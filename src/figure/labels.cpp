#include "figure/labels.h"

#include "base/numbers.h"
#include "base/vectors.h"
#include "figure/codes.h"
#include "figure/geometry.h"
#include "figure/object_type.h"
#include "figure/reading.h"
#include "figure/registry.h"
#include "figure/store.h"
#include "platform/state.h"

#include <algorithm>
#include <cmath>

namespace tirva {

namespace {

RPoint label_centre(const TErec& te) {
    return {double(te.pos.h + te.size.width / 2), double(te.pos.v + te.size.height / 2)};
}

}  // namespace

bool is_text_type(int type) {
    return (type >= TYPE_TEXT && type <= TYPE_TABLE) || type == TYPE_FORMULA || type == TYPE_BUTTON;
}

bool of_text_type(const object* obj) {
    return is_text_type(type_of(obj));
}

bool can_be_named(const object* obj) {
    if (!obj || classe_label.methods.empty()) return false;
    const auto& types = classe_label.methods[0]->types;
    return std::any_of(types.begin(), types.end(),
                       [&](int code) { return (code & PARENT_TYPE) == obj->type->number; });
}

void attach_name_to_object(object* obj, bool first) {
    TErec* te = obj->text();
    const bool computed = !obj->values.empty() || is_type(obj, TYPE_LOCUS);  // those have samples
    if (!te || !computed || obj->flags & (FLAG_UNDEFINED | FLAG_INFINITY)) return;
    valeur& anchor = obj->label_anchor;
    const RPoint centre = label_centre(*te);
    if (is_type(obj, TYPE_POINT)) {
        anchor = obj->values[0];
    } else {
        if (!obj->type->point_on) return;
        put_place(anchor, centre);
        obj->type->point_on(obj, &anchor, obj->label_param,
                            first || !obj->label_param.kept ? PT_FROM_POSITION : PT_FROM_PARAMETER);
    }
    if (anchor.infini_inexist_indetermine & (VAL_UNDEFINED | VAL_DIRECTION) ||
        !drawable(anchor.h, anchor.v))
        return;
    // Counted in whole pixels, so that a label that was placed before stays where it stood.
    const TMPOINT pixel = {to_pixel(anchor.h), to_pixel(anchor.v)};
    TMPOINT& offset = obj->label_offset;
    if (first) {
        const RPoint away = centre - RPoint{double(pixel.x), double(pixel.y)};
        const double distance = norm(away),
                     reach = std::hypot(te->size.width / 2, te->size.height / 2) + 30;
        // One that was brought near once may be a little farther out. In a file it hangs on the
        // place nearest to it, not on the one it had, and stays where it was.
        const bool far = distance > reach + 2 && !reading.en_lecture;
        const double part = far ? reach / distance : 1;
        offset = {to_pixel(part * away.x), to_pixel(part * away.y)};
    }
    if (obj == active_text() && windows.texteditwindow) return;
    te->pos = {pixel.x + offset.x - te->size.width / 2, pixel.y + offset.y - te->size.height / 2};
}

}  // namespace tirva
