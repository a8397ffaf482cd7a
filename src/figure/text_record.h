// Texts of objects: source, styles, frame and laid-out lines.
#pragma once
#include "base/types.h"
#include "figure/fwd.h"
#include "platform/fwd.h"

#include <memory>
#include <string>
#include <vector>

namespace tirva {

inline constexpr int COLUMN_WIDTH = 70;  // pixels, in tables

// clang-format off
struct text_run {
    int start = 0;                                   // byte; up to the next run
    car_info style;
    signed char level = 0;                           // 1 raised and smaller, -1 lowered
    bool operator==(const text_run&) const = default;
};
struct rich_text {
    std::string text;
    std::vector<text_run> runs;
    bool operator==(const rich_text&) const = default;
};
struct TErec {                                       // the text of a text kind, or a name label
    int sel_start = 0, sel_end = 0;                  // selection; in a table the selected row and column, from 1
    std::string text;                                // UTF-8; lines end CR LF; "$2$" marks included object 2; bytes 1, 2 ... raise 2, 3 ...
    std::vector<std::vector<std::string>> rows;      // table: recorded cells
    std::vector<int> colwidth;                       // table: pixels, 0 means COLUMN_WIDTH
    car_info style;
    struct { int h = 0, v = 0; } pos;                // top left corner, figure coordinates
    struct { int width = 0, height = 0; } size;      // pixels
    unsigned char flags = 0;                         // TE_
    unsigned char align = 0;                         // 0 left, 1 right, 2 centred
    bool regen = false;                              // make source and shown again
    int style_origin = 0;                            // STYLE_
    int style_platform = 0;                          // FRAME_
    std::string rtf;                                 // as read from a file, emptied once source is made
    rich_text source, shown;                         // with marks; with values in their place
    std::string source_text;                         // the text that source was made from
    std::shared_ptr<const text_layout> view;         // of shown; replaced, never changed: copies may share it
    int view_width = 0, view_align = 0;              // that its lines were wrapped to
};
struct insert_object {                               // an object shown inside a text
    tirva::object* object = nullptr;
    unsigned short number = 0;                       // of its mark
    TMPOINT inc_obj_box[4] = {};                       // from pos: rectangles 0-1 and 3-2; BOX_EDGE stands for the text's edge
};
// clang-format on

}  // namespace tirva
