// The menus of the tool bar.
#include "toolbox/menus.h"
#include "catalogue/classes.h"
#include "figure/registry.h"
#include "files/menu_files.h"
#include "platform/languages.h"
#include "toolbox/state.h"
#include "toolbox/tool_icons.h"

#include <gtest/gtest.h>

namespace tirva {

struct MenusTest : testing::Test {
    MenusTest() {
        MacOpenLanguageFile();
        init_operations();
        init_constructions_methods();
        load_menu();
    }

    static std::string tools() {
        std::string all;
        for (const auto& m : bars.tools_menus) {
            all += std::to_string(m->id) + ": ";
            for (std::size_t i = 1; i < m->items.size(); ++i) all += tool_name(m->items[i]) + ", ";
            all += "\n";
        }
        return all;
    }
};

TEST_F(MenusTest, ToolsStayWhereTheyWereThroughTheirFile) {
    const std::string before = tools();
    EXPECT_NE(before.find("131: Circle, Arc, Conic, \n"), before.npos) << before;
    std::string text;
    menu_to_text(text);
    EXPECT_TRUE(read_menu_fromStr(text));
    EXPECT_EQ(tools(), before);
}

TEST_F(MenusTest, EveryToolHasADrawing) {
    for (const auto& m : bars.tools_menus)
        for (const menu_item& item : m->items)
            EXPECT_FALSE(icon_drawn(icon_of(item), 32).empty()) << tool_name(item);
    for (const auto& m : bars.settings_menus)
        for (std::size_t i = 0; i < m->items.size(); ++i)
            EXPECT_FALSE(icon_drawn(icon_of(m->items[i]), 32).empty()) << m->id << ", " << i;
}

TEST_F(MenusTest, AFileCannotFillTheBarWithoutEnd) {
    std::string text;
    for (int i = 0; i < 2000; ++i) text += "Segment\r\n\r\n";
    EXPECT_TRUE(read_menu_fromStr(text));
    EXPECT_LE(bars.tools_menus.size(), 501u);
    EXPECT_FALSE(bars.trash_menu->items.empty());
}

TEST_F(MenusTest, AnEmptiedMenuLeavesTheBar) {
    menu& points = *find_menu_index(129);
    const std::size_t before = bars.tools_menus.size();
    EXPECT_FALSE(remove_moved_string_from(points, 1));
    EXPECT_EQ(points.items[0].construction, &classe_ptsur);  // the button shows the next tool
    EXPECT_FALSE(remove_moved_string_from(points, 2));
    EXPECT_TRUE(remove_moved_string_from(points, 1));
    EXPECT_EQ(find_menu_index(129), nullptr);
    EXPECT_EQ(bars.tools_menus.size(), before - 1);
    EXPECT_EQ(bars.tools_menus[1]->gap, 2);  // the gap before it stays
}

}  // namespace tirva
