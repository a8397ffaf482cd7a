// The languages of the interface: one file each, "French.xtl", beside the program or added by the
// user.
#pragma once
#include <string>
#include <vector>

namespace tirva {

inline constexpr const char* default_language = "English US";

std::vector<std::string> availableLanguages();  // by name, in order

// Puts a language's texts, unit names and separators in place; the default one when it isn't there.
// A file that isn't whole is reported to the user and changes nothing.
bool loadLanguageFile(const std::string& name);
bool MacOpenLanguageFile();  // at start: the language that the user chose last

std::string language_code();  // of the one in use, as web pages name it: "fr"

std::string flag_file(const std::string& name);  // the picture beside its file; empty for none

// Both take the flag along, and tell the user when they fail. The first copies a file to the user's
// own, and answers the language's name or an empty text.
std::string addLanguage(const std::string& path);
bool removeLanguage(const std::string& name);
bool can_be_removed(const std::string& name);  // not the one in use, nor the default one

}  // namespace tirva
