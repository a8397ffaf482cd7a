#include "toolbox/preference_items.h"

#include "platform/dialog_items.h"
#include "toolbox/profile_store.h"

#include <algorithm>

namespace tirva {

void initial_value(DialogItems& page, unsigned groups, const tirva2_profile& profile) {
    if (groups & PREF_PRECISION) {
        page.setDlgItemInt(ITEM_LENGTH_DECIMALS, std::min<int>(profile.length_decimals, 5));
        page.setDlgItemInt(ITEM_ANGLE_DECIMALS, std::min<int>(profile.angle_decimals, 5));
        page.setDlgItemInt(ITEM_OTHER_DECIMALS, std::min<int>(profile.other_decimals, 5));
        page.setDlgItemInt(ITEM_LENGTH_UNIT, profile.length_unit);
        page.setDlgItemInt(ITEM_ANGLE_UNIT,
                           (profile.angle_unit + 2) % 3);  // degrees first, radians last
    }
    if (groups & PREF_EQUATIONS) {
        page.setDlgItemInt(ITEM_COORDINATES, profile.axes_kind);
        page.setDlgItemInt(ITEM_LINE_FORM, profile.equation_type & 1);
        page.setDlgItemInt(ITEM_CIRCLE_FORM, profile.equation_type >> 1 & 1);
        page.setDlgItemInt(ITEM_CONIC_FORM, profile.equation_type >> 2 & 1);
    }
    if (groups & PREF_LOCI) {
        page.setDlgItemInt(ITEM_LINK_POINTS, profile.lkpt);
        page.setDlgItemInt(ITEM_ENVELOPE, profile.envelop);
        page.setDlgItemInt(ITEM_LOCUS_OBJECTS, profile.nb_pts);
    }
    if (groups & PREF_GEOMETRY) {
        page.setDlgItemInt(ITEM_POINTS_ON_OBJECTS, profile.manage_ptsur);
        page.setDlgItemInt(ITEM_INFINITY, profile.manage_infinity);
    }
    if (groups & PREF_SYSTEM) {
        page.setDlgItemInt(ITEM_TOLERANCE,
                           profile.tolerance >= 8 ? 3 : profile.tolerance / 2);  // 1, 2, 4 and 8 mm
        page.setDlgItemInt(ITEM_BITMAP_COPY, profile.bitmap_copy);
    }
}

}  // namespace tirva
