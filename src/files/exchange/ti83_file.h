// Files of the TI-83 Plus: the container, its 18-byte records, the two formats of those, and the
// calculator's characters.
#pragma once
#include "figure/fwd.h"

#include <array>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace tirva {

// clang-format off
enum : unsigned char { TI_POINT = 1, TI_SEGMENT = 2, TI_LINE = 4, TI_POLYGON = 8, TI_CIRCLE = 16,
                       TI_TEXT = 32, TI_MEASURE = 64, TI_LOCUS = 128 };
enum { TI_CATEGORY, TI_SUBTYPE, TI_PARENT, TI_FLAGS = 5, TI_COLUMN, TI_ROW, TI_WIDTH, TI_CODE = 17 };  // bytes of a record
enum : unsigned char { TI_NONE = 255 };                                                                // in place of a parent
enum : unsigned char { GUIDE_MIDDLE = 13, GUIDE_ACROSS = 20, GUIDE_ALONG, GUIDE_BISECTOR };            // TI_CODE of a guide point
enum : unsigned char { TI_LABEL, TI_WORDS, TI_CONTINUED = 32 };                                        // subtypes of TI_TEXT
// clang-format on
inline constexpr std::size_t TI83_MOST_RECORDS = 256;
inline constexpr int TI83_CENTRE[2] = {47, 31};  // of the screen; ten pixels make a centimetre

struct ti83_object : std::array<unsigned char, 18> {
    int field(int first, int size) const;  // signed, the lowest byte first
    void field(int first, int size, int value);
};

// What a record is. A path leads to a parent: pairs of a byte that names a record and a letter for
// what that must be, so that "4s2p" is the point in byte 2 of the segment in byte 4.
//   p point     s segment          G guide point             O point on an object
//   l line      d s or l           A guide across a line     V three points of an angle
//   c circle    k s, l or c        L guide along a line      Q three points of a quadrilateral
//   t text      o p, s, l or c     B guide on a bisector     x origin, axis or one of their guides
//   m measure   f polygon or c     C guide on a compass circle                              - none
struct ti83_row {
    unsigned char category, subtype;
    construct_class* construction;  // null: nothing is built
    std::string_view parents = {};  // paths, in the order of the class's parents
    std::string_view when = {};     // paths that must fit for this row to be meant
    std::string_view formula = {};
};

int categories_of(char letter);  // as bits

struct ti83_format {
    int number;
    std::string_view version;  // in the header
    int per_pixel;             // of coordinates
    int place, place_size;     // first byte and size of a point's x; y follows
    int x_axis;                // its record; the y axis follows
    int spring;                // the byte of a point on an object that tells of one
    int crossing;              // subtype with a straight curve; with a circle the next three
    unsigned char visible, dotted, movable, made, free;  // flags
    std::span<const ti83_row> rows;
};
extern const ti83_format ti83_format_1, ti83_format_2;

struct ti83_figure {
    const ti83_format* format = nullptr;  // null: the file is none of these
    std::vector<ti83_object> records;
};
ti83_figure TI83_records(std::string_view file);
std::string TI83_file(const ti83_figure& figure, std::string_view variable_name);

// The name of the variable in a file of this name. changed: by more than capitals.
std::string TI83_variable_name(std::string_view title, bool& changed);

std::string to_TI83_text(std::string_view text);
std::string from_TI83_text(std::span<const unsigned char> codes);  // up to a NUL
unsigned char TI83_getStringSize(std::string_view codes);          // pixels

}  // namespace tirva
