// Opening and saving by path, with the questions and messages that belong to it.
#pragma once
#include "figure/fwd.h"
#include "platform/fwd.h"
#include "platform/messages.h"

#include <optional>
#include <string>
#include <string_view>

namespace tirva {

// What is saved.
enum save_mode {
    SAVE_MODE_FIGURE,
    SAVE_MODE_EXPORT,  // the figure for others; written as a calculator's, or as one of the last
                       // two
    SAVE_MODE_MACRO,
    SAVE_MODE_MENUS,
    SAVE_MODE_HTML,  // a page; the figure and its picture lie beside it
    SAVE_MODE_PNG
};

std::string last_folder();  // where file dialogs begin; empty before the first file

// What is in a file that the user chose. Tells why when it can't be read or is empty.
[[nodiscard]] std::optional<std::string> OpenNewOrExistFile(const std::string& path);

// Writes the view's figure, a macro or the menus to a path, in the format of files.file_format. The
// old file stays until the new one is whole. Tells the user why when it fails.
[[nodiscard]] bool SaveToFile(TMFigureView* view, save_mode mode, const construct_class* macro,
                              const std::string& path);

// What to do with a figure before it is closed. The user is asked when it has changed.
enum {
    CLOSE_SAVE_AS = -1,  // its name is still to be asked for
    CLOSE_LOSE = ANSWER_NO,
    CLOSE_SAVE = ANSWER_OK,
    CLOSE_CANCEL = ANSWER_CANCEL,
    CLOSE_UNCHANGED
};
int save_modif_figure(TMFigureView* view);

// Asks for the password of a figure or macro: true when it is typed. What is sealed opens to
// nobody, also not to who types what files write for it.
inline constexpr const char* full_protectsstr = "__sealed_entirely__";
bool validate_password(const std::string& password);
// True when the current figure has none, or the user has given it. Like a macro's, which is asked
// for once only, it opens all macros that have the same.
bool ask_figure_password();
bool ask_macro_password(construct_class& macro);

bool current_figure_has_spring();
bool current_figure_has_bitmap();

// Paths: '/' and '\' both end a folder's name, except a '\' before three digits, which is an
// escape.
std::string_view file_name(std::string_view path);
// The image beside the figure.
std::string concatbitmaptofigfile(std::string_view image, std::string_view figure_path);

}  // namespace tirva
