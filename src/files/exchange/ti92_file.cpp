#include "files/exchange/ti92_file.h"

#include "base/numbers.h"
#include "base/utf8.h"
#include "figure/codes.h"
#include "figure/file_codes.h"
#include "figure/registry.h"
#include "files/exchange/exchange.h"
#include "files/exchange/writing.h"
#include "files/settings_lines.h"
#include "texts/locale.h"

#include <algorithm>
#include <cmath>

namespace tirva {

namespace {

using namespace std::string_view_literals;

// From SAVE_TI92 on.
constexpr std::string_view signatures[] = {"**TI92**\1\0"sv, "**TI92P*\1\0"sv, "**TI89**\1\0"sv,
                                           "**TI92P*\x08\0"sv};
constexpr std::string_view data_mark = "\xA5\x5A";
constexpr std::uint32_t HEADER_SIZE = 82;
constexpr int EXPONENT_BIAS = 0x4000;
constexpr char PI_SIGN = '\x8C';
constexpr unsigned char LATIN_1 = 0xC0;  // from here on the calculator's letters are those

// TYPE_ by the calculator's number.
constexpr int TI92_type[] = {0, 1, 2, 3, 4, 5, 6, 7, 8, 10, 11, 9, 13, 14, 15, 16, 17, 18, 19};

// The DOS code of a calculator character below LATIN_1.
unsigned char TransTI92_DOS(unsigned char code) {
    constexpr std::string_view from_16 =
        "\xFE\x3C\x3E\x5E\x5F\x5F\x0F\x5E\x7C\x3C\x3E\xD5\x55\xEF\x14\xEE";
    constexpr std::string_view from_127 =
        "\xBB"
        "\xE0\xE1\xE2\xE7\x7F\xEB\x11\xBC\xE9\x15\xBF\xE3\xE3\x12\xE4\xE5"
        "\xC3\xE8\xC5\xEA\x13\x45\xC9\xCA\x0E\x54\xCC\xCD\xF3\xCE\xF2\xCB"
        "\x10\xAD\x9B\x9C\xCF\xBE\xDD\x1C\xFB\xB8\xA6\xAE\xAA\xDA\xA9\xDA"
        "\xF8\x2B\xFD\xFC\x1A\xE6\x16\x2E\xDC\x31\xA7\xAF\xD9\xBA\xEC\xA8";
    if (code >= 127) return from_127[code - 127];
    return code == '\t' ? 'U' : code >= 16 && code < 32 ? from_16[code - 16] : code;
}

// The pictures that DOS had for control codes are no characters here. Its Greek letters stay Greek:
// they name angles, and dos_character knows only look-alikes.
char32_t character_of(unsigned char code) {
    constexpr std::string_view greek_codes = "\x80\x81\x82\x83\x85\x88\x8E\x8F\x91\x93\xB2";
    if (code >= LATIN_1) return code;
    if (const std::size_t i = greek_codes.find(char(code)); i != greek_codes.npos)
        return U"αβΓγδθΣσφΩ²"[i];
    const unsigned char dos = TransTI92_DOS(code);
    return dos != code && (dos < ' ' || dos == 127) ? U'?' : dos_character(dos);
}

unsigned char code_of(char32_t c) {
    if (c == '\t') return ' ';
    if (c < 127) return c >= ' ' || c == '\r' || c == '\n' ? static_cast<unsigned char>(c) : 0;
    for (unsigned char code = 255; code >= 127; code--)
        if (character_of(code) == c) return code;
    return 0;
}

bool is_letter(char c) {
    return (small_letter(c) >= 'a' && small_letter(c) <= 'z') || c & 0x80;
}

std::size_t end_of_digits(std::string_view number) {
    return number.substr(0, number.find_first_not_of("0123456789.,E+- ")).find_last_not_of(' ') + 1;
}

std::string unit_suffix(unsigned char unit) {
    const std::string word(unit_word(unit));
    return word == "WU" ? "" : word == "deg" ? " °" : " " + word;
}

// The place of the variable's size; 0 in another kind of file.
std::size_t se_decale_danslefichier(std::string_view file) {
    byte_cursor in{file};
    if (std::ranges::count(signatures, in.take(10)) == 0) return 0;
    in.take(50);
    const int data = in.little<std::int16_t>();
    const bool marked = data >= 2 && std::size_t(data) < file.size() &&
                        file.substr(data - 2).starts_with(data_mark);
    return marked ? data + 4 : 0;
}

}  // namespace

std::string_view TI92_variable(std::string_view file) {
    const std::size_t start = se_decale_danslefichier(file);
    byte_cursor in{file};
    in.take(start);
    const std::string_view variable = in.take(in.big<std::uint16_t>());
    const auto sum = in.little<std::uint16_t>();
    return start && !in.failed && sum == sum_of(file.substr(start, variable.size() + 2))
               ? variable
               : std::string_view();
}

int TI92_file_type(std::string_view bytes) {
    const std::string_view variable = TI92_variable(bytes);
    return variable.ends_with(TI92_FIGURE)  ? FILE_FIGURE
           : variable.ends_with(TI92_MACRO) ? FILE_MACRO
                                            : FILE_UNKNOWN;
}

std::string TI92_file(std::string_view variable, int kind, std::string_view title) {
    std::string out(signatures[kind - SAVE_TI92]);
    out += "main\0\0TI"sv;
    out.resize(58);
    append_little_endian<std::uint16_t>(out, 1);  // variable
    append_little_endian(out, HEADER_SIZE);
    const std::string name = encoded(title.substr(0, title.find('.')), code_of);
    out += name.empty() ? "figure" : name;
    out.resize(72);
    append_little_endian<std::uint32_t>(out, variable.ends_with(TI92_MACRO) ? 20 : 14);
    append_little_endian(out, std::uint32_t(HEADER_SIZE + 8 + variable.size()));
    out += data_mark;
    out.resize(HEADER_SIZE + 4);
    append_big_endian(out, std::uint16_t(variable.size()));
    out += variable;
    append_little_endian(out, sum_of(std::string_view(out).substr(HEADER_SIZE + 4)));
    return out;
}

// A short integer, or sign and exponent and then sixteen decimal digits, of which fourteen count.
double lit_double(byte_cursor& in) {
    if (in.byte() != 0xFF) return in.big<std::int16_t>();
    const auto head = in.big<std::uint16_t>();
    std::uint64_t digits = 0;
    for (unsigned char two : in.take(7)) digits = digits * 100 + (two >> 4) * 10 + (two & 15);
    in.byte();
    double value = 0;
    const int exponent = (head & 0x7FFF) - EXPONENT_BIAS - 13;
    read_number(std::to_string(digits) + "e" + std::to_string(exponent), value);
    return head & 0x8000 ? -value : value;
}

void ecrit_double(double value, std::string& out) {
    if (!std::isfinite(value)) value = 0;
    if (value >= INT16_MIN && value <= INT16_MAX && value == std::floor(value))
        return append_big_endian(out += '\0', std::int16_t(value));
    std::string digits = number_text(std::abs(value), "%.15e").erase(1, 1);  // "125...0e+01"
    const int exponent = std::stoi(digits.substr(17));
    append_big_endian(out += '\xFF',
                      std::uint16_t((value < 0 ? 0x8000 : 0) | (exponent + EXPONENT_BIAS)));
    for (int i = 0; i < 16; i += 2) out += char((digits[i] - '0') << 4 | (digits[i + 1] - '0'));
}

std::string TI92convert_to_pcstring(std::string_view text) {
    std::string out;
    for (std::size_t i = 0; i < text.size(); i++)
        if (text[i] != '\r' && text[i] != '\n')
            append_character(out, character_of(text[i]));
        else if (text[i] == '\r' || i == 0 || text[i - 1] != '\r')
            out += "\r\n";
    return out;
}

std::string TI92_text(std::string_view text) {
    std::string out = encoded(text, code_of);
    for (std::size_t i = 0; (i = out.find("pi", i)) != out.npos; i++)
        if ((i == 0 || !is_letter(out[i - 1])) && !is_letter(out[i + 2]))
            out.replace(i, 2, 1, PI_SIGN);
    return out;
}

std::string with_unit_shown(std::string number, unsigned char unit) {
    if (unit_suffix(unit).empty()) return number;
    return number.erase(end_of_digits(number)) + unit_suffix(unit);
}

unsigned char unit_shown(std::string_view number, unsigned char usual) {
    for (int place = 0; place < 5; place++)
        if (const auto unit = make_unit(family_of(usual), place);
            end_of_digits(number) < number.size() &&
            number.substr(end_of_digits(number)) == unit_suffix(unit))
            return unit;
    return usual;
}

int type_to_TI_92_type(int type) {
    if (type == PARENT_SIDE || type == PARENT_STRAIGHT) return type;
    return int((std::ranges::find(TI92_type, type) - TI92_type) % std::ssize(TI92_type));
}

int type_of_TI_92_type(int number) {
    if (number == PARENT_SIDE || number == PARENT_STRAIGHT) return number;
    const int type = number < std::ssize(TI92_type) ? TI92_type[number] : 0;
    return type == TYPE_POLYGON + 1 ? int(TYPE_POLYGON) : type;  // regular ones are polygons too
}

value_masks TI92_value_save(const construct_class* construction, int method) {
    if (construction == &classe_compas3 && method == TRANSFER_FROM_POINT) return {0, 3};
    return value_save(construction, method, 0);
}

}  // namespace tirva
