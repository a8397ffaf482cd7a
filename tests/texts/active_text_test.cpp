// The text that is being edited.
#include "texts/active_text.h"

#include "editing/pointer_state.h"
#include "editing/text_entry.h"
#include "figure/figure.h"
#include "figure/reading.h"
#include "figure/registry.h"
#include "figure/state.h"
#include "figure/types.h"
#include "texts/records.h"

#include <gtest/gtest.h>

using namespace tirva;

TEST(ActiveText, AnEmptyTextIsGivenUpUnlessItIsStillToBeFilled) {
    const struct {
        object_type* type;
        construct_class *construction, *tool;
        bool kept;
    } cases[] = {
        {&text_type, &classe_text, nullptr, false},
        {&text_type, &classe_text, &classe_text, false},
        {&table_type, &classe_tabulate, nullptr, true},
        {&table_type, &classe_tabulate, &classe_segment, true},
        {&button_type, &classe_button, &classe_text, true},
        {&button_type, &classe_button, &classe_segment, true},  // else it couldn't be seen
        {&propriete_type, &classe_alignement, nullptr, true},
        {&point_type, &classe_point, nullptr, false},
    };
    for (const auto& c : cases) {
        tirva_win_info figure;
        build.info = &figure;
        build.default_const = c.tool;
        object obj;
        obj.type = c.type;
        obj.construction = c.construction;
        obj.texts = {tenew(0, 0, 50, 20)};
        set_active_text(&obj);
        change_active_text(nullptr);
        EXPECT_EQ(obj.text() != nullptr, c.kept) << &c - cases;
        EXPECT_EQ(figure.active_text, nullptr);
    }
}
