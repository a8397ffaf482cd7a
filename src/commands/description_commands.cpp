#include "commands/description_commands.h"

#include "base/strings.h"
#include "commands/dispatcher.h"
#include "editing/selection.h"
#include "editing/text_entry.h"
#include "figure/codes.h"
#include "figure/registry.h"
#include "figure/store.h"
#include "figure/tool_state.h"
#include "files/management.h"
#include "interaction/choice.h"
#include "platform/alerts.h"
#include "platform/commands.h"
#include "platform/figure_view.h"
#include "platform/system.h"
#include "rendering/fonts.h"
#include "texts/rtf.h"

namespace tirva {
namespace {

// Passwords.

std::shared_ptr<construct_class> first_macro_to_ask_for() {
    for (const object* obj = build.info->first; obj; obj = obj->next) {
        if (obj->final_number || !obj->macro_application) continue;
        const auto& macro = obj->macro_application->macro;
        if (macro && !macro->password.empty() && macro->password_state == PASSWORD_NOT_ASKED)
            return macro;
    }
    return nullptr;
}

// The menu.

enum { ID_FONT = 50001, ID_SIZE = 50004, ID_HIDDEN = 50010, ID_INTERMEDIATE, ID_COPY };
constexpr std::string_view font_names[] = {"Arial", "", "Times"};
constexpr int sizes[] = {10, 12, 15, 18, 22};

std::vector<popup_item> description_menu(const description_options& options) {
    popup_item font{.text = fontstr, .separator = true}, size{.text = sizestr};
    for (int id = ID_FONT; std::string_view name : font_names)
        font.submenu.push_back({.id = id++,
                                .text = name.empty() ? systemfontstr : std::string(name),
                                .checked = name == options.font});
    for (int id = ID_SIZE; int points : sizes)
        size.submenu.push_back(
            {.id = id++, .text = std::to_string(points), .checked = points == options.size});
    return {{ID_HIDDEN, options.hidden_objects ? hide_hidden_objectstr : show_hidden_objectstr},
            {ID_INTERMEDIATE,
             options.intermediate_objects ? hide_interm_objectstr : show_interm_objectstr},
            {.id = ID_COPY, .text = copytextualwindowstr, .separator = true},
            font,
            size};
}

void copy_description(const description_options& options) {
    rich_text all{.text = {},
                  .runs = {{.style = {.font = GetLocalFontIndex("Arial", 12), .size = 12}}}};
    for (const description_line& line : describe_figure(options).lines) {
        const auto [name, type] = prepare_textual_object(ind2ptr(line.index), options);
        all.text += name + '\t' + type + "\r\n";
    }
    sys->AddDataToPasteboard({{FLAVOUR_RTF, rich_text_to_rtf(all)}, {FLAVOUR_TEXT, all.text}});
}

}  // namespace

void select_described_object(const description_line& line) {
    if (!can_be_chosen(CMD_POINTER) || building() || build.drag_en_cours) return;
    object* obj = ind2ptr(line.index);
    if (tool.current_tool != TOOL_POINTER) choix_menu(BACK_TO_POINTER);
    change_active_text(nullptr);
    if (obj != ind2ptr(line.index)) return;  // an empty text went, and the lines have moved
    deselect_object();
    select_object(obj, PART_WHOLE, true);  // added to none: alone, it would press a button
}

void rightButtonMenuForTextWindow(description_options& options, TMPOINT where) {
    const int chosen = my_trackpopupmenu(description_menu(options), where);
    if (chosen == ID_COPY)
        copy_description(options);
    else if (chosen == ID_INTERMEDIATE)
        options.intermediate_objects =
            !options.intermediate_objects && ask_figure_password() && ask_macro_passwords();
    else if (chosen == ID_HIDDEN)
        options.hidden_objects = !options.hidden_objects;
    else if (chosen >= ID_SIZE)
        options.size = sizes[chosen - ID_SIZE];
    else if (chosen >= ID_FONT)
        options.font = font_names[chosen - ID_FONT];
}

bool ask_macro_passwords() {
    while (const auto macro = first_macro_to_ask_for())
        if (!ask_macro_password(*macro)) return false;
    return true;
}

}  // namespace tirva
