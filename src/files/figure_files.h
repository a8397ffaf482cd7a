// Whole figures and situations as text.
#pragma once
#include "base/types.h"
#include "platform/fwd.h"

#include <string>
#include <string_view>

namespace tirva {

struct bitmap_info;
struct text_cursor;

// The current figure as its file; empty when there is nothing to save, or an image can't be
// written. Images kept beside the file need its path.
[[nodiscard]] std::string mise_a_plat_figure(const std::string& path = {});
// With the preferences and the tool menus before it.
[[nodiscard]] std::string mise_a_plat_situation(const std::string& path = {});

// The image has a file of this name in the figure's folder. Another picture may have that name.
bool lies_beside(const std::string& figure_path, std::string_view name,
                 const TMUniversalBitmap& image);

TMRECT window_of_current_figure();  // the part of it that its view shows

// Pieces of a figure file; each appends what applies.
void write_password(const std::string& password, std::string& out);

// Read a text into the current figure, whose objects it replaces. False when a record can't be
// read: the objects before it stay.
[[nodiscard]] bool read_figure_fromStr(std::string_view text, const std::string& path);
// Without its menus the user's tools stay as they are.
[[nodiscard]] bool read_situation_fromStr(std::string_view text, const std::string& path,
                                          bool with_menus = true);

// The same for a reader of another format.
[[nodiscard]] bool read_figure_by(bool (*reader)(std::string_view), std::string_view bytes);

// Reads bare records of this edition into the current figure, which is empty, up to the first that
// is damaged or applies a macro. Objects do without their images.
void read_records(std::string_view text);

// Takes a "Password:" line, when one stands here.
bool read_password(text_cursor& in, std::string& password);

}  // namespace tirva
