#include "files/save_as.h"

#include "base/files.h"
#include "base/interface_text.h"
#include "base/strings.h"
#include "editing/redraw.h"
#include "figure/construction.h"
#include "figure/file_codes.h"
#include "figure/registry.h"
#include "figure/store.h"
#include "files/state.h"
#include "files/web_page.h"
#include "interaction/choice.h"
#include "interaction/kept_typing.h"
#include "platform/alerts.h"
#include "platform/application.h"
#include "platform/figure_view.h"
#include "platform/passwords.h"
#include "platform/system.h"

#include <filesystem>

namespace tirva {

namespace {

// The kinds.

struct save_kind {
    save_mode offered_by;
    const std::string& words;
    const char* extension;
    int format;  // SAVE_
    save_mode written_as = offered_by;
};

// clang-format off
const save_kind save_kinds[] = {
    {SAVE_MODE_FIGURE, figure_file_name_str,    "fig",  SAVE_FIGURE},
    {SAVE_MODE_FIGURE, figure_file_name_str,    "fig",  SAVE_OLD_TEXT},
    {SAVE_MODE_FIGURE, situation_file_name_str, "env",  SAVE_SITUATION},
    {SAVE_MODE_EXPORT, html_file_name_str,      "html", SAVE_FIGURE, SAVE_MODE_HTML},
    {SAVE_MODE_EXPORT, png_file_name_str,       "png",  SAVE_FIGURE, SAVE_MODE_PNG},
    {SAVE_MODE_EXPORT, TI83_file_name_str,      "8xv",  SAVE_TI83},
    {SAVE_MODE_EXPORT, TI89_file_name_str,      "89a",  SAVE_TI89},
    {SAVE_MODE_EXPORT, TI92_file_name_str,      "92a",  SAVE_TI92},
    {SAVE_MODE_EXPORT, TI92P_file_name_str,     "9xa",  SAVE_TI92_PLUS},
    {SAVE_MODE_EXPORT, V200_file_name_str,      "v2a",  SAVE_V200},
    {SAVE_MODE_MACRO,  macro_file_name_str,     "mac",  SAVE_FIGURE},
    {SAVE_MODE_MACRO,  macro_file_name_str,     "mac",  SAVE_OLD_TEXT},
    {SAVE_MODE_MENUS,  menu_file_name_str,      "men",  SAVE_FIGURE},
};
// clang-format on
enum { FIGURE_KIND, PREVIOUS_KIND, SITUATION_KIND };  // the first rows, as Save As lists them

const save_kind& own_kind(const tirva_win_info& figure) {
    return save_kinds[figure.file_format == SAVE_SITUATION ? SITUATION_KIND : FIGURE_KIND];
}

// The figure goes on under the name of such a file; any other is a copy for somebody else.
bool becomes_its_file(const save_kind& kind) {
    return kind.written_as == SAVE_MODE_FIGURE && kind.format != SAVE_OLD_TEXT;
}

// The options of a figure.

enum {
    PASSWORD_LABEL = 1190,
    PROTECT_ITEM = 1207,
    ANIMATE_ITEM = 1214,
    IMAGES_ITEM = 1222,
    PREVIOUS_EDITION_ITEM = 2042,
    PLAIN_RTF_ITEM = 2045
};

struct save_options {
    std::string password;
    bool animate_on_open, images_beside;

