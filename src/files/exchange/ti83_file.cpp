#include "files/exchange/ti83_file.h"

#include "base/utf8.h"
#include "figure/registry.h"
#include "files/exchange/byte_cursor.h"
#include "files/exchange/exchange.h"
#include "files/exchange/writing.h"

#include <algorithm>

namespace tirva {

namespace {

using namespace std::string_view_literals;

// Of the rows of a category and subtype the first counts whose condition holds. The writer takes
// the first row of a class that has as many parents.
// clang-format off
const ti83_row rows_2[] = {
    {TI_POINT,   0,  &classe_point},
    {TI_POINT,   1,  nullptr},
    {TI_POINT,   4,  &classe_ptsur,           "4s"},
    {TI_POINT,   5,  &classe_ptsur,           "4l"},
    {TI_POINT,   6,  &classe_ptsur,           "4c"},
    {TI_POINT,   8,  &classe_ptint,           "2k 3d"},
    {TI_POINT,   9,  &classe_ptint,           "2k 3c"},
    {TI_POINT,   10, &classe_ptint,           "2k 3c"},
    {TI_POINT,   11, &classe_ptint,           "2k 3c"},
    {TI_POINT,   13, &classe_milieu,          "4s",                   "4s"},
    {TI_POINT,   13, &classe_milieu,          "2p 3p"},  // byte 4 may name a whole polygon
    {TI_POINT,   14, &classe_symetrique,      "3p 2p"},
    {TI_POINT,   15, &classe_symetriquedr,    "3p 2d"},
    {TI_POINT,   16, &classe_translation,     "3p 2s2p 2s3p",         "4-"},
    {TI_POINT,   16, &classe_translation,     "4p 2p 3p"},
    {TI_POINT,   17, &classe_rotation,        "3p 2p 4V3p 4V2p 4V4p", "4V"},
    {TI_POINT,   17, &classe_rotation,        "3p 2p 4m"},
    {TI_POINT,   18, &classe_dilatation,      "3p 2p 4m"},
    {TI_SEGMENT, 0,  &classe_segment,         "2p 3p"},
    {TI_LINE,    0,  &classe_parallele,       "2p 4d",                "3L"},
    {TI_LINE,    0,  &classe_bissectrice,     "3B3p 3B2p 3B4p",       "3B"},
    {TI_LINE,    0,  &classe_mediatrice,      "2G2p 2G3p",            "3A 2G 4-"},
    {TI_LINE,    0,  &classe_mediatrice,      "4s",                   "3A 2G"},
    {TI_LINE,    0,  &classe_perpendiculaire, "2p 4d",                "3A"},
    {TI_LINE,    0,  &classe_droite,          "2p 3p"},
    {TI_LINE,    1,  nullptr,                 "2p 3p"},
    {TI_LINE,    2,  nullptr,                 "2p 3p"},
    {TI_POLYGON, 0,  &classe_triangle,        "2p 3p 4p"},
    {TI_POLYGON, 1,  &classe_polygone,        "2p 3p 4s2p 4s3p"},
    {TI_CIRCLE,  0,  &classe_compas,          "3G2p 3G3p 2p",         "3G 4-"},
    {TI_CIRCLE,  0,  &classe_compas,          "4s 2p",                "3G"},
    {TI_CIRCLE,  0,  &classe_cercle,          "2p 3p"},
    {TI_TEXT,    0,  &classe_label,           "2p"},
    {TI_TEXT,    1,  &classe_text},
    {TI_MEASURE, 0,  &classe_nombre},
    {TI_MEASURE, 1,  &classe_length,          "2p 3p",                "2p"},
    {TI_MEASURE, 1,  &classe_length,          "2f"},
    {TI_MEASURE, 2,  &classe_aire,            "2f"},
    {TI_MEASURE, 3,  &classe_angleMes,        "3p 2p 4p"},
    {TI_MEASURE, 6,  &classe_angleMes,        "3p 2p 4p"},
    {TI_MEASURE, 4,  nullptr},
    {TI_MEASURE, 7,  nullptr,                 "",                     "4x"},
    {TI_MEASURE, 7,  &classe_pente,           "4d"},
    {TI_MEASURE, 8,  &classe_calculate,       "2m 3m",                "",   "a+b"},
    {TI_MEASURE, 9,  &classe_calculate,       "2m 3m",                "",   "a-b"},
    {TI_MEASURE, 10, &classe_calculate,       "2m 3m",                "",   "a*b"},
    {TI_MEASURE, 11, &classe_calculate,       "2m 3m",                "",   "a/b"},
    {TI_MEASURE, 12, &classe_calculate,       "2m",                   "",   "sqrt(a)"},
    {TI_MEASURE, 13, &classe_calculate,       "2m 3m",                "",   "a+b"},
    {TI_MEASURE, 20, &classe_equation,        "2p"},
    {TI_MEASURE, 21, nullptr,                 "",                     "2x"},
    {TI_MEASURE, 21, &classe_equation,        "4l"},
    {TI_MEASURE, 22, nullptr,                 "",                     "2x"},
    {TI_MEASURE, 22, &classe_equation,        "4c"},
    {TI_LOCUS,   0,  &classe_locus,           "3p 2o"},
};

const ti83_row rows_1[] = {
    {TI_POINT,   0,   &classe_point},
    {TI_POINT,   1,   &classe_ptsur,           "2k",                   "3-"},
    {TI_POINT,   1,   nullptr},
    {TI_POINT,   2,   &classe_ptsur,           "2k",                   "3-"},
    {TI_POINT,   2,   nullptr},
    {TI_POINT,   4,   &classe_ptint,           "2k 3d"},
    {TI_POINT,   5,   &classe_ptint,           "2k 3c"},
    {TI_POINT,   6,   &classe_ptint,           "2k 3c"},
    {TI_POINT,   7,   &classe_ptint,           "2k 3c"},
    {TI_POINT,   10,  &classe_milieu,          "2p 3p"},
    {TI_POINT,   11,  &classe_symetrique,      "2p 3p"},
    {TI_POINT,   12,  &classe_symetriquedr,    "2p 3d"},
    {TI_POINT,   13,  &classe_translation,     "2p 3p 4p"},
    {TI_POINT,   14,  &classe_rotation,        "2p 3p 4V2p 4V3p 4V4p"},
    {TI_POINT,   15,  &classe_dilatation,      "2p 3p 4m"},
    {TI_SEGMENT, 0,   &classe_segment,         "2p 3p"},
    {TI_LINE,    0,   &classe_droite,          "2p 3p"},
    {TI_LINE,    1,   nullptr},
    {TI_LINE,    2,   nullptr},
    {TI_LINE,    5,   &classe_mediatrice,      "2p 3p"},
    {TI_LINE,    6,   &classe_bissectrice,     "2p 3p 4p"},
    {TI_LINE,    7,   &classe_parallele,       "3p 2d"},
    {TI_LINE,    8,   &classe_perpendiculaire, "3p 2d"},
    {TI_POLYGON, 0,   &classe_triangle,        "2p 3p 4p"},
    {TI_POLYGON, 1,   &classe_polygone,        "2Q2p 2Q3p 2Q4p 3p"},
    {TI_POLYGON, 2,   nullptr,                 "2p 3p 4p"},
    {TI_POLYGON, 3,   nullptr,                 "2p 3p 4p"},
    {TI_CIRCLE,  0,   &classe_compas,          "3C2p 3C3p 2p",         "3C"},
    {TI_CIRCLE,  0,   &classe_cercle,          "2p 3p"},
    {TI_CIRCLE,  2,   nullptr},
    {TI_CIRCLE,  3,   &classe_compas,          "2p 3p 4p"},
    {TI_TEXT,    0,   &classe_label,           "2p"},
    {TI_TEXT,    1,   &classe_text},
    {TI_TEXT,    2,   &classe_equation,        "2p"},
    {TI_TEXT,    3,   nullptr,                 "",                     "2x"},
    {TI_TEXT,    3,   &classe_equation,        "2l"},
    {TI_TEXT,    4,   nullptr,                 "",                     "2x"},
    {TI_TEXT,    4,   &classe_equation,        "2c"},
    {TI_TEXT,    32,  &classe_text,            "2t"},
    {TI_MEASURE, 0,   &classe_nombre},
    {TI_MEASURE, 1,   &classe_length,          "2p 3p",                "2p"},
    {TI_MEASURE, 1,   &classe_length,          "2f"},
    {TI_MEASURE, 2,   &classe_aire,            "2f"},
    {TI_MEASURE, 3,   &classe_angleMes,        "2p 3p 4p"},
    {TI_MEASURE, 4,   &classe_angleMes,        "2p 3p 4p"},
    {TI_MEASURE, 5,   &classe_angleMes,        "2p 3p 4p"},
    {TI_MEASURE, 8,   nullptr,                 "",                     "2x"},
    {TI_MEASURE, 8,   &classe_pente,           "2d"},
    {TI_MEASURE, '+', &classe_calculate,       "2m 3m",                "",   "a+b"},
    {TI_MEASURE, '-', &classe_calculate,       "2m 3m",                "",   "a-b"},
    {TI_MEASURE, '*', &classe_calculate,       "2m 3m",                "",   "a*b"},
    {TI_MEASURE, '/', &classe_calculate,       "2m 3m",                "",   "a/b"},
    {TI_MEASURE, '2', &classe_calculate,       "2m",                   "",   "sqrt(a)"},
    {TI_MEASURE, '0', &classe_calculate,       "2m 3m",                "",   "a+b"},
    {TI_LOCUS,   0,   &classe_locus,           "3O 2o"},
};

// Characters that the calculator has under other codes, and those that it has look-alikes of.
constexpr std::u32string_view charTab = U"\t[°€²³ÀÁÂÄÇÈÉÊËÌÍÎÏÑÒÓÔÖÙÚÛÜàáâäçèéêëìíîïñòóôöùúûü";
constexpr std::string_view charTab_codes =
    "\x06\xC1\x14\xC0\x12\x0E\x8B\x8A\x8C\x8D\xB2\x93\x92\x94\x95\x9B\x9A\x9C\x9D\xB4\xA3\xA2\xA4\xA5\xAB\xAA\xAC\xAD"
    "\x8F\x8E\x90\x91\xB3\x97\x96\x98\x99\x9F\x9E\xA0\xA1\xB5\xA7\xA6\xA8\xA9\xAF\xAE\xB0\xB1";
constexpr std::u32string_view lacking =  U"ÃÅÆÐÕ×ØÝÞßãåæðõ÷øýþÿ";
constexpr std::string_view look_alikes = "AAADOxOYbBaaado/oyby";
constexpr unsigned char SHORT_MINUS = 0x1A;

// Pixels of each character in the small font.
constexpr std::string_view charSize =
    "0644444544444445" "4544554565445644" "1246645233643424" "4444444444234444" "6444444444444444"
    "4444444444444344" "3444443442443644" "4443344644542454" "4344444444555555" "5555444444444444"
    "4466666666444455" "5544553344254564" "4345655556644434" "3434440444443343" "3656665656565000";
// clang-format on

constexpr std::string_view signature = "**TI83F*", magic = "QzMo";
constexpr char APPLICATION_VARIABLE = 0x15;
constexpr std::size_t SUM_FROM = 55, NAME_SIZE = 8;

unsigned char TI83_charConvert(char32_t c) {
    if (const std::size_t i = charTab.find(c); i != charTab.npos) return charTab_codes[i];
    if (const std::size_t i = lacking.find(c); i != lacking.npos) return look_alikes[i];
    return c < 128 ? static_cast<unsigned char>(c) : 0;
}

}  // namespace

// clang-format off
const ti83_format ti83_format_1{.number = 1, .version = "F\x00\x99\x2F\xE1"sv, .per_pixel = 16, .place = 10, .place_size = 2,
    .x_axis = 1, .spring = 16, .crossing = 4, .visible = 0x04, .dotted = 0x08, .movable = 0x02, .made = 0x20, .free = 0x03, .rows = rows_1};
const ti83_format ti83_format_2{.number = 2, .version = "f\x02\x00\x2F\x1F"sv, .per_pixel = 256, .place = 6, .place_size = 3,
    .x_axis = 3, .spring = 17, .crossing = 8, .visible = 0x02, .dotted = 0x10, .movable = 0x08, .made = 0x04, .free = 0x09, .rows = rows_2};
// clang-format on

int categories_of(char letter) {
    // clang-format off
    switch (letter) {
        case 's': return TI_SEGMENT;
        case 'l': return TI_LINE;
        case 'c': return TI_CIRCLE;
        case 't': return TI_TEXT;
        case 'm': return TI_MEASURE;
        case 'd': return TI_SEGMENT | TI_LINE;
        case 'k': return TI_SEGMENT | TI_LINE | TI_CIRCLE;
        case 'f': return TI_POLYGON | TI_CIRCLE;
        case 'o': return TI_POINT | TI_SEGMENT | TI_LINE | TI_CIRCLE;
        default:  return TI_POINT;
    }
    // clang-format on
}

int ti83_object::field(int first, int size) const {
    int value = static_cast<signed char>((*this)[first + size - 1]);
    for (int i = size - 1; i-- > 0;) value = value * 256 + (*this)[first + i];
    return value;
}

// What doesn't fit is cut to the nearest that does.
void ti83_object::field(int first, int size, int value) {
    const int limit = 1 << (8 * size - 1);
    value = std::clamp(value, -limit, limit - 1);
    for (int i = 0; i < size; i++) (*this)[first + i] = static_cast<unsigned char>(value >> 8 * i);
}

ti83_figure TI83_records(std::string_view file) {
    byte_cursor in{file};
    if (in.take(signature.size()) != signature) return {};
    in.take(49);
    const auto length = in.little<std::uint16_t>();
    if (in.byte() != APPLICATION_VARIABLE) return {};
    in.take(NAME_SIZE + 2);
    if (in.little<std::uint16_t>() != length || in.little<std::uint16_t>() != length - 2 ||
        in.take(magic.size()) != magic)
        return {};
    const char letter = char(in.byte());
    in.take(4);
    const std::size_t count = in.byte();
    ti83_figure figure;
    figure.records.resize(count ? count : TI83_MOST_RECORDS);
    for (ti83_object& record : figure.records)
        std::ranges::copy(in.take(record.size()), record.begin());
    const std::size_t end = file.size() - in.left();
    const auto sum = in.little<std::uint16_t>();
    if (in.failed || sum != sum_of(file.substr(SUM_FROM, end - SUM_FROM))) return {};
    for (const ti83_format* format : {&ti83_format_1, &ti83_format_2})
        if (format->version[0] == letter) figure.format = format;
    return figure;
}

bool is_figure_TI83(std::string_view bytes, double& format) {
    const ti83_format* found = TI83_records(bytes).format;
    if (found) format = found->number;
    return found;
}

std::string TI83_file(const ti83_figure& figure, std::string_view variable_name) {
    const auto length = std::uint16_t(sizeof(ti83_object) * figure.records.size() + 12);
    std::string out =
        std::string(signature) + "\x1A\x0A" + '\0' + "Original file from Tirva Vexa PC";
    out.resize(53);
    for (int word : {length + 17, 13, +length}) append_little_endian(out, std::uint16_t(word));
    (out += APPLICATION_VARIABLE) += variable_name;
    out.resize(70);
    for (int word : {+length, length - 2}) append_little_endian(out, std::uint16_t(word));
    ((out += magic) += figure.format->version) += char(figure.records.size());
    for (const ti83_object& record : figure.records) out.append(record.begin(), record.end());
    append_little_endian(out, sum_of(std::string_view(out).substr(SUM_FROM)));
    return out;
}

std::string TI83_variable_name(std::string_view title, bool& changed) {
    title = title.substr(0, title.find('.'));
    std::string name;
    for (char c : title) {
        const bool letter = small_letter(c) >= 'a' && small_letter(c) <= 'z';
        if (name.size() < NAME_SIZE && (letter || (is_digit(c) && !name.empty())))
            name += letter ? char(small_letter(c) - 'a' + 'A') : c;
    }
    changed = name.empty() || name.size() != title.size();
    return name.empty() ? "FIGURE" : name;
}

std::string to_TI83_text(std::string_view text) {
    return encoded(text, TI83_charConvert);
}

std::string from_TI83_text(std::span<const unsigned char> codes) {
    std::string text;
    for (unsigned char code : codes) {
        if (!code) break;
        const std::size_t i = charTab_codes.find(char(code));
        append_character(text, i != charTab_codes.npos     ? charTab[i]
                               : code == SHORT_MINUS       ? U'-'
                               : code < ' ' || code >= 128 ? U'?'
                                                           : code);
    }
    return text;
}

unsigned char TI83_getStringSize(std::string_view codes) {
    int width = 0;
    for (unsigned char code : codes) width += charSize[code] - '0';
    return static_cast<unsigned char>(width);
}

}  // namespace tirva
