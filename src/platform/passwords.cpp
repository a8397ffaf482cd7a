#include "platform/passwords.h"

#include "platform/application.h"
#include "platform/messages.h"
#include "platform/system.h"

namespace tirva {

std::string without_control_characters(std::string pasted) {
    std::erase_if(pasted, [](char c) { return static_cast<unsigned char>(c) < ' ' || c == 127; });
    return pasted;
}

std::string as_password(std::string_view pasted) {
    constexpr int most = 23;
    const std::string line = without_control_characters(std::string(pasted));
    std::string_view typed = line;
    typed.remove_prefix(std::min(typed.size(), typed.find_first_not_of(" \t")));
    std::size_t end = 0;
    for (int begun = 0; end < typed.size(); ++end)
        if ((typed[end] & 0xC0) != 0x80 && ++begun > most) break;
    return std::string(typed.substr(0, end));
}

bool ask_password(const std::string& password, dialog_id panel, int ok_item) {
    auto is_right = [&](const std::string& typed) {
        return as_password(typed) == as_password(password);
    };
    if (const auto answer = sys->queuedAnswer()) return is_right(*answer);
    auto proc = [&](DialogItems& items, unsigned message, std::intptr_t item) {
        if (message != WM_COMMAND || item != ok_item) return true;
        if (is_right(items.getDlgItemText(PASSWORD_ITEM))) return true;
        items.setDlgItemText(PASSWORD_ITEM, "");
        items.focusItem(PASSWORD_ITEM);
        return false;
    };
    return app->runDialog(panel, proc) == ok_item;
}

}  // namespace tirva
