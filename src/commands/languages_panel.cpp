#include "commands/languages_panel.h"

#include "base/lists.h"
#include "base/strings.h"
#include "interaction/choice.h"
#include "platform/application.h"
#include "platform/languages.h"
#include "platform/messages.h"
#include "platform/system.h"

namespace tirva {

namespace {

void list_languages(DialogItems& items, const std::string& selected) {
    items.emptyList(LANGUAGE_LIST_ITEM);
    int row = 0;
    for (const std::string& name : availableLanguages()) {
        items.addIcon(LANGUAGE_LIST_ITEM, {.file = flag_file(name)}, name);
        if (name == selected) items.setDlgItemInt(LANGUAGE_LIST_ITEM, row);
        ++row;
    }
}

void plusButtonAction(DialogItems& items) {
    const auto chosen = sys->askFile(
        {.title = language_openbox_title_str, .kinds = {{language_file_name_str, {"xtl"}}}});
    if (const std::string name = chosen ? addLanguage(chosen->path) : ""; !name.empty())
        list_languages(items, name);
}

void minusButtonAction(DialogItems& items) {
    if (!removeLanguage(items.getDlgItemText(LANGUAGE_LIST_ITEM))) return;
    list_languages(items, lang.name);
    items.focusItem(LANGUAGE_LIST_ITEM);  // the button is greyed now
}

}  // namespace

// The language is loaded once the panel is closed: a question follows it.
void openLanguageFileDialog() {
    choix_menu(BACK_TO_POINTER);
    std::string selected;
    const auto proc = [&](DialogItems& items, unsigned message, std::intptr_t item) {
        if (message == WM_INITDIALOG) list_languages(items, lang.name);
        if (message == WM_COMMAND && item == ADD_LANGUAGE_ITEM) plusButtonAction(items);
        if (message == WM_COMMAND && item == REMOVE_LANGUAGE_ITEM) minusButtonAction(items);
        selected = items.getDlgItemText(LANGUAGE_LIST_ITEM);
        items.enableWindow(REMOVE_LANGUAGE_ITEM, can_be_removed(selected));
        return true;
    };
    if (app->runDialog(LANGUAGES_DIALOG, proc) == IDOK && contains(availableLanguages(), selected))
        loadLanguageFile(selected);
}

}  // namespace tirva
