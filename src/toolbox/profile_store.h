// The user's preferences between runs, and as a text.
#pragma once
#include "toolbox/profile.h"

#include <optional>
#include <string>
#include <string_view>

namespace tirva {

// Groups of preferences, one for each page of the dialog.
enum : unsigned {
    PREF_PRECISION = 1,
    PREF_EQUATIONS = 2,
    PREF_LOCI = 4,
    PREF_ATTRIBUTES = 8,
    PREF_GEOMETRY = 16,
    PREF_SYSTEM = 32,
    PREF_ALL = 63
};

tirva2_profile ReadPrivateSettings();  // what isn't stored, or makes no sense, is the factory's
bool WritePrivateSettings(const tirva2_profile& profile);
bool save_preferences();  // to disk; like the one above it tells the user when that fails
void update_settings();   // reads them again, and they become the defaults
void factory_settings(unsigned groups, tirva2_profile& profile);

// A profile as a text with a heading and one "key=value" a line, lines ended by CR LF.
std::string profile_text(const tirva2_profile& profile);
std::string write_default_attributs();  // what new objects look like now, for situation files

// Such a text, or a property list of the same keys. None when it is something else.
std::optional<tirva2_profile> read_profile(std::string_view bytes);
bool savepreferences(const tirva2_profile& profile);  // asks for a file: a binary property list

}  // namespace tirva
