// What each dialog shows. What it does is a procedure of the kernel, beside its subject.
#include "panels/dialog.h"

#include "base/strings.h"
#include "platform/passwords.h"
#include "toolbox/color_chooser.h"
#include "commands/languages_panel.h"

namespace tirva {

// clang-format off
std::vector<dialog_layout> dialog_table() {
    return {
        // Passwords.
        {PASSWORD_DIALOG, &password_caption, {{label(passworddlg_str)}, {secret_field(PASSWORD_ITEM)}}, {ok(), cancel()}},

        // Colours and attributes.
        {COLOR_DIALOG, &dialogcolorstr,
         {{part(0, {{honeycomb(HONEYCOMB_ITEM, true)}}), any_color(ANY_COLOR_ITEM, COLOR_CODE_ITEM)}},
         {ok(), cancel()}},

        // Languages.
        {LANGUAGES_DIALOG, &language_file_name_str,
         {{list(LANGUAGE_LIST_ITEM)}, {button(ADD_LANGUAGE_ITEM, add_language_str), button(REMOVE_LANGUAGE_ITEM, remove_language_str), gap()}},
         {ok(), cancel(IDCANCEL, closestr)}},

        // Texts.

        // Preferences and printing.

        // Macros, replay and sessions.

        // The tool bar.
    };
}
// clang-format on

}  // namespace tirva
