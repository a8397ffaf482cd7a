#include "catalogue/reset.h"

#include "catalogue/classes.h"
#include "figure/codes.h"
#include "figure/object.h"
#include "figure/object_type.h"
#include "figure/registry.h"
#include "figure/types.h"
#include "tools/matching.h"

#include <gtest/gtest.h>

using namespace tirva;

TEST(Reset, ForgetsWhatWasChosenForAConstruction) {
    object point;
    point.type = &point_type;
    for (int figure = 0; figure < 2; ++figure) {
        init_constructions_methods();
        EXPECT_EQ(search_method(&classe_segment, &point, PART_WHOLE, true, false), -1);
        reset_all_state();
    }
}
