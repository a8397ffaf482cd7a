// The dialog that names a macro and paints its icon.
#include "commands/macro_naming.h"

#include "base/palette.h"
#include "editing/deletion.h"
#include "editing/undo.h"
#include "figure/tool_state.h"
#include "files/macro_files.h"
#include "macros/definition.h"
#include "macros/execution.h"
#include "support/user_at_pages.h"
#include "toolbox/state.h"
#include "toolbox/tool_icons.h"

#include <QMouseEvent>

namespace tirva {
namespace {

struct MacroNaming : UserAtPages {
    object *a = point(0, 0), *b = point(100, 0), *half = make(classe_milieu, {a, b});
    object *side = make(classe_segment, {a, b}), *middle = make(classe_milieu, {side}, 1);

    void define(dyn_array_object initial, object* final, std::function<bool(Form&)> in_dialog,
                std::deque<std::string> answers = {}) {
        build.info->initial_objects = std::move(initial);
        build.info->final_objects = {{final}};
        work = std::move(in_dialog);
        command(CMD_DEFINE_MACRO, std::move(answers));
    }
    static std::function<bool(Form&)> named(std::string name, std::string password = "") {
        return [=](Form& form) {
            form.setDlgItemText(MACRO_NAME, name);
            form.setDlgItemText(MACRO_PASSWORD, password);
            return push(form, IDOK);
        };
    }
    static object* apply(construct_class* macro, dyn_array_object initial, int method) {
        build.default_const = macro;
        build.info->constituents = std::move(initial);
        object* made = executer_macro(method, true);
        build.default_const = nullptr;
        return made;
    }
};

TEST_F(MacroNaming, RefusesNamesThatToolsOrFilesUse) {
    classe_segment.name = "Strecke";
    const std::size_t tools = build.Tclasse.size();
    for (const char* name : {"", "  ", "Strecke", " Segment ", "Pointer", "Hide Axes", "Trash",
                             "Figure description: x", "Password:x", "a Menu bar description:"}) {
        define({{a}, {b}}, half, named(name));
        EXPECT_EQ(told(), std::vector{MemeClasseNamestr}) << name;
        EXPECT_EQ(build.Tclasse.size(), tools);
        EXPECT_EQ(build.info->initial_objects.size(), 2u);
        EXPECT_EQ(tool.last_choice, place_of_macro_tool(MACRO_INITIAL));
    }
    define({{a}, {b}}, half, named(" Half\nway "));
    EXPECT_TRUE(macro_named("Half way"));
    EXPECT_EQ(tool.last_choice, POINTER_TOOL);
}

TEST_F(MacroNaming, ProposesAFreeNameAndTakesAfterAChosenOne) {
    define({{a}, {b}}, half, [](Form& form) {
        form.setDlgItemText(MACRO_HELP, "Two points");
        form.setDlgItemText(MACRO_PASSWORD, "secret");
        return push(form, ICON_ERASE) && push(form, IDOK);
    });
    define({{a}, {b}}, half, [](Form& form) { return push(form, IDOK); });
    define({{a}, {b}}, half, [](Form& form) {
        auto shown = [&](int entry) {
            form.setDlgItemInt(MACRO_NAME, entry);
            push(form, MACRO_NAME);
            return form.getDlgItemText(MACRO_NAME) + "|" + form.getDlgItemText(MACRO_HELP) + "|" +
                   form.getDlgItemText(MACRO_PASSWORD);
        };
        EXPECT_EQ(shown(2), "Macro2||");
        EXPECT_EQ(shown(1), "Macro1||");
        EXPECT_EQ(shown(0), "Macro|Two points|secret");
        EXPECT_EQ(shown(1), "Macro1||");
        shown(0);
        return named("Copy")(form);
    });
    EXPECT_EQ(macro_named("Copy")->icon, tool_icon{});
    EXPECT_EQ(macro_named("Macro1")->help_text, NoHelpMacrostr);
}

TEST_F(MacroNaming, PaintsStrokesWithoutGaps) {
    auto stroke = [](Form& form, int editor, int from, int to) {
        QWidget* grid = form.getDlgItem(editor);
        for (auto [kind, cell] :
             {std::pair(QEvent::MouseButtonPress, from), {QEvent::MouseMove, to}}) {
            const QPoint place = grid->property("cells").toList()[cell].toPoint();
            QMouseEvent event(kind, place, place, Qt::LeftButton, Qt::LeftButton, {});
            QCoreApplication::sendEvent(grid, &event);
        }
    };
    const auto red = static_cast<unsigned char>(TMCOLORTOINDHEXCOLOR(ROUGE));
    define({{a}, {b}}, half, [&](Form& form) {
        push(form, ICON_ERASE);
        form.setDlgItemInt(ICON_PALETTE, red);
        push(form, ICON_PALETTE);
        stroke(form, ICON_EDITOR_16, 0, 5);
        stroke(form, ICON_EDITOR_16, 2, 3);  // begins on the pen's colour
        push(form, ICON_DOUBLE);
        stroke(form, ICON_EDITOR_32, 1023, 1023);
        push(form, ICON_SAMPLES);
        form.setDlgItemInt(ICON_LIST, 4);
        push(form, ICON_LIST);
        push(form, ICON_LIST_ESCAPED);
        return push(form, IDOK);
    });
    tool_icon painted{red, red, 0, 0, red, red};
    double_small_icon(painted);
    painted.back() = red;
    EXPECT_EQ(macro_named("Macro")->icon, painted);
}

TEST_F(MacroNaming, ReplacesWhatNoFigureOrUndoCopyUses) {
    define({{a}, {b}}, half, named("Half"));
    construct_class* first = macro_named("Half");
    remove_class_from_menus(first);
    add_to_menu(150, {.construction = first});  // alone in a menu
    apply(first, {{a}, {half}}, 0);
    MaJ_UNDO();
    supp_select_object(build.info->last);
    for (const std::string& greyed : {ReplaceItstr, AddItstr}) {
        define({{a}, {b}}, half, named("Half"), {greyed});
        EXPECT_EQ(build.info->initial_objects.size(), 2u) << greyed;
    }
    MaJ_UNDO();
    auto& kept_elsewhere = create_new_figure_window({})->info()->method_slots;
    kept_elsewhere[first->methods[0].get()] = {};
    pages[0]->activate();
    define({{side}}, middle, named("Half"), {ReplaceItstr});
    construct_class* second = macro_named("Half");
    EXPECT_EQ(second->methods[0]->types, std::vector<unsigned short>{PARENT_SIDE});
    EXPECT_EQ(search_corresponding_ID({.construction = second}), 150u << 16 | 1);
    EXPECT_TRUE(kept_elsewhere.empty());

    remove_class_from_menus(second);
    bars.trash_menu->items = {{.construction = second}, {.construction = second}};
    define({{a}, {b}}, half, named("Half"), {ReplaceItstr});
    ASSERT_EQ(bars.trash_menu->items.size(), 1u);
    EXPECT_FALSE(bars.trash_menu->items[0].construction);
    EXPECT_EQ(search_corresponding_ID({.construction = macro_named("Half")}), 134u << 16 | 4);
}

TEST_F(MacroNaming, AddsAMethodAndKeepsWhatWasBuiltWithItsOwn) {
    define({{side}}, middle, named("Half", "old"));
    define({{a}, {b}}, half, named("Half", "old"), {AddItstr});
    construct_class* macro = macro_named("Half");
    ASSERT_EQ(macro->methods.size(), 2u);
    const object* built = apply(macro, {{make(classe_segment, {a, half})}}, 1);
    ASSERT_TRUE(built);
    macro->password_state = PASSWORD_GIVEN;

    // Three points would never be reached past two.
    object* c = point(0, 50);
    define({{a}, {b}, {c}}, make(classe_milieu, {half, c}), named("Half", "new"), {AddItstr});
    ASSERT_EQ(macro->methods.size(), 2u);
    EXPECT_EQ(macro->methods[1]->types.size(), 3u);
    EXPECT_EQ(built->macro_application->method, 0);
    EXPECT_EQ(macro->password_state, PASSWORD_NOT_ASKED);
}

TEST_F(MacroNaming, SavesTheMacroWhenAsked) {
    auto to_file = [](Form& form) {
        form.setDlgItemInt(MACRO_TO_FILE, 1);
        form.setDlgItemText(MACRO_HELP, "One\nTwo");
        push(form, ICON_ERASE);
        return named("Hälfte 100% \\123", " pass wörd")(form);
    };
    define({{a}, {b}}, half, to_file, {folder / "nowhere" / "half.mac"});
    EXPECT_EQ(told(), std::vector{filewritefailedstr});
    define({{side}}, middle, to_file, {AddItstr, folder / "half.mac"});  // its method stands first
    const construct_class saved = *build.Tclasse.back();
    supprime_construction(build.Tclasse.back().get());

    command(CMD_OPEN, {folder / "half.mac"});
    const construct_class* read = macro_named(saved.name);
    ASSERT_TRUE(read);
    EXPECT_EQ(read->methods.size(), 2u);
    EXPECT_EQ(read->icon, saved.icon);
    EXPECT_EQ(read->help_text, "One\r\nTwo");
    EXPECT_EQ(read->password, "pass wörd");
}

}  // namespace
}  // namespace tirva
