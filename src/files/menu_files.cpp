#include "files/menu_files.h"

#include "figure/construction.h"
#include "figure/file_codes.h"
#include "figure/reading.h"
#include "figure/registry.h"
#include "figure/state.h"
#include "files/figure_files.h"
#include "files/macro_files.h"
#include "files/recognition.h"
#include "files/record_words.h"
#include "platform/application.h"
#include "platform/passwords.h"
#include "texts/locale.h"
#include "toolbox/menus.h"
#include "toolbox/state.h"

#include <algorithm>
#include <set>
#include <string>

namespace tirva {

namespace {

constexpr std::string_view keyword = "Menu bar description:", old_keyword = "Toolbar description:";

const std::string& name_in_files(const menu_item& item) {
    static const std::string none;
    return item.construction ? item.construction->name_us
           : item.operation  ? item.operation->name_us
                             : none;
}

void items_to_text(const menu& menu, std::string& out) {
    for (std::size_t i = 1; i < menu.items.size(); i++) {
        out.append(i == 1 ? menu.gap != 0 : menu.items[i].separator, ' ');
        out += name_in_files(menu.items[i]);
        addendline(out);
    }
    addendline(out);
}

// Springs have a class of the same name as the tool that places them: the tool is meant.
menu_item tool_named(const std::string& name) {
    if (name.empty()) return {};
    if (construct_class* macro = renamed_macro(name)) return {.construction = macro};
    for (operation& operation : bars.Toperation)
        if (operation.name_us == name) return {.operation = &operation};
    for (const auto& construction : build.Tclasse)
        if (construction->name_us == name) return {.construction = construction.get()};
    return {};
}

bool begins_with_a_tool(text_cursor in) {
    in.skip(" ");
    menu_item first = tool_named(string_fromXwithPI2Local_system_wo_PI(in.line()));
    return first.construction || first.operation;
}

// Reads menus up to the first name that no tool has, or as many as a bar could ever show. True when
// the trash was among them.
bool read_menus(text_cursor& in) {
    constexpr short MOST_MENUS = 500;
    bool trash = false;
    for (short id = FIRST_TOOL_MENU; !in.done() && id < FIRST_TOOL_MENU + MOST_MENUS;
         id++, in.skip("\r\n")) {
        while (!in.done() && in.peek() != '\r' && in.peek() != '\n') {
            std::size_t start = in.at;
            in.skip(" ");
            auto separator = static_cast<unsigned char>(std::min<std::size_t>(in.at - start, 5));
            std::string name = string_fromXwithPI2Local_system_wo_PI(in.line());
            in.supprendline();
            menu_item item = tool_named(name);
            item.separator = separator;
            if (item.operation == &bars.Toperation[0])
                continue;  // the pointer stands there already
            if (item.construction || item.operation) {
                if (trash)
                    bars.trash_menu->items.push_back(item);
                else
                    add_to_menu(id, item);
            } else if (!trash && name == trash_word) {
                trash = true;
                bars.trash_menu = new_trash_menu();
            } else {
                return trash;
            }
        }
    }
    return trash;
}

// Whatever no menu offers lies in the trash.
void fill_trash() {
    std::set<std::string> offered;
    for (const auto& menu : bars.tools_menus)
        for (const menu_item& item : menu->items) offered.insert(name_in_files(item));
    bars.trash_menu = new_trash_menu();
    auto add = [&](const menu_item& item) {
        if (!offered.contains(name_in_files(item))) bars.trash_menu->items.push_back(item);
    };
    for (const auto& construction : build.Tclasse)
        if (construction.get() != &classe_point_polyreg && construction.get() != &classe_ptint)
            add({.construction = construction.get()});
    for (operation& operation : bars.Toperation) add({.operation = &operation});
}

}  // namespace

std::string mise_a_plat_menu(bool with_macros) {
    std::string out;
    write_header_file(out, FILE_MENUS, 2);
    std::size_t header = out.size();
    if (with_macros) put_macro_at_top(true, false, out);
    if (out.size() != header) add_sep_macro_descript(keyword, out);
    menu_to_text(out);
    return out;
}

void menu_to_text(std::string& out) {
    if (!bars.menu_password.empty()) {
        write_password(" " + bars.menu_password, out);
        addendline(out);
    }
    for (const auto& menu : bars.tools_menus)
        items_to_text(*menu, out);  // the trash holds all others
}

bool read_menu_fromStr(std::string_view text, bool with_menus) {
    identificateur_fichier();
    text_cursor in{text};
    if (in.begins("Used macro")) {
        in.supprendline();
        bool old = reading.file_OS == OS_MAC && reading.file_version == VERSION_OLD_TEXT &&
                   reading.file_version_nb > 1;
        if (!read_used_macros(in, old ? old_keyword : keyword, !with_menus)) return false;
        in.supprendline();
        in.skip("\r\n");
    }
    if (!with_menus) return true;
    std::string password;
    if (in.take("Password:")) {
        password = as_password(in.line());
        in.skip("\r\n");
    }
    if (!begins_with_a_tool(in)) return false;
    dispos_tools_menus();
    add_to_menu(FIRST_TOOL_MENU, {.operation = &bars.Toperation[0]});
    bars.menu_password = password;
    if (!read_menus(in)) fill_trash();
    app->toolsChanged();
    return true;
}

}  // namespace tirva
