// Arranging the tools.
#include "commands/tool_bar_dialog.h"

#include "commands/dispatcher.h"
#include "figure/construction.h"
#include "figure/figure.h"
#include "figure/file_codes.h"
#include "figure/registry.h"
#include "figure/state.h"
#include "files/menu_files.h"
#include "panels/bar.h"
#include "panels/dialog.h"
#include "platform/commands.h"
#include "support/figure_in_a_page.h"
#include "toolbox/arrangement.h"
#include "toolbox/state.h"
#include "toolbox/tool_icons.h"

#include <QAbstractButton>

namespace tirva {

namespace {

// Everything that the bar and its lists show.
std::string bar_in_words() {
    std::string words;
    auto add = [&](const menu& m) {
        words += "\n" + std::to_string(m.id) + std::string(m.gap, ' ');
        for (const menu_item& item : m.items)
            words += std::string(item.separator, '-') +
                     (item.construction ? item.construction->name_us
                      : item.operation  ? item.operation->name_us
                                        : "") +
                     ",";
    };
    for (const auto& m : bars.tools_menus) add(*m);
    add(*bars.trash_menu);
    return words;
}

struct Arranging : FigureInAPage {
    void push(int item) {
        ASSERT_TRUE(Dialog::staying());
        auto* button = QtDialogItems(Dialog::staying()).getDlgItem(item);
        static_cast<QAbstractButton*>(button)->click();
        run_deferred();
    }
    bool trash_is_full() { return &button_icon(*bars.trash_menu) == &icon_named("trash_full"); }
};

TEST_F(Arranging, ResetAndCancelBringBackOrderGapsSeparatorsAndTrash) {
    move_tool(0x8A0002, TRASH_MENU);
    ASSERT_TRUE(decale_menu(*find_menu_index(131), 0, true, 900));
    const std::string before = bar_in_words();
    engine().commandeMenu(CMD_TOOL_BAR);
    for (int button : {+RESET_TOOLS_ITEM, +IDCANCEL}) {
        EXPECT_FALSE(can_be_chosen(CMD_NEW));
        for (int i = 0; i < 3; ++i) EXPECT_EQ(move_tool(0x810001, 130), 130);
        EXPECT_FALSE(find_menu_index(129));
        EXPECT_EQ(move_tool(0x3E70001, NEW_MENU), 139);
        EXPECT_FALSE(trash_is_full());
        EXPECT_EQ(move_tool(0x800002, 131), 131);
        EXPECT_EQ(find_tool(0x830001)->separator, 0);
        push(button);
        EXPECT_EQ(bar_in_words(), before);
        EXPECT_TRUE(trash_is_full());
    }
    EXPECT_TRUE(can_be_chosen(CMD_NEW));
    EXPECT_FALSE(windows.AttributeWindow);
}

TEST_F(Arranging, TheOnlyToolOfTheLastMenuMayMakeANewOne) {
    EXPECT_EQ(move_tool(0x820002, NEW_MENU), 139);
    EXPECT_EQ(move_tool(0x8B0001, NEW_MENU), 140);
    EXPECT_FALSE(find_menu_index(139));
    EXPECT_EQ(find_tool(0x8C0001)->construction, &classe_segment);
    EXPECT_EQ(move_tool(0x8C0001, PEN_MENU), 0);
}

TEST_F(Arranging, OkMarksSituationsAndForgetsTheUnusedMacrosInTheTrash) {
    page->webPlugInDestroy();
    page = PluginView::create(&window, area->geometry(), nullptr);
    page->setUrl("other.fig", TESTS_DIR "/fuzz/corpus/other.fig");
    tirva_win_info& figure = *page->figureView()->info();
    figure.has_file = true;
    figure.file_format = SAVE_SITUATION;
    const std::size_t classes = build.Tclasse.size();
    ASSERT_TRUE(is_a_macro(build.Tclasse.back().get()));
    engine().commandeMenu(CMD_TOOL_BAR);
    move_tool(search_corresponding_ID({.construction = build.Tclasse.back().get()}), TRASH_MENU);
    push(IDOK);
    EXPECT_TRUE(figure.modified);

    for (int command : {CMD_SELECT_ALL, CMD_CLEAR, CMD_TOOL_BAR}) engine().commandeMenu(command);
    push(IDOK);
    EXPECT_TRUE(trash_is_full()) << "Undo may bring its results back";

    page->webPlugInDestroy();
    page = PluginView::create(&window, area->geometry(), nullptr);
    page->setUrl("", "");
    engine().commandeMenu(CMD_TOOL_BAR);
    push(IDOK);
    EXPECT_FALSE(trash_is_full());
    EXPECT_EQ(build.Tclasse.size(), classes - 1);
}

TEST_F(Arranging, ManyMenusGoOnInFurtherRowsAndLeaveRoomForTheTrash) {
    engine().commandeMenu(CMD_TOOL_BAR);
    for (int id = FIRST_TOOL_MENU; id <= 138; ++id)
        while (move_tool(std::uint32_t(id) << 16 | 2, NEW_MENU)) {
        }
    ASSERT_GT(bars.tools_menus.size(), 60u);
    run_deferred();
    const Bar& bar = *page->topBar;
    const QPoint trash = bar.button(TRASH_MENU);
    EXPECT_GT(trash.x(), bar.width() - 24);
    for (const auto& m : bars.tools_menus) {
        EXPECT_TRUE(bar.rect().contains(bar.button(m->id))) << m->id;
        EXPECT_LE(bar.button(m->id).x(), trash.x() - 2 * 24) << m->id;
    }
}

TEST_F(Arranging, SpacingStaysWithinItsBounds) {
    menu& lines = *find_menu_index(130);
    for (int item : {0, 2}) {
        EXPECT_FALSE(decale_menu(lines, item, false, 900));
        for (int i = 0; i < 6; ++i) EXPECT_EQ(decale_menu(lines, item, true, 900), i < 5);
    }
    EXPECT_EQ(lines.gap, 5);
    EXPECT_EQ(lines.items[2].separator, 5);
    EXPECT_FALSE(decale_menu(*find_menu_index(131), 0, true, 520));
    EXPECT_FALSE(decale_menu(*bars.trash_menu, 0, true, 900));
}

TEST_F(Arranging, APasswordIsTheSameWhenDefinedAndRead) {
    engine().commandeMenu(CMD_TOOL_BAR);
    QtDialogItems(Dialog::staying()).setDlgItemText(1103, "  a password of thirty letters");
    push(IDOK);
    EXPECT_EQ(bars.menu_password, "a password of thirty le");
    ASSERT_TRUE(read_menu_fromStr("Password:  another one of thirty letters\r\n\r\nPointer\r\n"));
    EXPECT_EQ(bars.menu_password, "another one of thirty l");
}

}  // namespace

}  // namespace tirva
