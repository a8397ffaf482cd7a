#include "texts/locale.h"

#include "base/screen.h"
#include "base/utf8.h"
#include "figure/file_codes.h"
#include "figure/object.h"
#include "figure/reading.h"
#include "texts/records.h"

namespace tirva {

namespace {

// What the bytes from 128 on mean. Windows and DOS texts keep what a Mac could show of them, with
// look-alikes for some other signs: stored figures rely on it.
// clang-format off
constexpr char32_t windows_characters[] =
    U"€_‚ƒ„…†‡ˆ‰S‹Œ_Z__‘’“”•–—˜™s›œ_zŸ\u00A0¡¢£?¥|§¨©ª«¬-®¯°±23´µ¶·∏πº»___¿"
    U"ÀÁÂ√ÄÅÆÇÈÉÊËÌÍÎÏ_ÑÒÓÔÕÖ*ØÙÚÛÜY_ßàáâãäåæçèéêëìíîï_ñòóôõö÷øùúûüy_ÿ";
constexpr char32_t dos_characters[] =
    U"ÇüéâäàåçêëèïîìÄÅÉæÆôöòûùÿÖÜ¢£¥_ƒáíóúñÑªº¿_¬__¡«»_____ÁÂÀ©____¢¥_"
    U"______ãÃ__________ÊËÈıÍÎÏ_____Ì_aßGπ∑sµgftΩ∂∞fcn≈±≥≤∫∫÷≈°··√n2_\u00A0";
constexpr char32_t mac_characters[] =
    U"ÄÅÇÉÑÖÜáàâäãåçéèêëíìîïñóòôöõúùûü†°¢£§•¶ß®©™´¨≠ÆØ∞±≤≥¥µ∂∑∏π∫ªºΩæø"
    U"¿¡¬√ƒ≈∆«»…\u00A0ÀÃÕŒœ–—“”‘’÷◊ÿŸ⁄€‹›ﬁﬂ‡·‚„‰ÂÊÁËÈÍÎÏÌÓÔ_ÒÚÛÙıˆ˜¯˘˙˚¸˝˛ˇ";
// clang-format on

std::string converted(std::string_view text, bool spell_pi) {
    if (reading.file_OS_MAC) return std::string(text);
    const char32_t* characters = reading.file_OS == OS_WINDOWS ? windows_characters
                                 : reading.file_OS == OS_DOS   ? dos_characters
                                                               : mac_characters;
    std::string out;
    for (char c : text) {
        auto byte = static_cast<unsigned char>(c);
        if (byte < 128)
            out += c;
        else if (spell_pi && characters != mac_characters && characters[byte - 128] == U'æ')
            out += "pi";  // how those programs kept the sign
        else
            append_character(out, characters[byte - 128]);
    }
    return out;
}

// A separator between digits, or before the first one.
void change_decimal(std::string& number, char from, char to) {
    for (std::size_t i = 0; i + 1 < number.size(); i++)
        if (number[i] == from && (i == 0 || is_digit(number[i - 1])) && is_digit(number[i + 1]))
            number[i] = to;
}

// Only right after a number shown in the text does a separator stand between coordinates.
std::string change_coordinates(std::string text, const std::vector<insert_object>& included,
                               char from, char to) {
    if (from == to || included.empty()) return text;
    for (std::size_t i = text.find('$'); i != std::string::npos; i = text.find('$', i)) {
        int length = 0;
        const insert_object* shown =
            is_insert_object(std::string_view(text).substr(i), included, length);
        i += length ? length : 1;
        if (!shown || !shown->object->text() || i >= text.size() || text[i] != from) continue;
        std::string_view value = shown->object->text()->text;
        if (value.ends_with(' ')) value.remove_suffix(1);
        if (!value.empty() && is_digit(value.back())) text[i] = to;
    }
    return text;
}

}  // namespace

char32_t mac_character(unsigned char byte) {
    return byte < 128 ? byte : mac_characters[byte - 128];
}

char32_t dos_character(unsigned char byte) {
    return byte < 128 ? byte : dos_characters[byte - 128];
}

std::string text_fromX2Local_system(std::string_view text) {
    return converted(text, false);
}
std::string string_fromXwithPI2Local_system_wo_PI(std::string_view text) {
    return converted(text, true);
}

void formula_fromUS2Lang(std::string& formula) {
    for (std::size_t i = 0; i < formula.size(); i++) {
        // Where the comma is the decimal sign, arguments are told apart by semicolons.
        if (formula[i] == ',' && lang.pt_decimal == ',') formula[i] = ';';
        if (formula[i] == '.' && i > 0 && is_digit(formula[i - 1]) && i + 1 < formula.size() &&
            is_digit(formula[i + 1]))
            formula[i] = lang.pt_decimal;
        if (formula.compare(i, 2, "÷") == 0) formula.replace(i, 2, "/");
    }
}

void nombre_fromUS2Lang(std::string& number) {
    change_decimal(number, '.', lang.pt_decimal);
}
void nombre_fromLang2US(std::string& number) {
    change_decimal(number, lang.pt_decimal, '.');
}

std::string coordsep_fromUS2Lang(std::string text, const std::vector<insert_object>& included) {
    return change_coordinates(std::move(text), included, ',', lang.sep_coord);
}
std::string coordsep_fromLang2US(std::string text, const std::vector<insert_object>& included) {
    return change_coordinates(std::move(text), included, lang.sep_coord, ',');
}

}  // namespace tirva
