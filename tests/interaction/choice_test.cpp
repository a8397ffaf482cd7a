// Taking tools and settings in hand.
#include "interaction/choice.h"
#include "editing/drag_state.h"
#include "editing/selection.h"
#include "editing/undo.h"
#include "figure/tool_state.h"
#include "platform/application.h"
#include "platform/commands.h"
#include "support/figure_fixture.h"
#include "texts/codes.h"
#include "toolbox/menus.h"
#include "toolbox/state.h"
#include "tools/stack.h"

namespace tirva {

struct ChoiceTest : FigureTest, Application {
    ChoiceTest() {
        init_operations();
        load_menu();
        app = this;
        choix_menu(BACK_TO_POINTER);
    }
    ~ChoiceTest() override { app = &no_application; }
    void showTool(std::uint32_t place) override {
        if (place >> 16 < 1000) shown = place;
    }

    static std::uint32_t place(construct_class& construction) {
        return search_corresponding_ID({.construction = &construction});
    }
    static std::uint32_t place(int operation) {
        return search_corresponding_ID({.operation = &bars.Toperation[std::size_t(operation)]});
    }

    std::uint32_t shown = 0;  // the tool that the bars show as the one in hand
};

TEST_F(ChoiceTest, ToolsAreTakenAndShown) {
    choix_menu(place(classe_segment));
    EXPECT_EQ(build.default_const, &classe_segment);
    EXPECT_EQ(tool.current_tool, TOOL_CONSTRUCTION);
    EXPECT_EQ(shown, place(classe_segment));

    choix_menu(place(2));
    EXPECT_EQ(build.default_const, nullptr);
    EXPECT_EQ(tool.current_pointeur, POINTER_DILATE);

    choix_menu(77 << 16 | 1);  // no such menu
    EXPECT_EQ(tool.current_pointeur, POINTER_TRANSLATE);
    EXPECT_EQ(shown, POINTER_TOOL);
}

// Suspended constructions go too.
TEST_F(ChoiceTest, WhatWasMadeForAConstructionGoesWithIt) {
    object* old = point(10, 10);
    const auto objects = figure->count;
    auto take = [&](object* parent, bool made) {
        parent->flags |= made ? FLAG_CHOSEN | FLAG_ON_THE_FLY : FLAG_CHOSEN;
        figure->constituents.push_back({parent});
    };
    choix_menu(place(classe_triangle));
    object *first = point(50, 10), *second = point(50, 60);
    build.default_const = &classe_triangle;
    take(old, false);
    take(first, true);
    push_construction(&classe_milieu);
    take(second, true);

    choix_menu(BACK_TO_POINTER);
    EXPECT_EQ(figure->count, objects);
    EXPECT_TRUE(figure->constituents.empty());
    EXPECT_FALSE(pop_construction());
    EXPECT_EQ(old->flags & FLAG_CHOSEN, 0u);
}

TEST_F(ChoiceTest, SettingsChangeTheSelectionOrWhatWillBeBuilt) {
    object* a = point(10, 10);
    const int medium_shape = POINT_SHAPE_MENU << 16 | 3;
    select_object(a, 0, false);
    choix_menuBase(PEN_MENU << 16 | 1, 0x0000FF);
    choix_menu(medium_shape);
    EXPECT_EQ(a->settings.Color, 0x0000FFu);
    EXPECT_EQ(a->settings.graph_type, 2);
    EXPECT_TRUE(figure->modified);
    Undo1();
    EXPECT_EQ(figure->first->next->next->settings.Color, 0x0000FFu);
    EXPECT_NE(figure->first->next->next->settings.graph_type, 2);

    choix_menu(place(classe_point));
    choix_menuBase(PEN_MENU << 16 | 1, 0x008000);
    choix_menu(POINT_SHAPE_MENU << 16 | 9);  // no such shape
    choix_menu(place(classe_segment));
    choix_menuBase(PEN_MENU << 16 | 1, 0x800000);
    EXPECT_EQ(point(30, 30)->settings.Color, 0x008000u);
}

TEST_F(ChoiceTest, TheAxesAreShownAtOnceAndTheToolStays) {
    object *origin = figure->first, *axes = origin->next;
    choix_menu(place(classe_segment));
    choix_menu(place(15));
    EXPECT_TRUE(axes->settings.visible && origin->settings.visible);
    EXPECT_EQ(build.default_const, &classe_segment);
    EXPECT_EQ(shown, place(classe_segment));

    origin->settings.visible = 0;  // hidden by itself, it stays so
    choix_menu(place(15));
    EXPECT_FALSE(axes->settings.visible || origin->settings.visible);
}

TEST_F(ChoiceTest, TextSizesGoBothWays) {
    choix_menu(place(classe_label));
    int& size = defaults.current_settings->style.size;
    size = 12;
    for (int i = 0; i < 20; ++i) choix_menu(TEXT_SIZE_MENU << 16 | 2);
    const int smallest = size;
    choix_menu(TEXT_SIZE_MENU << 16 | 1);
    EXPECT_GT(size, smallest);
    for (int i = 0; i < 200; ++i) choix_menu(TEXT_SIZE_MENU << 16 | 1);
    EXPECT_EQ(size, LARGEST_TEXT);
}

}  // namespace tirva
