// Figures and macros of calculators and of earlier editions, as the file readers and writers reach
// them.
//
// A reader fills the current figure and stays silent. False: a bad record ended the reading, what
// stood before it is there, and reading.complaint says why where the format has words of its own.
// A writer answers the file and leaves the figure as it is. It asks before it leaves something out.
// Empty: the user said no, or has been told what went wrong.
#pragma once
#include "figure/fwd.h"

#include <string>
#include <string_view>

namespace tirva {

struct text_cursor;

// The previous edition. Its figure and macro files are read as ours are, but for the records.
[[nodiscard]] bool string_to_object_tirva_Zev(text_cursor& in, object*& made);
[[nodiscard]] std::string mise_a_plat_figure_tirvaZev();
[[nodiscard]] std::string mise_a_plat_macro_tirvaZev(const construct_class* macro);

// The TI-92 family. title: the name of the file; kind: SAVE_.
[[nodiscard]] int TI92_file_type(std::string_view bytes);  // FILE_
[[nodiscard]] bool TI92_read_figure_fromStr(std::string_view bytes);
[[nodiscard]] bool TI92_read_macro_fromStr(std::string_view bytes);
[[nodiscard]] std::string save_figure_TI92(int kind, std::string_view title);
// No command offers it: it makes the files that the tests of the reader open.
[[nodiscard]] std::string save_macro_TI92(const construct_class* macro, std::string_view title);

// The TI-83 Plus, formats 1 and 2.
[[nodiscard]] bool is_figure_TI83(std::string_view bytes, double& format);
[[nodiscard]] bool TI83_read_figure_fromStr(std::string_view bytes);
// Format 1. No command offers it: it makes the files that the tests of the reader open.
[[nodiscard]] std::string save_figure_TI83(std::string_view title);
[[nodiscard]] std::string save_figure_TI83_v2(std::string_view title);

// The old DOS and Mac programs. The bytes begin with the header.
[[nodiscard]] bool read_old_dos_figure(std::string_view bytes);
[[nodiscard]] bool read_old_dos_macro(std::string_view bytes);
[[nodiscard]] bool read_old_mac_figure(std::string_view bytes);

}  // namespace tirva
