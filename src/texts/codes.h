// Style bits and text record flags.
#pragma once

namespace tirva {

// clang-format off
enum : unsigned short { FACE_BOLD = 1, FACE_ITALIC = 2, FACE_UNDERLINE = 4, FACE_OUTLINE = 8, FACE_SHADOW = 16, FACE_STRIKE = 128,
    FACE_HEAVY = 256 };                              // a thicker pen that keeps the widths, for projectors
enum : unsigned char {
    TE_KEEP_FRAME = 1,                               // of a value: the frame follows the words
    TE_PROSE = 4 };                                  // of a text object or button: words in a frame that the user drew
enum { STYLE_DEFAULT, STYLE_VALUE, STYLE_RUNS, STYLE_RTF };  // none yet; number or measure; text, label or runs in a file; RTF in a file
enum : unsigned char { ALIGN_LEFT, ALIGN_RIGHT, ALIGN_CENTRE };
enum { FRAME_STAYS, FRAME_FITS, FRAME_FITS_HEIGHT };
enum : unsigned short { TABLE_GRID = 1, TABLE_VALUES = 2, TABLE_LAST_ROW = 4, TABLE_HEADERS = 8, TABLE_ALL = 0xFFFF };
inline constexpr int BOX_EDGE = 0x0FFFFFFF;
inline constexpr int SMALLEST_TEXT = 4, LARGEST_TEXT = 1000;  // points
inline constexpr unsigned LONGEST_NAME = 500;                 // bytes
// clang-format on

}  // namespace tirva
