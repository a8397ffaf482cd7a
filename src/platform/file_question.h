// What a file dialog asks, and its answer.
#pragma once
#include "platform/dialog_items.h"

#include <string>
#include <string_view>
#include <vector>

namespace tirva {

struct file_kind {
    std::string words;
    std::vector<std::string> extensions{};  // without their point; none for any file
};

// A check box under the kinds, or a password with its label on the row of the box before it.
struct file_option {
    int item;
    const std::string* title;  // of base/strings.h
    int label = 0;             // the number of a password's label
};

enum { FILE_KINDS_ITEM = 1136, FILE_NAME_ITEM = 1152 };

struct file_question {
    bool save = false;
    std::string title{}, folder{}, name{};
    std::vector<file_kind> kinds{};
    int kind = 0;  // offered first
    std::vector<file_option> options{};
    dialog_proc hook{};  // hears of the options and the kinds; WM_NOTIFY once a name is confirmed
};

struct chosen_file {
    std::string path;
    int kind = 0;
};

// Empty when the name has none that is widely known: "Exercise 3.b" and "Mr.Smith" are names as
// they stand.
std::string_view extension_of(std::string_view path);

// The kind that a path has by its extension: the preferred one if that fits, else the first that
// does. -1 for none.
int kind_of_file(std::string_view path, const std::vector<file_kind>& kinds, int preferred = -1);

// Where to save: a name without extension takes that of the kind.
std::string with_extension(const std::string& path, const std::vector<file_kind>& kinds, int kind);

// False when such a name has the extension of something else. The user is told.
bool can_have_name(const std::string& path, const std::vector<file_kind>& kinds, int kind);

}  // namespace tirva
