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

bool addLanguage(const std::string& path);     // copies the file to the user's own
bool removeLanguage(const std::string& name);  // never the one in use or the default one

}  // namespace tirva
