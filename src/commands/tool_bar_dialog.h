// The mode in which the user arranges the tools, and its dialog. Meanwhile the bar moves tools
// instead of choosing them, and no key, tool or command acts.
#pragma once

namespace tirva {

enum { SAVE_TOOLS_ITEM = 21, RESET_TOOLS_ITEM = 30 };
enum { TOOLS_PASSWORD_OK = 100, TOOLS_PASSWORD_CANCEL };

void enterReorganizeIcons();  // asks for the password, if there is one
void cancel_arranging();      // before anything else changes the tools or a page goes

}  // namespace tirva
