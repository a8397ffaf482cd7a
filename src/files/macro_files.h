// Macros as text: in files of their own, at the top of figures, and the lines that apply them.
#pragma once
#include "figure/object.h"
#include "files/text_cursor.h"

#include <string>
#include <string_view>

namespace tirva {

struct macro_object;

inline constexpr int MOST_INITIAL_OBJECTS = 1000;

// A macro file; while Alt is held, the macro's tables.
[[nodiscard]] std::string mise_a_plat_macro(construct_class* macro);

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

// Pieces that other formats need too.
std::string_view type_word(int code);  // of an initial object
bool has_method(const macro_object& step);
// It carries a regular polygon: its value is the angle between two vertices, and files hold it.
bool has_angle(const macro_object& step);
// Gives a step the count of values that its class needs. False when it can't be built.
[[nodiscard]] bool settle_value_count(const construct_method& method, macro_object& step);
// Registers a macro, under a numbered name where another tool has its own. Answers the same macro
// when it is there already, else null.
construct_class* add_read_macro(const std::shared_ptr<construct_class>& macro, bool add_to_menu);
construct_class* applied_class(const std::string& name);  // that the file calls so, or null
// Its results wait to be claimed by records.
[[nodiscard]] bool apply_macro(construct_class* macro, const dyn_array_object& given);

bool equal_macro(const construct_class& a, const construct_class& b);

}  // namespace tirva
