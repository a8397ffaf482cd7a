// The user's preferences between sessions, as a text, and as the preferences dialog shows them.
#pragma once
#include "figure/fwd.h"
#include "toolbox/profile.h"

#include <optional>
#include <string>
#include <string_view>

namespace tirva {

struct DialogItems;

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
void WritetoolIconSize();
void factory_settings(unsigned groups, tirva2_profile& profile);

// A profile as a text with a heading and one "key=value" a line, lines ended by CR LF.
std::string profile_text(const tirva2_profile& profile);
// None when it is something else.
std::optional<tirva2_profile> read_profile_text(std::string_view text);
std::string write_default_attributs();  // what new objects look like now, for situation files
bool savepreferences();                 // asks for a file and writes the preferences in force to it

tirva2_profile profile_of_defaults();  // in force
// Place of the defaults that the object follows, SETT_; those of buttons are no preferences.
std::optional<std::size_t> slot_of(const object& obj);

// What the preferences dialog may change of the selected objects, and what they have in common.
struct selection_profile {
    bool selection_vide = true;
    bool apply_style_to_sel = false, apply_locus_to_sel = false, apply_equation_syst_to_sel = false,
         apply_precision_unit_to_sel = false;
    int nv_OtherUnits = -1;  // of plain numbers; -1 when there is none
};
// Fills bars.nv_profiledesc: where the selected objects agree their common value, else the default.
selection_profile default_pref();

// Shows the profile in the page's controls.
void initial_value(DialogItems& page, unsigned groups, const tirva2_profile& profile);

// Reads the user's preferences again and applies them.
void update_settings();

// Preferences into the defaults and options of the kernel.
void apply_profile(const tirva2_profile& profile);
void apply_options(unsigned groups, const tirva2_profile& profile);  // of geometry and system

}  // namespace tirva
