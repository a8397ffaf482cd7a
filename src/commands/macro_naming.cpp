#include "commands/macro_naming.h"

#include "base/lists.h"
#include "base/palette.h"
#include "base/strings.h"
#include "base/utf8.h"
#include "figure/construction.h"
#include "figure/macro_state.h"
#include "figure/registry.h"
#include "figure/state.h"
#include "files/record_words.h"
#include "files/save_as.h"
#include "interaction/choice.h"
#include "macros/definition.h"
#include "macros/usage.h"
#include "platform/alerts.h"
#include "platform/application.h"
#include "platform/passwords.h"
#include "platform/system.h"
#include "toolbox/menus.h"
#include "toolbox/state.h"
#include "toolbox/tool_icons.h"

#include <algorithm>
#include <utility>

namespace tirva {

namespace {

// Names.

// Without blanks at its ends.
std::string one_line(std::string text) {
    _remove_gremlins(text);
    text.erase(text.find_last_not_of(' ') + 1);
    return text.erase(0, text.find_first_not_of(' '));
}

std::string free_name() {
    std::string name = NewConsstr;
    for (int n = 1; macro_named(name); n++) name = NewConsstr + std::to_string(n);
    return name;
}

// Files know tools by their English names, and find their sections by words.
bool is_reserved(const std::string& name) {
    auto has_it = [&](const auto& tool) { return tool.name == name || tool.name_us == name; };
    auto is_in_it = [&](std::string_view word) { return name.find(word) != std::string::npos; };
    auto built_in = [&](const auto& tool) { return !is_a_macro(tool.get()) && has_it(*tool); };
    return name.empty() || name == trash_word || std::ranges::any_of(section_words, is_in_it) ||
           std::ranges::any_of(build.Tclasse, built_in) ||
           std::ranges::any_of(bars.Toperation, has_it) || name == item_HS_axe[0] ||
           name == item_HS_axe[1];
}

// What becomes of the macro that has this name so far.
macro_naming ask_about(const construct_class& former, const construct_method& method) {
    const bool replace_itemOn = !macro_is_used_in_a_windows(&former);
    const bool add_to_itemOn = check_if_can_be_added(former, method);
    const int chosen = sys->askButton(
        macro_add_caption, macroaddstr,
        {{ReplaceItstr, replace_itemOn}, {AddItstr, add_to_itemOn}, {cancelstr, true}});
    return chosen == 0   ? macro_naming::replaces
           : chosen == 1 ? macro_naming::named
                         : macro_naming::cancelled;
}

// The dialog. The macro is nobody's yet: it takes all changes at once.
struct Naming {
    construct_class* macro = nullptr;
    macro_naming outcome = macro_naming::cancelled;
    bool save_to_file = false;

    bool MacroNameProc(DialogItems& items, unsigned message, std::intptr_t wparam);

private:
    void open(DialogItems& items);
    bool command(DialogItems& items, std::intptr_t item);
    bool accept(DialogItems& items);
    void take_after(DialogItems& items, const construct_class& other);
    void show_icon(DialogItems& items) const;
    void IconEditProc(DialogItems& items, int editor, int cell, bool pressed);
    void unfold(DialogItems& items, int part);

