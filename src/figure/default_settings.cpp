#include "figure/default_settings.h"

#include "base/numbers.h"
#include "base/palette.h"
#include "base/screen.h"
#include "figure/codes.h"
#include "figure/compute.h"
#include "figure/object_type.h"
#include "figure/registry.h"
#include "figure/state.h"
#include "platform/codes.h"
#include "platform/commands.h"
#include "platform/event.h"
#include "platform/state.h"

#include <algorithm>

namespace tirva {

global_object_settings& search_default_object_settings(int type,
                                                       const construct_class* construction) {
    auto& slots = defaults.def_sett;
    switch (type) {
        case TYPE_POINT:
        case TYPE_INTERSECTION:
            return slots[SETT_POINT];
        case TYPE_SEGMENT:
        case TYPE_LINE:
        case TYPE_RAY:
            return slots[SETT_LINE];
        case TYPE_TRIANGLE:
        case TYPE_POLYGON:
            return slots[SETT_POLYGON];
        case TYPE_VECTOR:
            return slots[SETT_VECTOR];
        case TYPE_CIRCLE:
        case TYPE_CONIC:
            return slots[SETT_CIRCLE];
        case TYPE_ARC:
            return slots[SETT_ARC];
        case TYPE_AXES:
            return slots[SETT_AXES];
        case TYPE_GRID:
            return slots[SETT_GRID];
        case TYPE_LOCUS:
            return slots[SETT_LOCUS];
        case TYPE_ANGLE:
            return slots[SETT_ANGLE];
        case TYPE_TEXT:
        case TYPE_PROPERTY:
        case TYPE_TABLE:
            return slots[SETT_TEXT];
        case TYPE_NUMBER:
            return slots[construction == &classe_length     ? SETT_LENGTH
                         : construction == &classe_aire     ? SETT_AREA
                         : construction == &classe_angleMes ? SETT_ANGLE_MEASURE
                                                            : SETT_NUMBER];
        case TYPE_EQUATION:
        case TYPE_FORMULA:
            return slots[SETT_EQUATION];
        case TYPE_BUTTON:
            return defaults.def_button_sett;
        default:
            return defaults.current_settings_tool;
    }
}

int forms_of(const object* equation) {
    const object* curve = equation->parents.empty() ? nullptr : equation->parents[0];
    switch (curve ? curve->type->number : 0) {
        case TYPE_LINE:
            return 1;
        case TYPE_CIRCLE:
            return 2;
        case TYPE_CONIC:
            return 4;
        default:
            return 0;
    }
}

void do_default_settings(object_settings& settings) {
    settings.Color = settings.FillColor = COLOR_DEFAULT;
    settings.thickness = settings.graph_type = 255;
}

bool is_default_settings(const object_settings& settings) {
    return settings.Color == COLOR_DEFAULT && settings.FillColor == COLOR_DEFAULT &&
           settings.thickness == 255 && settings.graph_type == 255;
}

bool egal_default_settings(const object_settings& settings, const object* obj) {
    const object_settings& kind =
        search_default_object_settings(obj->type->number, obj->construction).settings;
    return settings.Color == kind.Color && settings.FillColor == kind.FillColor &&
           settings.visible == kind.visible && settings.thickness == kind.thickness;
}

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
