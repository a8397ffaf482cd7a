// Macros as text: in files of their own, at the top of figures, and the lines that apply them.
#pragma once
#include "figure/fwd.h"
#include "files/text_cursor.h"

#include <string>
#include <string_view>

namespace tirva {

// Writes a macro file into files.file_octets.
[[nodiscard]] bool mise_a_plat_macro(construct_class* macro);

// all: not only those the figure uses.
void put_macro_at_top(bool all, bool with_defaults, std::string& out);
void add_sep_macro_descript(std::string_view keyword, std::string& out);

// Reads one macro and registers it. False, nothing registered, when it is damaged.
[[nodiscard]] bool read_macro_fromStr(text_cursor& in, bool add_to_menu);

// A macro of the file being read that got another name here, by the name it has there; else null.
construct_class* renamed_macro(const std::string& name);

// Reads the macros behind "Used macro" up to the line that begins with the keyword. False when one
// is damaged.
[[nodiscard]] bool read_used_macros(text_cursor& in, std::string_view keyword, bool add_to_menu);

// The line before the first object of an application.
void save_init_macro_appl(const object* obj, std::string& out);
[[nodiscard]] bool read_init_macro_appl(text_cursor& in);  // applies the macro again

bool equal_macro(const construct_class& a, const construct_class& b);

}  // namespace tirva