    std::vector<const tool_icon*> samples;  // as the list has them
    int unfolded = 0;                       // ICON_LIST, ICON_PALETTE or none
    tool_icon save_macro_icon16_32{};       // from before the list was opened
    unsigned char coulset = 0;              // what the present stroke paints
};

void show_pen(DialogItems& items) {
    items.setIcon(ICON_PEN, {.icon = &icon_named("pinsel"),
                             .size = 24,
                             .tint = INDHEXCOLORTOTMCOLOR(macros.current_pen_color)});
}

void Naming::open(DialogItems& items) {
    auto offer = [&](const auto& tool) {
        if (tool.icon == tool_icon{}) return;
        samples.push_back(&tool.icon);
        items.addIcon(ICON_LIST, {.icon = &tool.icon, .size = 16}, tool.name);
    };
    for (const auto& tool : build.Tclasse) {
        if (tool.get() != &classe_point_polyreg && tool.get() != &classe_ptint) offer(*tool);
        if (is_a_macro(tool.get())) items.addString(MACRO_NAME, tool->name);
    }
    std::ranges::for_each(bars.Toperation, offer);
    items.addString(MACRO_NAME, free_name());
    items.setDlgItemInt(MACRO_NAME, int(std::ranges::count_if(build.Tclasse, [](const auto& tool) {
                            return is_a_macro(tool.get());
                        })));
    items.focusItem(MACRO_NAME);

    items.setIcon(ICON_ERASE, {.icon = &icon_named("erase"), .size = 24});
    items.setIcon(ICON_DOUBLE, {.icon = &icon_named("duplic"), .size = 24});
    items.setIcon(ICON_SAMPLES, {.icon = &icon_named("idea"), .size = 24});
    items.setDlgItemInt(ICON_PALETTE, macros.current_pen_color);
    show_pen(items);
    macro->icon = default_macro_icon();
    show_icon(items);
    unfold(items, 0);
}

void Naming::show_icon(DialogItems& items) const {
    for (int item : {ICON_EDITOR_16, ICON_SHOWN_16})
        items.setIcon(item, {.icon = &macro->icon, .size = 16});
    for (int item : {ICON_EDITOR_32, ICON_SHOWN_32})
        items.setIcon(item, {.icon = &macro->icon, .size = 32});
}

// One at a time; asked for again it folds.
void Naming::unfold(DialogItems& items, int part) {
    unfolded = part == unfolded ? 0 : part;
    save_macro_icon16_32 = macro->icon;
    for (int folded : {ICON_LIST, ICON_PALETTE}) items.tirvaShowWindow(folded, false);
    if (unfolded) items.tirvaShowWindow(unfolded, true);  // beside the other it might not fit
    items.setDlgItemInt(ICON_LIST, -1);
}

// A stroke that begins on the pen's colour erases.
void Naming::IconEditProc(DialogItems& items, int editor, int cell, bool pressed) {
    unsigned char& pixel =
        macro->icon.at(std::size_t(editor == ICON_EDITOR_16 ? cell : 256 + cell));
    if (pressed) coulset = pixel == macros.current_pen_color ? 0 : macros.current_pen_color;
    if (std::exchange(pixel, coulset) != coulset) show_icon(items);
}

void Naming::take_after(DialogItems& items, const construct_class& other) {
    macro->icon = other.icon;
    items.setDlgItemText(MACRO_RESULT_NAME, other.short_name);
    items.setDlgItemText(MACRO_HELP, other.help_text == NoHelpMacrostr ? "" : other.help_text);
    items.setDlgItemText(MACRO_PASSWORD, other.password);
}

bool Naming::accept(DialogItems& items) {
    macro->name = one_line(items.getDlgItemText(MACRO_NAME));
    if (const construct_class* former = macro_named(macro->name))
        outcome = ask_about(*former, *macro->methods[0]);
    else if (is_reserved(macro->name))
        ShowMessage(MemeClasseNamestr);
    else
        outcome = macro_naming::named;
    if (outcome == macro_naming::cancelled) {
        items.focusItem(MACRO_NAME);
        return false;
    }
    macro->short_name = one_line(items.getDlgItemText(MACRO_RESULT_NAME));
    macro->help_text = items.getDlgItemText(MACRO_HELP);
    macro->password = as_password(items.getDlgItemText(MACRO_PASSWORD));
    save_to_file = items.getDlgItemInt(MACRO_TO_FILE);
    return true;
}

bool Naming::command(DialogItems& items, std::intptr_t item) {
    switch (item) {
        case IDOK:
            return accept(items);
        case MACRO_NAME:
            if (const construct_class* other = macro_named(items.getDlgItemText(MACRO_NAME)))
                take_after(items, *other);
            break;
        case ICON_ERASE:
            macro->icon = {};
            break;
        case ICON_DOUBLE:
            double_small_icon(macro->icon);
            break;
        case ICON_SAMPLES:
            unfold(items, ICON_LIST);
            break;
        case ICON_LIST:
            if (const auto chosen = std::size_t(items.getDlgItemInt(ICON_LIST));
                chosen < samples.size())
                macro->icon = *samples[chosen];
            break;
        case ICON_LIST_ESCAPED:
            macro->icon = save_macro_icon16_32;
            [[fallthrough]];
        case ICON_LIST_DONE:
            unfold(items, 0);
            break;
        case ICON_PEN:
            unfold(items, ICON_PALETTE);
            break;
        case ICON_PALETTE:
            macros.current_pen_color =
                static_cast<unsigned char>(items.getDlgItemInt(ICON_PALETTE));
            show_pen(items);
            break;
        default:
            return true;
    }
    show_icon(items);
    return true;
}

bool Naming::MacroNameProc(DialogItems& items, unsigned message, std::intptr_t wparam) {
    if (message == WM_INITDIALOG) open(items);
    if (message == WM_LBUTTONDOWN || message == WM_MOUSEMOVE)
        IconEditProc(items, int(wparam & 0xFFFF), int(wparam >> 16), message == WM_LBUTTONDOWN);
    return message != WM_COMMAND || command(items, wparam);
}

}  // namespace

void run_macro_definition() {
    Naming naming;
    auto give_name_to_macro = [&](construct_class& macro) {
        naming.macro = &macro;
        const int ended_by =
            app->runDialog(GIVE_MACRO_NAME, std::bind_front(&Naming::MacroNameProc, &naming));
        return ended_by == IDOK ? naming.outcome : macro_naming::cancelled;
    };
    construct_class* macro = define_macro(give_name_to_macro);
    if (!macro) return choix_menu(place_of_macro_tool(MACRO_INITIAL));
    select_menu(search_corresponding_ID({.construction = macro}));  // its button shows it
    choix_menu(BACK_TO_POINTER);
    if (naming.save_to_file) SaveAs(nullptr, SAVE_MODE_MACRO, macro);
}

}  // namespace tirva
