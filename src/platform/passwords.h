// Passwords of figures, macros and the tool bar.
#pragma once
#include "platform/dialog_items.h"

#include <string_view>

namespace tirva {

enum { PASSWORD_ITEM = 1103 };

// What is pasted may bring line breaks along; a password has one line of a file.
std::string without_control_characters(std::string pasted);

// As files can hold it: in one line, without leading blanks, 23 characters at most.
std::string as_password(std::string_view pasted);

// The panel stays until the user types this password (true) or gives up.
bool ask_password(const std::string& password, dialog_id panel = PASSWORD_DIALOG,
                  int ok_item = IDOK);

}  // namespace tirva
