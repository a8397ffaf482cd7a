#include "files/management.h"

#include "base/files.h"
#include "base/strings.h"
#include "base/utf8.h"
#include "editing/applications.h"
#include "figure/codes.h"
#include "figure/construction.h"
#include "figure/device.h"
#include "figure/file_codes.h"
#include "figure/object.h"
#include "figure/object_type.h"
#include "figure/store.h"
#include "files/exchange/exchange.h"
#include "files/figure_files.h"
#include "files/macro_files.h"
#include "files/menu_files.h"
#include "files/picture.h"
#include "files/reading_back.h"
#include "files/state.h"
#include "files/web_page.h"
#include "platform/alerts.h"
#include "platform/figure_view.h"
#include "platform/passwords.h"
#include "platform/system.h"
#include "rendering/drawing_time.h"
#include "rendering/images.h"

#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <optional>
#include <utility>

namespace tirva {

namespace {

std::size_t last_dir_separator(std::string_view path) {
    for (std::size_t i = path.size(); i-- > 0;) {
        bool escape = path[i] == '\\' && i + 3 < path.size() && is_digit(path[i + 1]) &&
                      is_digit(path[i + 2]) && is_digit(path[i + 3]);
        if (path[i] == '/' || (path[i] == '\\' && !escape)) return i;
    }
    return std::string_view::npos;
}

// A new file could take the place of a protected one all the same.
bool is_read_only(const std::string& path) {
    struct stat file;
    return stat(path.c_str(), &file) == 0 &&
           (!(file.st_mode & 0222) || access(path.c_str(), W_OK) != 0);
}

bool is_shown_image(const std::shared_ptr<bitmap_info>& image) {
    return image && image->image && !image->name.empty();
}

// The image's own file when the figure had it beside it, else the picture itself.
bool savebitmapfile(const bitmap_info& image, const std::string& figure_path) {
    if (TI_screens(image.name)) return true;
    const std::string &old_path = build.info->path,
                      to = concatbitmaptofigfile(image.name, figure_path);
    if (stamp_of(to) != file_stamp()) return true;  // names are settled: it shows this image
    if (!lies_beside(old_path, image.name, *image.image))
        return RecordBitmapToFile(*image.image, to);
    const auto bytes = read_file(concatbitmaptofigfile(image.name, old_path));
    return bytes && write_file(to, *bytes);
}

std::string figure_file(const std::string& path) {
    switch (files.file_format) {
        case SAVE_TI92:
        case SAVE_TI92_PLUS:
        case SAVE_TI89:
        case SAVE_V200:
            return save_figure_TI92(files.file_format, file_name(path));
        case SAVE_TI83:
            return save_figure_TI83_v2(file_name(path));
        case SAVE_SITUATION:
            return mise_a_plat_situation(path);
        case SAVE_OLD_TEXT:
            return mise_a_plat_figure_tirvaZev();
        default:
            return mise_a_plat_figure(path);
    }
}

std::string file_to_save(save_mode mode, const construct_class* macro, const std::string& path) {
    auto* written = const_cast<construct_class*>(macro);
    if (mode == SAVE_MODE_MENUS) return mise_a_plat_menu(true);
    if (mode == SAVE_MODE_MACRO)
        return files.file_format == SAVE_OLD_TEXT ? mise_a_plat_macro_tirvaZev(written)
                                                  : mise_a_plat_macro(written);
    return figure_file(path);
}

// Copies the images of the current figure into its folder.
bool save_associated_bitmaps(const std::string& figure_path) {
    const tirva_win_info& info = *build.info;
    if (is_shown_image(info.background_image) &&
        !savebitmapfile(*info.background_image, figure_path))
        return false;
    for (const object* obj = info.first; obj; obj = obj->next)
        if (is_shown_image(obj->image) && !savebitmapfile(*obj->image, figure_path)) return false;
    return true;
}

// Meanwhile what macros made is written as objects of their own: a file makes it anew otherwise.
class applications_apart {
public:
    applications_apart() {
        for (object* obj = build.info->first; obj; obj = obj->next)
            if (obj->macro_application)
                together.push_back(
                    {obj, obj->final_number, obj->settings.visible, obj->macro_application});
        take_all_apart();
    }
    ~applications_apart() {
        for (auto& [obj, final_number, visible, application] : together) {
            obj->final_number = final_number;
            obj->settings.visible = visible;
            obj->macro_application = std::move(application);
        }
    }
    applications_apart(const applications_apart&) = delete;

private:
    struct made {
        object* obj;
        short final_number;
        decltype(object_settings::visible) visible;
        std::shared_ptr<infomacro> application;
    };
    std::vector<made> together;
};

bool has_guarded_steps() {
    for (const object* obj = build.info->first; obj; obj = obj->next)
        if (obj->macro_application &&
            !(build.info->password.empty() && obj->macro_application->macro->password.empty()))
            return true;
    return false;
}

// Writes a file anew that would open otherwise. False when the user gives up a figure that no file
// could hold. `apart` stays while it is written.
bool comes_back(std::string& file, const std::string& path,
                std::optional<applications_apart>& apart) {
    if (file.empty() || opens_as_this_figure(file)) return true;
    ++files.taken_apart_at_saving;
    if (!has_guarded_steps()) {
        apart.emplace();
        file = figure_file(path);
        if (opens_as_this_figure(file)) return true;
        apart.reset();
    }
    if (CautionAlert(ALERT_OK_NO, opens_otherwise_str) != ANSWER_OK) return false;
    file = figure_file(path);
    return !file.empty();
}

bool write_figure(const std::string& path, const std::string& file) {
    return !file.empty() && (!build.info->images_beside || save_associated_bitmaps(path)) &&
           write_file(path, file);
}

bool writePNGFile(const std::string& path, const TMUniversalBitmap* picture) {
    const std::string png = picture ? picture->encoded("png") : "";
    return !png.empty() && write_file(path, png);
}

// The picture comes first, so that no image of the figure takes its name. The page comes last, so
// that it never names what isn't there.
bool export_page(TMFigureView* view, const std::string& path, const TMUniversalBitmap* picture) {
    const std::string figure_path = beside_page(path, ".fig");
    return writePNGFile(beside_page(path, ".png"), picture) &&
           write_figure(figure_path, mise_a_plat_figure(figure_path)) &&
           write_web_page(path, *picture, view->roomOfBars());
}

void unlock_macros(const std::string& password) {
    for (const auto& construction : build.Tclasse)
        if (construction->password == password) construction->password_state = PASSWORD_GIVEN;
}

}  // namespace

std::optional<std::string> OpenNewOrExistFile(const std::string& path) {
    auto bytes = read_file(path);
    if (!bytes) ShowMessage(fileopenfailedstr);
    if (!bytes || !bytes->empty()) return bytes;
    CautionAlert(ALERT_PLAIN, TheFilestr + std::string(file_name(path)) + SeemNotTirvastr);
    return {};
}

bool SaveToFile(TMFigureView* view, save_mode mode, const construct_class* macro,
                const std::string& path) {
    for (const std::string& file :
         {path, mode == SAVE_MODE_HTML ? beside_page(path, ".fig") : path})
        if (is_read_only(file)) {
            ShowMessage(TheFilestr + std::string(file_name(file)) + is_read_only_str);
            return false;
        }
    const bool figure = mode != SAVE_MODE_MACRO && mode != SAVE_MODE_MENUS;
    current_figure_guard current(figure && view ? view->info() : build.info);
    std::string file = mode == SAVE_MODE_PNG ? "" : file_to_save(mode, macro, path);
    const bool own_format = figure && files.file_format < SAVE_OLD_TEXT;
    std::optional<applications_apart> apart;
    if (own_format && !comes_back(file, path, apart)) return false;
    bool saved = false;
    const std::string* failure = &filewritefailedstr;
    if (mode == SAVE_MODE_PNG || mode == SAVE_MODE_HTML) {
        const drawing_time time(drawing_time::ON_PAPER);
        const auto picture = figure_picture(view);
        if (drawing_time::was_up()) failure = &too_heavy_str;
        saved = mode == SAVE_MODE_PNG ? writePNGFile(path, picture.get())
                                      : export_page(view, path, picture.get());
    } else if (own_format) {
        saved = write_figure(path, file);
        if (saved) _undo_dirty(build.info);
    } else if (file.empty()) {
        return false;  // the writers of other formats have said why, or were told not to
    } else {
        saved = write_file(path, file);
    }
    if (!saved) ShowMessage(*failure);
    return saved;
}

std::string last_folder() {
    const std::string& last = files.last_path;
    return last.substr(0, last.size() - file_name(last).size());
}

int save_modif_figure(TMFigureView* view) {
    current_figure_guard current(view ? view->info() : build.info);
    const tirva_win_info* info = build.info;
    if (!info || !info->modified) return CLOSE_UNCHANGED;
    const int answer =
        CautionAlert(ALERT_SAVE_CANCEL, SavetheFigstr + info->name + BeforeClosingstr);
    return answer == ANSWER_OK && !info->has_file ? CLOSE_SAVE_AS : answer;
}

bool validate_password(const std::string& password) {
    return password != full_protectsstr && ask_password(password);
}

bool ask_figure_password() {
    tirva_win_info& figure = *build.info;
    if (figure.password.empty()) return true;
    if (!figure.password_given && !validate_password(figure.password)) return false;
    unlock_macros(figure.password);
    return figure.password_given = true;
}

bool ask_macro_password(construct_class& macro) {
    if (macro.password.empty()) return true;
    if (macro.password_state == PASSWORD_NOT_ASKED) {
        macro.password_state = PASSWORD_REFUSED;
        if (!validate_password(macro.password)) return false;
        macro.password_state = PASSWORD_GIVEN;  // it may have left the tool bar
        unlock_macros(macro.password);
    }
    return macro.password_state == PASSWORD_GIVEN;
}

bool current_figure_has_spring() {
    return number_of_type(TYPE_SPRING) > 0;
}

bool current_figure_has_bitmap() {
    if (is_shown_image(build.info->background_image)) return true;
    for (const object* obj = build.info->first; obj; obj = obj->next)
        if (is_shown_image(obj->image)) return true;
    return false;
}

std::string_view file_name(std::string_view path) {
    std::size_t separator = last_dir_separator(path);
    return separator == std::string_view::npos ? path : path.substr(separator + 1);
}

std::string concatbitmaptofigfile(std::string_view image, std::string_view figure_path) {
    std::string_view figure = file_name(figure_path);
    return std::string(figure_path.substr(0, figure_path.size() - figure.size())) +
           std::string(file_name(image));
}

}  // namespace tirva
