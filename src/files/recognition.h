// File kinds and the header line that every text file begins with.
#pragma once
#include <string>
#include <string_view>

namespace tirva {

// Ends a line: CR LF.
void addendline(std::string& out);

// Writes the header line for FILE_FIGURE, FILE_MACRO, FILE_MENUS or FILE_SITUATION.
void write_header_file(std::string& out, int kind, int line_ends);

// What a file holds, FILE_; leaves who wrote it in `reading`. FILE_UNKNOWN also when it is damaged
// or too new.
[[nodiscard]] int which_file_type(std::string_view bytes);

// A figure or situation, also one of a later edition: it is tried.
[[nodiscard]] bool seems_a_figure(std::string_view bytes);

// Gives the file about to be read a number of its own.
void identificateur_fichier();

// Reads a figure of any kind into the current figure. False when no reader knows it or a record is
// damaged: what was read before stays. The path tells where to look for images beside the figure.
[[nodiscard]] bool read_figure_from_file(const std::string& bytes, const std::string& path);
// Makes a tool of a macro file of any kind. False, and the tools stay as they are, when it is bad.
[[nodiscard]] bool read_macro_from_file(std::string_view bytes);

}  // namespace tirva