    explicit save_options(const tirva_win_info& figure)
        : password(figure.password),
          animate_on_open(figure.animate_on_open),
          images_beside(figure.images_beside) {}
    void exchange_with(tirva_win_info& figure) {
        std::swap(password, figure.password);
        std::swap(animate_on_open, figure.animate_on_open);
        std::swap(images_beside, figure.images_beside);
    }
};

bool current_figure_has_macro() {
    for (const object* obj = build.info->first; obj; obj = obj->next)
        if (obj->macro_application && is_a_macro(obj->macro_application->macro.get())) return true;
    return false;
}

// Steps that somebody else has sealed stay so.
bool can_change_protection() {
    const tirva_win_info& figure = *build.info;
    return current_figure_has_macro() && (figure.password != full_protectsstr ||
                                          !figure.password_came_along || figure.password_given);
}

void show_options(DialogItems& items, const save_options& options) {
    const bool macro = current_figure_has_macro(), spring = current_figure_has_spring();
    items.enableWindow(PROTECT_ITEM, can_change_protection());
    items.setDlgItemInt(PROTECT_ITEM, macro && !options.password.empty());
    if (macro && options.password != full_protectsstr)
        items.setDlgItemText(PASSWORD_ITEM, options.password);
    items.enableWindow(ANIMATE_ITEM, spring);
    items.setDlgItemInt(ANIMATE_ITEM, spring && options.animate_on_open);
    items.enableWindow(IMAGES_ITEM, current_figure_has_bitmap());
    items.setDlgItemInt(PLAIN_RTF_ITEM, true);  // texts are written in no other form
    items.enableWindow(PLAIN_RTF_ITEM, false);
}

void take_options(const DialogItems& items, save_options& options) {
    if (can_change_protection()) {
        const std::string typed = without_control_characters(items.getDlgItemText(PASSWORD_ITEM));
        options.password = typed.empty() ? full_protectsstr : typed;
        if (!items.getDlgItemInt(PROTECT_ITEM)) options.password.clear();
    }
    options.animate_on_open = items.getDlgItemInt(ANIMATE_ITEM);
    options.images_beside = items.getDlgItemInt(IMAGES_ITEM);
}

bool SaveAs_WithOptions_HookProc(DialogItems& items, unsigned message, std::intptr_t item,
                                 save_options& options) {
    if (message == WM_INITDIALOG) show_options(items, options);
    if (message == WM_NOTIFY) take_options(items, options);
    // The box and the kind are one choice, shown twice.
    if (item == PREVIOUS_EDITION_ITEM)
        items.setDlgItemInt(FILE_KINDS_ITEM, items.getDlgItemInt(PREVIOUS_EDITION_ITEM)
                                                 ? PREVIOUS_KIND
                                                 : FIGURE_KIND);
    items.setDlgItemInt(PREVIOUS_EDITION_ITEM,
                        items.getDlgItemInt(FILE_KINDS_ITEM) == PREVIOUS_KIND);
    items.enableWindow(PASSWORD_ITEM, items.getDlgItemInt(PROTECT_ITEM) && can_change_protection());
    items.enableWindow(PASSWORD_LABEL, can_change_protection());
    return true;
}

void offer_options(file_question& question, save_options& options) {
    question.options = {{PROTECT_ITEM, &macro_access_limit_str},
                        {PASSWORD_ITEM, &figure_passw_str, PASSWORD_LABEL},
                        {ANIMATE_ITEM, &auto_animate_figure_str},
                        {IMAGES_ITEM, &separate_bitmap_str},
                        {PREVIOUS_EDITION_ITEM, &previous_format_str},
                        {PLAIN_RTF_ITEM, &pc_compatible_str}};
    question.hook = [&options](DialogItems& items, unsigned message, std::intptr_t item) {
        return SaveAs_WithOptions_HookProc(items, message, item, options);
    };
}

// The question.

std::string title_of(save_mode mode) {
    if (mode != SAVE_MODE_EXPORT) return file_savebox_title_str;
    std::string title = removeAmpersands(export_command);
    return title.substr(0, std::min(title.find("…"), title.find("...")));
}

std::string proposed_name(std::string_view name, bool has_extension) {
    name = file_name(name);
    if (const auto extension = extension_of(name); has_extension && !extension.empty())
        name.remove_suffix(extension.size() + 1);
    return name.empty() ? "Default" : std::string(name);
}

bool may_replace_beside(const std::string& page) {
    std::string names;
    std::error_code unknown;
    for (const char* extension : {".fig", ".png"})
        if (const std::string path = beside_page(page, extension);
            std::filesystem::exists(path, unknown))
            (names += '\n') += file_name(path);
    return names.empty() ||
           CautionAlert(ALERT_OK_NO, replace_beside_page_str + "\n" + names) == ANSWER_OK;
}

// None when the user gives up. A file that another tab shows is no place to write to: that tab
// would lose its figure, or replace this one.
std::optional<chosen_file> ask_where(file_question& question, const TMFigureView* view) {
    while (auto chosen = sys->askFile(question)) {
        const std::string& path = chosen->path;
        const bool taken =
            app->get_already_opened_window(path, view) ||
            (is_web_page(path) && app->get_already_opened_window(beside_page(path, ".fig"), view));
        if (!taken) return chosen;
        ShowMessage(replaceParam(open_in_another_tab_str, {file_name(path)}));
        question.kind = chosen->kind;
        question.name = file_name(path);
        question.folder = path.substr(0, path.size() - question.name.size());
    }
    return {};
}

// A password that came with the figure is given before a file goes without it.
bool may_have_password(const save_kind& kind, const std::string& password) {
    const tirva_win_info& figure = *build.info;
    const bool keeps = kind.format != SAVE_OLD_TEXT && password == figure.password;
    if (keeps || !figure.password_came_along || !current_figure_has_macro()) return true;
    if (!can_change_protection()) ShowMessage(unprotected_format_str);
    return ask_figure_password();
}

// The writing.

bool is_as_left(const tirva_win_info& figure) {
    const file_stamp now = stamp_of(figure.path);
    return now == file_stamp() || now == figure.on_disk;
}

// Saving gives images the names that suit the folder. They keep them only with the figure's file.
using image_names = std::vector<std::pair<bitmap_info*, std::string>>;
image_names names_of_images(const tirva_win_info* figure) {
    image_names names;
    if (figure && figure->background_image)
        names.emplace_back(figure->background_image.get(), figure->background_image->name);
    for (const object* obj = figure ? figure->first : nullptr; obj; obj = obj->next)
        if (obj->image) names.emplace_back(obj->image.get(), obj->image->name);
    return names;
}

bool write(TMFigureView* view, const save_kind& kind, const construct_class* macro,
           const std::string& path) {
    const kept_entry entry;
    // What was made for a construction under way is no part of the figure.
    if (view && view == windows.FrontHwnd) {
        choix_menu(0);
        settle_ends_and_frames();
    }
    files.file_format = kind.format;
    tirva_win_info* figure = view ? view->info() : nullptr;
    const image_names before = names_of_images(figure);
    const bool known = figure && is_as_left(*figure);
    const bool saved = SaveToFile(view, kind.written_as, macro, path);
    if (saved && known)
        figure->on_disk = stamp_of(figure->path);  // a page's figure may be this one
    if (saved) files.last_path = path;
    if (!saved || !becomes_its_file(kind)) {
        for (const auto& [image, name] : before) image->name = name;
        return saved;
    }
    figure->path = path;
    figure->name = file_name(path);
    figure->file_format = kind.format;
    figure->has_file = true;
    figure->on_disk = stamp_of(path);
    app->modifiedChanged(figure);  // the title has the new name
    return true;
}

}  // namespace

bool SaveAs(TMFigureView* view, save_mode mode, const construct_class* macro) {
    const bool of_figure = mode == SAVE_MODE_FIGURE || mode == SAVE_MODE_EXPORT;
    tirva_win_info* figure = view && of_figure ? view->info() : nullptr;
    if (of_figure ? !figure : mode == SAVE_MODE_MACRO && !macro) return false;
    file_question question{.save = true,
                           .title = title_of(mode),
                           .folder = last_folder(),
                           .name = proposed_name(figure  ? figure->name
                                                 : macro ? macro->name
                                                         : menubarstr,
                                                 figure)};
    std::vector<const save_kind*> offered;
    for (const save_kind& kind : save_kinds) {
        if (kind.offered_by != mode) continue;
        if (figure && &kind == &own_kind(*figure)) question.kind = int(offered.size());
        offered.push_back(&kind);
        question.kinds.push_back(
            {kind.words + (kind.format == SAVE_OLD_TEXT ? " (Tirva Zev)" : ""), {kind.extension}});
    }
    // Or "a.b" would seem to have one.
    question.name += "." + question.kinds[std::size_t(question.kind)].extensions[0];
    std::optional<save_options> options;
    if (mode == SAVE_MODE_FIGURE) offer_options(question, options.emplace(*figure));

    const auto chosen = ask_where(question, view);
    if (!chosen) return false;
    const save_kind& kind = *offered[std::size_t(chosen->kind)];
    if (kind.written_as == SAVE_MODE_HTML && !may_replace_beside(chosen->path)) return false;
    if (options && !may_have_password(kind, options->password)) return false;
    if (options) options->exchange_with(*figure);
    const bool saved = write(view, kind, macro, chosen->path);
    if (options && !(saved && becomes_its_file(kind))) options->exchange_with(*figure);
    return saved;
}

bool has_own_file(const tirva_win_info& figure) {
    return figure.has_file && figure.file_format == own_kind(figure).format;
}

bool save_figure(TMFigureView* view) {
    const tirva_win_info& figure = *view->info();
    const std::string path = figure.path;
    if (!is_as_left(figure) &&
        CautionAlert(ALERT_OK_NO, replaceParam(changed_meanwhile_str, {file_name(path)})) !=
            ANSWER_OK)
        return false;
    return write(view, own_kind(figure), nullptr, path);
}

bool save_figure_to(TMFigureView* view, const std::string& path) {
    for (const save_kind& kind : save_kinds)
        if (kind.extension == extension_of(path) &&
            (kind.offered_by == SAVE_MODE_FIGURE || kind.offered_by == SAVE_MODE_EXPORT))
            return write(view, kind, nullptr, path);
    return write(view, save_kinds[FIGURE_KIND], nullptr, path);
}

}  // namespace tirva
