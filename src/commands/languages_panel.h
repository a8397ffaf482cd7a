// The panel that switches, adds and removes languages of the interface.
#pragma once

namespace tirva {

enum { LANGUAGE_LIST_ITEM = 3, ADD_LANGUAGE_ITEM, REMOVE_LANGUAGE_ITEM };

void openLanguageFileDialog();

}  // namespace tirva
