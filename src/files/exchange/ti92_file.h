// Files of the TI-92 family: the container around one variable, and how the variable spells
// numbers, texts, kinds and looks.
#pragma once
#include "files/exchange/byte_cursor.h"
#include "files/object_writer.h"

#include <string>
#include <string_view>

namespace tirva {

inline constexpr char TI92_FIGURE = '\xE1', TI92_MACRO = '\xE2';  // the last byte of a variable
inline constexpr double TI92_PER_CM = 29;
inline constexpr std::size_t TI92_LARGEST = 65534;  // variable

// The variable of a file, with its last byte; empty when signature, size or checksum are wrong.
std::string_view TI92_variable(std::string_view file);
// kind: SAVE_; title: the name of the file.
std::string TI92_file(std::string_view variable, int kind, std::string_view title);

double lit_double(byte_cursor& in);
void ecrit_double(double value, std::string& out);

// To UTF-8 and back; "pi" as a word is written as the sign.
std::string TI92convert_to_pcstring(std::string_view text);
std::string TI92_text(std::string_view text);

// A file has one unit for each family, so the text of a typed number tells its own.
std::string with_unit_shown(std::string number, unsigned char unit);
unsigned char unit_shown(std::string_view number, unsigned char usual);

// Kinds of a macro's initial objects; 0 for one that the other side lacks.
int type_to_TI_92_type(int type);
int type_of_TI_92_type(int number);

value_masks TI92_value_save(const construct_class* construction, int method);

enum : unsigned char { TI92_VISIBLE = 1, TI92_THICK = 2, TI92_DOTTED = 4, TI92_CARTESIAN = 8 };
struct TI92_object_settings {
    signed char decimals = 0;
    unsigned char unit = 0;  // its family; bit 7: that is fixed
    unsigned char flags = 0;
};

}  // namespace tirva
