// Whole figures and situations as text: written to and read from files.file_octets.
#pragma once
#include "figure/fwd.h"

#include <memory>
#include <string>
#include <string_view>

namespace tirva {

struct bitmap_info;
struct text_cursor;

// Write the current figure into files.file_octets, which is left empty when there is nothing to
// save. False when an image could not be written. Images kept beside the file need its path.
[[nodiscard]] bool mise_a_plat_figure(const std::string& path = {});
[[nodiscard]] bool mise_a_plat_situation(
    const std::string& path = {});  // with the preferences and the tool menus before it

// Pieces of a figure file; each appends what applies.
[[nodiscard]] bool figure_to_text(
    std::string& out);  // objects, then images unless they are kept beside the file
void write_window_rect(std::string& out);
void write_bk_bitmap(std::string& out);
void write_password(const std::string& password, std::string& out);
void write_auto_animate(const tirva_win_info* info, std::string& out);
[[nodiscard]] bool save_bitmap_desc(const bitmap_info& image, std::string& out);

// Read a text into the current figure, whose objects it replaces. False when a record can't be
// read: the objects before it stay.
[[nodiscard]] bool read_figure_fromStr(std::string_view text, const std::string& path);
[[nodiscard]] bool read_situation_fromStr(std::string_view text, const std::string& path);

// Takes a "Password:" line, when one stands here.
bool read_password(text_cursor& in, std::string& password);

// The images section of a file, from its separator on; empty when there is none.
std::string_view check_included_bitmaps(std::string_view text);

// Loads an image by its name in a file: a calculator screen, one of the images section, or a file
// beside the figure. One that can't be found keeps its name, without a picture.
std::shared_ptr<bitmap_info> _add_bitmap_to(std::string_view name, const std::string& path,
                                            std::string_view images);

}  // namespace tirva
