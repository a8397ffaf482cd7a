// Numbers with a meaning: kinds, flags, parameter types, parts, intersection numbers, units.
#pragma once
#include <cstdint>

namespace tirva {

// clang-format off
enum : unsigned short {
    TYPE_POINT = 1, TYPE_SEGMENT, TYPE_VECTOR, TYPE_TRIANGLE, TYPE_POLYGON,  // regular polygons carry 5 too, 6 never occurs
    TYPE_LINE = 7, TYPE_RAY, TYPE_AXES, TYPE_CIRCLE, TYPE_ARC, TYPE_CONIC, TYPE_GRID, TYPE_LOCUS, TYPE_ANGLE, TYPE_TEXT, TYPE_NUMBER,
    TYPE_PROPERTY, TYPE_EQUATION, TYPE_TABLE, TYPE_SPRING, TYPE_FORMULA, TYPE_INTERSECTION = 50, TYPE_BUTTON
};
enum : std::uint32_t {                               // object::flags
    FLAG_MOVING = 0x1,                               // moves with the drag; hidden by the replay; mark of dependency walks
    FLAG_CHOSEN = 0x2,                               // parent of the construction in progress; mark of dependency walks
    FLAG_DELETE = 0x4, FLAG_ON_THE_FLY = 0x8,        // to be deleted; made for the construction in progress, or just made
    FLAG_ERASE = 0x10,                               // one drawing in the ground's colour; blinks; spring pulled
    FLAG_UNDEFINED = 0x40, FLAG_INFINITY = 0x80, FLAG_READ = 0x100,  // the last: came from a file
    FLAG_TRANSIENT = 0x0F, FLAG_COPIED = 0xF0        // what init_flag clears when an operation ends; what a copy keeps
};
enum : std::uint32_t {                               // object::display_flags
    DISPLAY_KEEPS_VALUE = 0x1,                       // number: not read again from its rounded text
    DISPLAY_IN_TEXT = 0x2,                           // number: shown and hit only through a text
    DISPLAY_HAS_TEXT = 0x4,                          // measure: a text was made for it ("P" in files)
    DISPLAY_ATTACHED = 0x8,                          // text: "A" in files
    DISPLAY_UNDEFINED = 0x10,                        // for its children only
    DISPLAY_PRESSED = 0x20,                          // button
    DISPLAY_REACHED = 0x40, DISPLAY_NEEDED = 0x80    // while a macro is defined
};
enum : unsigned char { VAL_DIRECTION = 1, VAL_UNDEFINED = 2 };  // direction: a point at infinity
enum : unsigned short {                              // construct_method::types, beside the plain types
    PARENT_SIDE = 100, PARENT_STRAIGHT = 101,        // one of any of the types 2 to 6; 2 to 9
    PARENT_ANY_NUMBER = 0x1FFF, PARENT_ONE_OF = 0x2000,  // of the type that follows; + n: one of the n types that follow
    PARENT_FILLED = 0x8000, PARENT_RULED_OUT = 0x4000, PARENT_TYPE = 0x3FFF  // marks while matching; mask of the type
};
enum : unsigned short {                              // hit.which_part, picked::part; below 256 a side from 0 or a line's end 1, 2
    PART_WHOLE = 0, PART_AXIS_X, PART_AXIS_Y, PART_UNIT_X, PART_UNIT_Y,
    PART_LABEL = 257, PART_TEXT,                     // from 257 on the label was hit; 258 inside a text, + n on included object n
    PART_BOTTOM_RIGHT = 257, PART_RIGHT = 259, PART_TOP_RIGHT, PART_TOP, PART_TOP_LEFT, PART_LEFT, PART_BOTTOM_LEFT, PART_BOTTOM,
    PART_AS_LINE = 0x8000                            // matched through PARENT_SIDE or PARENT_STRAIGHT; mask it off to compare
};
enum ptsurcode : int { PT_FROM_PARAMETER = 1, PT_FROM_POSITION, PT_FROM_RATIO };  // ratio: the point holds h steps, v the step
enum : short { INTER_FOUND = 1, INTER_UNDEFINED, INTER_ASK_OTHER, INTER_END_OF_ROW };  // answers; other: the greater type computes
enum : std::uint32_t {                               // number asked for: i << 16 | j, see below
    INTER_ROW = 0xFFFF, INTER_ALL = 0xFFFFFFFF, INTER_NEAR = 0xEFFFFFFF, INTER_BOTH = 0xDFFFFFFF,  // ROW stands for i
    INTER_COMMON = 0xFFFFFFFF                        // in a set: the point lies on both curves by construction
};
enum : unsigned char { UNIT_NONE, UNIT_LENGTH, UNIT_AREA, UNIT_VOLUME, UNIT_ANGLE, UNIT_ROOT };  // families; root of a length
constexpr unsigned char make_unit(int family, int place) { return static_cast<unsigned char>(family << 5 | place); }
constexpr int family_of(int unit) { return unit >> 5; }
constexpr int place_in_family(int unit) { return unit & 31; }
enum {                                               // places in defaults.def_sett
    SETT_POINT, SETT_LINE, SETT_POLYGON, SETT_VECTOR, SETT_CIRCLE, SETT_ARC, SETT_AXES, SETT_GRID, SETT_LOCUS, SETT_ANGLE,
    SETT_TEXT, SETT_LABEL, SETT_NUMBER, SETT_LENGTH, SETT_AREA, SETT_ANGLE_MEASURE, SETT_EQUATION
};
inline constexpr unsigned short NB_VARIABLE = 0xFFFF;
// clang-format on

constexpr bool is_polygon(int type) {
    return type == TYPE_TRIANGLE || type == TYPE_POLYGON;
}
// Polygons; segments and vectors are their own only side.
constexpr bool has_sides(int type) {
    return type >= TYPE_SEGMENT && type <= TYPE_POLYGON;
}

// Whether the parent type PARENT_SIDE or PARENT_STRAIGHT takes an object of this kind.
constexpr bool takes_as_line(unsigned short code, int type) {
    return (code == PARENT_SIDE && has_sides(type)) ||
           (code == PARENT_STRAIGHT && type >= TYPE_SEGMENT && type <= TYPE_AXES);
}

}  // namespace tirva
