// The controls of the preferences dialog by number. Each page counts for itself.
#pragma once

namespace tirva {

struct DialogItems;
struct tirva2_profile;

// clang-format off
enum {
    ITEM_PAGES = 2040, ITEM_KEEP_AS_DEFAULT, ITEM_SAVE_TO_FILE,
    ITEM_APPLY = 1165, ITEM_NEW_OBJECTS, ITEM_SELECTION, ITEM_FACTORY_SETTINGS,
    ITEM_LENGTH_DECIMALS = 1086, ITEM_ANGLE_DECIMALS, ITEM_OTHER_DECIMALS, ITEM_LENGTH_UNIT = 1090, ITEM_ANGLE_UNIT,
    ITEM_LOCUS_OBJECTS = 1081, ITEM_LINK_POINTS = 1095, ITEM_ENVELOPE,
    ITEM_COORDINATES = 1092, ITEM_LINE_FORM, ITEM_CIRCLE_FORM, ITEM_CONIC_FORM = 1088,
    ITEM_BITMAP_COPY = 1098, ITEM_TOLERANCE, ITEM_CURSOR_FONT = 1139, ITEM_MENU_FONT,
    ITEM_POINTS_ON_OBJECTS = 1122, ITEM_INFINITY,
    ITEM_FAMILY = 1159, ITEM_COLOR = 1162, ITEM_DOTTED = 1169, ITEM_GRAPH_TYPE, ITEM_LINE_END = 1172, ITEM_THICKNESS,
    ITEM_GRAPH_TYPE_LABEL = 1192, ITEM_MARGIN_LABEL, ITEM_MARGIN, ITEM_MARGIN_TEXT = 1103,
    ITEM_TEXT_FAMILY = 1158, ITEM_TEXT_FONT = 1150, ITEM_TEXT_COLOR = 1171
};
// clang-format on

// Of the slider for the margin of cut lines. The last one stands for no end at all.
inline constexpr int MARGIN_STEPS = 100;
inline constexpr double MARGIN_STEP = 0.05;  // cm

// Shows the profile in the controls of these groups, PREF_.
void initial_value(DialogItems& page, unsigned groups, const tirva2_profile& profile);

}  // namespace tirva
