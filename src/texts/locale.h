// Numbers and texts between the form of files and the user's: files hold a decimal point and a
// comma between coordinates, and texts of older programs come in their own code pages. In memory
// texts are UTF-8.
#pragma once
#include "figure/text_record.h"

#include <string>
#include <string_view>
#include <vector>

namespace tirva {

// Text of the file being read as UTF-8, by the program and system that wrote it.
std::string text_fromX2Local_system(std::string_view text);
// The sign pi becomes "pi".
std::string string_fromXwithPI2Local_system_wo_PI(std::string_view text);

char32_t mac_character(unsigned char byte);  // in texts of older Macs
char32_t dos_character(unsigned char byte);

// Separators.
void formula_fromUS2Lang(std::string& formula);
void nombre_fromUS2Lang(std::string& number);
void nombre_fromLang2US(std::string& number);
// Only between numbers shown in a text.
std::string coordsep_fromUS2Lang(std::string text, const std::vector<insert_object>& included);
std::string coordsep_fromLang2US(std::string text, const std::vector<insert_object>& included);

}  // namespace tirva
