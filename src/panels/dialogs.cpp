// What each dialog shows. What it does is a procedure of the kernel, beside its subject.
#include "panels/dialog.h"

#include "base/strings.h"
#include "platform/passwords.h"
#include "toolbox/color_chooser.h"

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

        // Saving and languages.

        // Texts.

        // Preferences and printing.

        // Macros, replay and sessions.

        // The tool bar.
    };
}
// clang-format on

}  // namespace tirva
