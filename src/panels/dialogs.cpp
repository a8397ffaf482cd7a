// What each dialog shows. What it does is a procedure of the kernel, beside its subject.
#include "panels/dialog.h"

#include "base/strings.h"
#include "commands/languages_panel.h"
#include "commands/tool_bar_dialog.h"
#include "interaction/attribute_palette.h"
#include "platform/passwords.h"
#include "toolbox/color_chooser.h"
#include "commands/languages_panel.h"
#include "interaction/font_panel.h"
#include "toolbox/palettes.h"
#include "toolbox/state.h"

namespace tirva {

namespace {

// The procedure shows the rows that the tool in hand applies.
form_rows attribute_rows() {
    form_rows rows{{label(PALETTE_COLOR_NAME_ITEM)},
                   {gap(), honeycomb(HONEYCOMB_ITEM), gap()},
                   {gap(), button(ANY_COLOR_ITEM, other_color_str), gap()}};
    for (const auto& m : bars.settings_menus) {
        if (has_colors(*m)) continue;
        form_row& row = rows.emplace_back(form_row{label(settings_name(*m))});
        for (int item = 1; item < int(m->items.size()); ++item)
            row.push_back(icon_button(m->id << 16 | item, settings_name(*m), true));
    }
    return rows;
}

}  // namespace

// clang-format off
namespace {

form_rows font_rows(bool scripts) {
    form_row faces{part(0, {{check(FONT_BOLD, boldstr)}, {check(FONT_ITALIC, italicstr)}}),
                   part(0, {{check(FONT_UNDERLINE, underlinestr)}, {check(FONT_STRIKE, strikeoutstr)}})};
    if (scripts) faces.push_back(part(0, {{check(FONT_SUBSCRIPT, indicestr)}, {check(FONT_SUPERSCRIPT, exposantstr)}}));
    return {{label(fontstr), drop_down(FONT_FAMILY)}, {label(sizestr), field_with_list(FONT_SIZE)}, {group(facestr, {faces})}};
}

}  // namespace

std::vector<dialog_layout> dialog_table() {
    return {
        // Passwords.
        {PASSWORD_DIALOG, &password_caption, {{label(passworddlg_str)}, {secret_field(PASSWORD_ITEM)}}, {ok(), cancel()}},
        {TOOLS_PASSWORD_DIALOG, &menuconfiguration_caption,
         {{label(menuconfig_str)}, {label(passwordentry_str), secret_field(PASSWORD_ITEM)}},
         {ok(TOOLS_PASSWORD_OK), cancel(TOOLS_PASSWORD_CANCEL)}},

        // Colours and attributes.
        {COLOR_DIALOG, &dialogcolorstr,
         {{part(0, {{honeycomb(HONEYCOMB_ITEM, true)}}), any_color(ANY_COLOR_ITEM, COLOR_CODE_ITEM)}},
         {ok(), cancel()}},
        {ATTRIBUTE_PALETTE, &attributes_caption, attribute_rows(), {}, ASIDE},

        // Languages.
        {LANGUAGES_DIALOG, &language_file_name_str,
         {{list(LANGUAGE_LIST_ITEM)}, {button(ADD_LANGUAGE_ITEM, add_language_str), button(REMOVE_LANGUAGE_ITEM, remove_language_str), gap()}},
         {ok(), cancel(IDCANCEL, closestr)}},

        // Texts.
        {FONT_DIALOG, &fontstr, font_rows(true), {}, ASIDE},
        {FONT_CHOICE_DIALOG, &fontstr, font_rows(false), {ok(), cancel()}},

        // Preferences and printing.

        // Macros, replay and sessions.

        // The tool bar.
        {TOOLS_DIALOG, &menuconfiguration_caption,
         {{note(arrange_tools_help)},
          {label(passwordentry_str), secret_field(PASSWORD_ITEM)},
          {check(SAVE_TOOLS_ITEM, savetofilestr)}},
         {action(RESET_TOOLS_ITEM, reset_str), ok(), cancel()}, ASIDE},
    };
}
// clang-format on

}  // namespace tirva
